// Where the names of the regions are written on the sheet.
#pragma once

#include "makegame/map/Lattice.h"

namespace makegame {

struct TNamePlace {
    TSpot Middle;
    double Turn = 0; ///< of the writing, in radians
    int Size = 0;
    TSpots Line;           ///< points along the writing
    bool IsBeside = false; ///< in the water, since the land has no room for it
};

/// On the roomiest line of the region, as level as possible. `harbour` is kept clear when the name goes into the water.
TNamePlace PlaceName(const TMapPlan& plan, const TLattice& lattice, int region, TPixel harbour);

} // namespace makegame
