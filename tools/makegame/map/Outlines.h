// The natural outlines of the regions. All borders are one net of points that neighbours share, so they always match.
#pragma once

#include "makegame/map/Rivers.h"

namespace makegame {

struct TOutlines {
    struct TBorder {
        int Region, Other; ///< the lower UID first, and clockwise round it
        TSpots Line;
    };

    std::vector<TSpots> Rings; ///< by region, clockwise
    std::vector<TBorder> Borders;
    std::vector<TRiver> Rivers;

    /// The same outlines with few points, all of them whole pixels. Beyond is the region on the other side of the edge
    /// that starts at the point, or -1.
    struct TCorner {
        TPixel Point;
        int Beyond;
    };
    std::vector<std::vector<TCorner>> Corners;
};

TOutlines MakeOutlines(const TMapPlan& plan);

} // namespace makegame
