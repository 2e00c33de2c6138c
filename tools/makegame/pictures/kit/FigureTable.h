// All silhouettes, with the room that each takes.
#pragma once

#include "makegame/pictures/kit/Pen.h"

#include <span>

namespace paint {

struct TFigure {
    std::string_view Name;
    void (*Draw)(TPen& pen);
    double Width, Height;
    enum { Land, Water, Air } Element = Land;
};

std::span<const TFigure> Figures();

} // namespace paint
