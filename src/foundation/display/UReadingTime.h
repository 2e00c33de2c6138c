// How long a text stays that the player has to read.
#pragma once

#include "foundation/UTypes.h"

#include <string_view>

/// In milliseconds: the longer the text, the longer it stays.
inline int ReadingTime(std::string_view text) {
    constexpr int shortest = 2000, forEachLetter = 50;
    return shortest + forEachLetter * CountOf(text);
}
