// Finding the painter of a picture, and its parts.
#include "makegame/pictures/kit/Painters.h"

#include <algorithm>
#include <charconv>
#include <stdexcept>

namespace paint {

namespace {

void PaintPart(TPen& pen, std::string_view function, const TArea& area, TWords words) {
    for (const auto& painters :
         {FurniturePainters(), EmblemPainters(), ForcePainters(), MapPainters(), LandscapePainters()})
        for (const TPainter& painter : painters)
            if (painter.Name == function) {
                const auto stay = pen.At();
                painter.Paint(pen, area, words);
                words.ExpectNoMore();
                return;
            }
    throw std::invalid_argument("no function is called \"" + std::string(function) + "\"");
}

/// "function x y 120x30 word ..."
void PaintPlacedPart(TPen& pen, TWords words) {
    const std::string function = words.Next("the function of the part");
    TArea area;
    area.X = words.NextNumber("the part's x");
    area.Y = words.NextNumber("the part's y");
    std::string size = words.Next("the part's size");
    std::replace(size.begin(), size.end(), 'x', ' ');
    const std::vector<double> sides = Numbers(size);
    if (sides.size() != 2) throw std::invalid_argument("a size looks like 120x30, not " + size);
    area.Width = sides[0];
    area.Height = sides[1];
    PaintPart(pen, function, area, std::move(words));
}

} // namespace

TPicture Paint(std::string_view function, int width, int height, const std::vector<std::string>& words) {
    TPicture picture(width, height);
    TPen pen(picture);
    auto start = words.begin();
    for (bool isFirst = true;; isFirst = false) {
        const auto end = std::find(start, words.end(), "+");
        if (isFirst)
            PaintPart(pen, function, {0, 0, double(width), double(height)}, TWords({start, end}));
        else
            PaintPlacedPart(pen, TWords({start, end}));
        if (end == words.end()) return picture;
        start = end + 1;
    }
}

} // namespace paint
