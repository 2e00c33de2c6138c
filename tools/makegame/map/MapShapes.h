// The shapes of the regions, worked out from the cells that they have in the grid.
#pragma once

#include "makegame/map/Places.h"

namespace makegame {

struct TShape {
    std::vector<TPixel> Outline; ///< clockwise
    std::vector<int> Beyond;     ///< the region on the other side of the edge that starts at each point, or -1
    std::vector<std::array<TPixel, 3>> Triangles;
    std::vector<TPixel> Slots; ///< the first is the centre
    TPixel Min, Max;
    int HarbourFacing = 0; ///< in eighths of a turn
};

/// All regions by UID, with natural outlines if the plan tells what its grounds are, else with plain ones.
struct TMapShapes {
    std::vector<TShape> Regions;
    std::vector<std::vector<TPixel>> Lanes;
};

TMapShapes MakeShapes(const TMapPlan& plan);
/// The same for natural outlines that are known already.
TMapShapes MakeShapes(const TMapPlan& plan, const TOutlines& outlines, const TPlaces& places);

/// The part of the map that a region's picture covers: a little more than its outline.
struct TPictureArea {
    TPixel Min, Max;
};
TPictureArea PictureAreaOf(const TShape& shape, const TGrid& grid);

} // namespace makegame
