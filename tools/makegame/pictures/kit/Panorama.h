// Dusk over the strait: the picture behind the main menu, the splash and the heads of windows.
#pragma once

#include "makegame/pictures/kit/Pen.h"

namespace paint {

/// Behind the menu the figures stand clear of its buttons and pages. On narrow screens there is room for fewer.
enum class Dusk { Whole, Menu, MenuWithoutGuns, NarrowMenu };
/// 1920 x 1080, painted once.
const TPicture& Panorama(Dusk dusk = Dusk::Whole);
struct TVeil {
    double Title, Fading; ///< dark behind the title, then ever lighter
};
/// Cut from the panorama's most telling height, as wide as wanted. The veil lies at its left, and no figure stands on
/// the last pixels at the right.
void DrawPanoramaStrip(TPen& pen, double x, double y, double width, double height, const TVeil& veil, double right);

} // namespace paint
