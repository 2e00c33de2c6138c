// Where the small things of the sheet stand: marks of the land, brooks, waves and rocks.
#pragma once

#include "makegame/map/sheet/Washes.h"

namespace paint {

struct TBrook {
    TPoints Line; ///< from the spring to the mouth
    double Width = 0;
};

struct TMark {
    makegame::MarkKind Kind{};
    TPoint Place;
    double Size = 0, Turn = 0;
    TColour Ground;
    std::uint32_t Seed = 0;
};

struct TRock {
    TPoint Middle;
    double Size = 0;
    TPoints Outline;
};

/// From high ground down to the water, and from the mountains to the heads of the rivers.
std::vector<TBrook> FindBrooks(const TAtlas& atlas, const TWashes& washes);

/// Clear of names, towns, tracks, brooks and borders; in the order in which they are drawn.
std::vector<TMark> ScatterMarks(const TAtlas& atlas, const TWashes& washes, const std::vector<TBrook>& brooks);

/// Far out at sea.
std::vector<TPoints> ScatterWaves(const TAtlas& atlas, const TWashes& washes);

/// Close to the coasts.
std::vector<TRock> ScatterRocks(const TAtlas& atlas, const TWashes& washes);

/// From the nearest of the points.
double Distance(TPoint from, const TPoints& points);

} // namespace paint
