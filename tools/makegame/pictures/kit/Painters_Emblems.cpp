// The table's functions for icons, flags, figures and portraits.
#include "makegame/pictures/kit/Painters.h"

#include "makegame/pictures/kit/Figures.h"
#include "makegame/pictures/kit/Flags.h"
#include "makegame/pictures/kit/Portraits.h"
#include "makegame/pictures/kit/Signs.h"

namespace paint {

namespace {

/// icon SIGN [COLOUR] [share=.9]: gilt with a shadow when no colour is given
void PaintIcon(TPen& pen, const TArea& area, TWords& words) {
    const std::string sign = words.Next("the sign");
    const auto colour = words.TryNext();
    const double size = std::min(area.Width, area.Height) * words.Number("share", .9);
    DrawIcon(pen, sign, area.Middle().X, area.Middle().Y, size,
             colour ? std::optional<TPaint>(ColourNamed(*colour)) : std::nullopt);
}

/// disc SIGN [COLOUR] [ground=slate] [rim=brass] [share=.58]
void PaintDisc(TPen& pen, const TArea& area, TWords& words) {
    const std::string sign = words.Next("the sign");
    const auto colour = words.TryNext();
    const double radius = std::min(area.Width, area.Height) / 2;
    const auto [x, y] = area.Middle();
    pen.Oval(x, y, radius - 1);
    pen.FillAndKeep(words.Colour("ground", Slate));
    pen.Stroke(words.Colour("rim", Brass), radius > 12 ? 1.5 : 1);
    DrawIcon(pen, sign, x, y, radius * 2 * words.Number("share", .58), colour ? ColourNamed(*colour) : Gilt);
}

/// stars COUNT
void PaintStars(TPen& pen, const TArea& area, TWords& words) {
    const int count = words.NextNumber("how many");
    DrawStars(pen, count, area.Middle().X, area.Middle().Y,
              std::min(area.Height * .9, area.Width / std::max(count, 1)));
}

/// flag TAG
void PaintFlag(TPen& pen, const TArea& area, TWords& words) {
    DrawFlag(pen, words.NextNation(), area);
}

/// hanging TAG: a cloth that hangs from the screen's upper edge
void PaintHanging(TPen& pen, const TArea& area, TWords& words) {
    DrawHanging(pen, words.NextNation(), area);
}

/// roundel TAG
void PaintRoundel(TPen& pen, const TArea& area, TWords& words) {
    DrawRoundel(pen, words.NextNation(), area);
}

/// emblem TAG [COLOUR]
void PaintEmblem(TPen& pen, const TArea& area, TWords& words) {
    const TNation& nation = words.NextNation();
    const auto colour = words.TryNext();
    DrawIcon(pen, nation.Emblem, area.Middle().X, area.Middle().Y, std::min(area.Width, area.Height) * .9,
             colour ? std::optional<TPaint>(ColourNamed(*colour)) : std::nullopt);
}

/// figure NAME [COLOUR] [flip]
void PaintFigure(TPen& pen, const TArea& area, TWords& words) {
    const TPen::Flip flip = words.Has("flip") ? TPen::Flip::Yes : TPen::Flip::No;
    const std::string name = words.Next("the figure");
    const auto colour = words.TryNext();
    DrawFigure(pen, name, area.Middle().X, area.Foot() - 1, area.Width, area.Height - 2,
               colour ? ColourNamed(*colour) : Ink, 1, flip);
}

/// portrait TAG HAT [NAME]: the face follows from the name
void PaintPortrait(TPen& pen, const TArea& area, TWords& words) {
    const TNation& nation = words.NextNation();
    const std::string hat = words.Next("the hat");
    const std::string name = words.TryNext().value_or(nation.Tag + hat);
    DrawPortrait(pen, area, nation, hat, SeedOf(name));
}

constexpr TPainter Table[] = {
    {"icon", PaintIcon},     {"disc", PaintDisc},       {"stars", PaintStars},
    {"flag", PaintFlag},     {"hanging", PaintHanging}, {"roundel", PaintRoundel},
    {"emblem", PaintEmblem}, {"figure", PaintFigure},   {"portrait", PaintPortrait},
};

} // namespace

std::span<const TPainter> EmblemPainters() {
    return Table;
}

} // namespace paint
