// The functions that the table of pictures names.
#pragma once

#include "makegame/pictures/kit/Furniture.h"
#include "makegame/pictures/kit/Words.h"

#include <span>

namespace paint {

struct TPainter {
    std::string_view Name;
    void (*Paint)(TPen& pen, const TArea& area, TWords& words);
    /// Makes what all its pictures share, such as the sheet that they are cut from. It has all processors to itself.
    void (*Prepare)() = nullptr;
};

/// One topic each; Painters.cpp puts them together.
std::span<const TPainter> FurniturePainters();
std::span<const TPainter> EmblemPainters();
std::span<const TPainter> ForcePainters();
std::span<const TPainter> MapPainters();
std::span<const TPainter> LandscapePainters();
std::span<const TPainter> VistaPainters();

/// Whether one of them has that name.
bool IsPainter(std::string_view function);

/// For painters that need more than the kit; to be called before anything is painted.
void AddPainters(std::span<const TPainter> painters);

/// To be called once for each picture that will be painted, before they are painted side by side.
void Prepare(std::string_view function, const std::vector<std::string>& words);

/// Paints a whole picture: the function with its words, and then each part that follows a "+". All of it can be drawn
/// larger than it says, and at the "percent=140" of its first words.
/// Throws std::invalid_argument for an unknown function or word.
TPicture Paint(std::string_view function, int width, int height, const std::vector<std::string>& words,
               double scale = 1);

} // namespace paint
