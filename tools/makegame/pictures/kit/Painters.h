// The functions that the table of pictures names.
#pragma once

#include "makegame/pictures/kit/Furniture.h"
#include "makegame/pictures/kit/Words.h"

#include <span>

namespace paint {

struct TPainter {
    std::string_view Name;
    void (*Paint)(TPen& pen, const TArea& area, TWords& words);
};

/// One topic each; Painters.cpp puts them together.
std::span<const TPainter> FurniturePainters();
std::span<const TPainter> EmblemPainters();
std::span<const TPainter> ForcePainters();
std::span<const TPainter> MapPainters();
std::span<const TPainter> LandscapePainters();

/// Paints a whole picture: the function with its words, and then each part that follows a "+".
/// Throws std::invalid_argument for an unknown function or word.
TPicture Paint(std::string_view function, int width, int height, const std::vector<std::string>& words);

} // namespace paint
