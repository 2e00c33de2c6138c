// A world of any size with the sample's definitions, for measuring. The same numbers give the same bytes.
#pragma once

#include "makegame/GameFolder.h"

namespace makegame {

struct TWorldSize {
    int Seed = 7;
    int Regions = 2000, Nations = 60, Groups = 5000;
};

inline constexpr TWorldSize LargeWorld{}, MiddleWorld{.Regions = 500, .Nations = 20, .Groups = 1000};

/// Its one scenario is "World", and its first nation AAA. The sources are put together in the folder `work`.
TGameFolder MakeScaleWorld(const Path& data, const Path& work, const TWorldSize& size);

} // namespace makegame
