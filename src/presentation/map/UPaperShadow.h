// The soft shadow that the drawn land throws on the blank paper beside it.
#pragma once

#include "drawing/UThing.h"
#include "foundation/maths/UGeometry.h"

class TPaperShadow {
public:
    /// `edges`: where the drawing ends, in points of the map.
    void Rebuild(const TSegments& edges);
    /// Drawn before the land that throws it, and so on one side only.
    void Add(TThing& map) const;

private:
    static constexpr int Steps = 13;
    std::array<TTriangles, Steps> Layers; ///< the narrowest first
};
