// Portraits: a cut profile with gilt lines in a brass oval.
#pragma once

#include "makegame/pictures/kit/Furniture.h"
#include "makegame/pictures/kit/Nations.h"

namespace paint {

/// bicorne, cap, kepi, helmet, crown, tall, bun, turban ...
std::vector<std::string_view> Hats();

/// Fits the oval into the area. Nose, chin and beard follow from the seed.
void DrawPortrait(TPen& pen, const TArea& area, const TNation& nation, std::string_view hat, std::uint32_t seed);

/// The same number for the same text on every machine.
std::uint32_t SeedOf(std::string_view text);

} // namespace paint
