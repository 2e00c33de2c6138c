// Flags, and what carries a nation's colours and emblem: banners, roundels, pennants.
#pragma once

#include "makegame/pictures/kit/Furniture.h"
#include "makegame/pictures/kit/Nations.h"

namespace paint {

/// How a flag can be parted: bars, saltire, pale ...
std::vector<std::string_view> FlagFields();

void DrawFlag(TPen& pen, const TNation& nation, const TArea& area);
/// A cloth that hangs from the top bar, with emblem and crown.
void DrawHanging(TPen& pen, const TNation& nation, const TArea& area);
/// A round badge.
void DrawRoundel(TPen& pen, const TNation& nation, const TArea& area);
/// A small flag on its mast, whose foot is at x, y.
void DrawPennant(TPen& pen, const TNation& nation, double x, double y);

} // namespace paint
