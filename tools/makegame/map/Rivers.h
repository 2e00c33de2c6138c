// The rivers of the grid: waters that are one cell wide and have two ends.
#pragma once

#include "makegame/map/Fixed.h"
#include "makegame/map/MapPlan.h"

namespace makegame {

using TSpots = std::vector<TSpot>;

struct TRiver {
    int Region;
    TSpots Line; ///< its middle, from the head to the mouth
};

/// Through the middle of the cells. The mouth is the end that more water adjoins.
std::vector<TRiver> FindRivers(const TMapPlan& plan);

/// Where a point lies beside a line.
struct TBeside {
    TFixed Along, Across; ///< from the start of the line, and to the right of it
    TSpot Right;          ///< the way to the right
};
TBeside Beside(TSpot spot, const TSpots& line);

TFixed LengthOf(const TSpots& line);
/// The same way with points at equal distances, as near to `gap` as the length allows.
TSpots WithEvenSteps(const TSpots& line, int gap);

} // namespace makegame
