// Dusk over the strait: the picture behind the main menu, the splash and the heads of windows.
#pragma once

#include "makegame/pictures/kit/Pen.h"

namespace paint {

/// Behind the menu the figures stand clear of its buttons and pages. On narrow screens there is room for fewer.
enum class Dusk { Whole, Empty, Menu, MenuWithoutGuns, NarrowMenu };
/// 1920 x 1080, painted once.
const TPicture& Panorama(Dusk dusk = Dusk::Whole);
/// Cut from the panorama's most telling height, as wide as wanted. It is dark at its left, and no figure stands on the
/// last pixels at the right.
void DrawPanoramaStrip(TPen& pen, double x, double y, double width, double height, double right);

} // namespace paint
