// The fonts of the game as the screen draws them.
#pragma once

#include "foundation/display/UDisplay.h"
#include "foundation/display/UFontHandler.h"

namespace platform {
class Canvas;
} // namespace platform

/// For TDisplay::MeasureText; see TextZoom.
TSize MeasureDrawnText(const TZKFont& font, std::string_view text);

/// A font id that names no font is font 0. The colour is shaded by the setting BrigthnessLevel.
void DrawTextByFont(platform::Canvas& canvas, int x, int y, std::string_view fontID, TColor color,
                    std::string_view text, int zoom = 100);
