// The signs for which the font has nothing, or nothing that can be told at 20 pixels.
#pragma once

#include "makegame/pictures/kit/Pen.h"

#include <span>

namespace paint {

struct TOwnSign {
    std::string_view Name;
    void (*Draw)(TPen& pen); ///< round 0, 0 in a square of 100
};

std::span<const TOwnSign> OwnSigns();

} // namespace paint
