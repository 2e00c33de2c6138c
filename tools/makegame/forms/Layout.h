// Placing the boxes and widgets of a window.
#pragma once

#include "makegame/forms/Elements.h"

namespace makegame {

/// Gives each element its place. A width of 0 is the window's own.
void LayOut(TElement& window, int width = 0);

/// The space between a box and what it holds.
struct TPad {
    int Left = 0, Top = 0, Right = 0, Bottom = 0;
};
TPad PadOf(const TElement& box);

} // namespace makegame
