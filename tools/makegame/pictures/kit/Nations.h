// The nations as the painters know them: their colours, and what stands on their flags.
#pragma once

#include "makegame/pictures/kit/Colours.h"

#include <string>
#include <vector>

namespace paint {

struct TNation {
    std::string Tag;
    TColour First, Second;
    std::string Emblem; ///< a sign
    std::string Field;  ///< how the flag is parted: bars, saltire, pale, border, teeth ...
    std::string Hat;    ///< what the ruler wears on his portrait
    TColour FromAfar{}; ///< of its land on the small maps
};

/// To be set once, before anything is painted.
void SetNations(std::vector<TNation> nations);
bool IsNation(std::string_view tag);
/// Throws for an unknown tag.
const TNation& NationOf(std::string_view tag);

} // namespace paint
