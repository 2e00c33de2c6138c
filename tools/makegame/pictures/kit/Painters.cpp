// Finding the painter of a picture, and its parts.
#include "makegame/pictures/kit/Painters.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <stdexcept>

namespace paint {

namespace {

using TTables = std::vector<std::span<const TPainter>>;

TTables& Tables() {
    static TTables tables{FurniturePainters(), EmblemPainters(),    ForcePainters(),
                          MapPainters(),       LandscapePainters(), VistaPainters()};
    return tables;
}

const TPainter* Find(std::string_view function) {
    for (const auto& painters : Tables())
        for (const TPainter& painter : painters)
            if (painter.Name == function) return &painter;
    return nullptr;
}

void PaintPart(TPen& pen, std::string_view function, const TArea& area, TWords words) {
    const TPainter* const painter = Find(function);
    if (!painter) throw std::invalid_argument("no function is called \"" + std::string(function) + "\"");
    const auto stay = pen.At();
    painter->Paint(pen, area, words);
    words.ExpectNoMore();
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

bool IsPainter(std::string_view function) {
    return Find(function) != nullptr;
}

void AddPainters(std::span<const TPainter> painters) {
    Tables().push_back(painters);
}

void Prepare(std::string_view function, const std::vector<std::string>& words) {
    static std::set<const TPainter*> prepared;
    const auto prepare = [](std::string_view name) {
        const TPainter* const painter = Find(name);
        if (painter && painter->Prepare && prepared.insert(painter).second) painter->Prepare();
    };
    prepare(function);
    for (std::size_t i = 1; i < words.size(); ++i)
        if (words[i - 1] == "+") prepare(words[i]);
}

TPicture Paint(std::string_view function, int width, int height, const std::vector<std::string>& words, double scale) {
    const auto scaled = [scale](int length) { return static_cast<int>(std::ceil(length * scale)); };
    TPicture picture(scaled(width), scaled(height));
    TPen pen(picture);
    auto start = words.begin(), end = std::find(start, words.end(), "+");
    TWords first({start, end});
    const double own = first.Number("percent", 100) / 100;
    const auto larger = pen.At(0, 0, scale * own);
    PaintPart(pen, function, {0, 0, width / own, height / own}, std::move(first));
    while (end != words.end()) {
        start = end + 1;
        end = std::find(start, words.end(), "+");
        PaintPlacedPart(pen, TWords({start, end}));
    }
    return picture;
}

} // namespace paint
