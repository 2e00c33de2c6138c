// Bars on paper: how far something has come, or who has how much of it.
#pragma once

#include "foundation/display/UDisplay.h"
#include "gui/UZekButton.h"

/// A part of the whole, in its colour.
struct TShareOfBar {
    int Size = 0;
    TColor Color = colWhite;
};

/// The shares stand side by side, parted by a line; what nobody has stays empty.
std::vector<TPaintedBox> PaintShares(TSize bar, int whole, const std::vector<TShareOfBar>& shares);

/// What is complete turns green.
std::vector<TPaintedBox> PaintProgress(TSize bar, int reached, int needed);
