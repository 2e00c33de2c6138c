// Numbers from scripts may be of any size.
#pragma once

#include "foundation/maths/UNumbers.h"

/// The sum, or the nearest int.
inline int Plus(int value, int change) {
    return ClampToInt(std::int64_t{value} + change);
}

/// Far beyond any sensible value, yet small enough for the rules to add up.
constexpr int Bounded(int amount) {
    return Clamp(amount, -100'000, 100'000);
}
