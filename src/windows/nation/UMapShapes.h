// Shapes of regions on the small maps of the windows.
#pragma once

#include "gui/UZekButton.h"

inline constexpr int ShapeLevel = 1; ///< above the window; what else a map tells lies higher

/// Lays the region's shape on its place, in that colour.
void LayOnMap(TZekImage& shape, const TZekImage& map, int region, TColor color);

/// Land that another nation has taken, in the colour of that nation.
class THeldLandLayer {
public:
    void Show(const TZekImage& map);

private:
    std::vector<TZekImage*> Shapes; ///< used again
};
