// The ways on which trains and ships are shown.
#pragma once

#include "makegame/map/Lattice.h"

namespace makegame {

/// Where a lane begins or ends.
struct TStop {
    int Region;
    TPixel Town, Harbour;
};

/// From town to town by the shortest way through the middle half of the shared border, in steps of one piece of rail.
TSpots LayTrack(const TOutlines& outlines, const TStop& from, const TStop& to);

/// From port to port by the shortest way that keeps off the coast, mostly through the given waters.
TSpots FindRoute(const TLattice& lattice, const TStop& from, const TStop& to, const std::vector<int>& waters);

} // namespace makegame
