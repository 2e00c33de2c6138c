// Icons: signs of the Symbola font, known by name, and the few that we draw ourselves.
#pragma once

#include "makegame/pictures/kit/Pen.h"

#include <optional>

namespace paint {

/// Throws for a name that is neither in the table of signs, nor drawn by us, nor "U+" and a code that the font has. Two
/// may be joined by a "+".
void CheckSign(std::string_view name);

/// Gilt with a shadow, or flat in the given paint. "tower+fire" puts a small second sign on the first.
void DrawIcon(TPen& pen, std::string_view sign, double x, double y, double size,
              const std::optional<TPaint>& paint = {});

/// Stars in a row, centred.
void DrawStars(TPen& pen, int count, double x, double y, double size);

} // namespace paint
