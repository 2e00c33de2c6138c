// The shape of a region, worked out from the cells that it has in the grid.
#pragma once

#include "makegame/MapPlan.h"

#include <optional>

namespace makegame {

struct TPixel {
    int X = 0, Y = 0;
    auto operator<=>(const TPixel&) const = default;
};

struct TShape {
    static constexpr int SlotCount = 13;

    std::vector<TPixel> Outline; ///< clockwise
    std::vector<int> Beyond;     ///< the region on the other side of the edge that starts at each point, or -1
    std::vector<std::array<TPixel, 3>> Triangles;
    std::vector<TPixel> Slots; ///< far from the border and from each other; the first is the centre
    TPixel Min, Max;
};

/// The cells of each region, by its UID.
std::vector<std::vector<TPixel>> CellsOfRegions(const TGrid& grid, int regionCount);

/// Nothing for a region without cells, in several pieces, with a hole, or that touches itself at a corner.
std::optional<TShape> MakeShape(const TGrid& grid, const std::vector<TPixel>& cells);

} // namespace makegame
