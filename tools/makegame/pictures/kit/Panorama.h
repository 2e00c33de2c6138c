// Dusk over the strait: the picture behind the main menu, the splash and the heads of windows.
#pragma once

#include "makegame/pictures/kit/Pen.h"

namespace paint {

/// Where the column begins: on narrow screens the menu would leave only specks of its tail.
enum class ArmyFrom { Guns, FirstFoot, ThirdFoot };
/// 1920 x 1080, painted once.
const TPicture& Panorama(ArmyFrom first = ArmyFrom::Guns);
/// Cut from the panorama's most telling height, as wide as wanted. Its left is dark, for a title of that length, and no
/// figure stands on the last pixels at the right.
void DrawPanoramaStrip(TPen& pen, double x, double y, double width, double height, double title, double right);

} // namespace paint
