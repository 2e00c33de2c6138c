// The table's functions for icons, flags, figures and portraits.
#include "makegame/pictures/kit/Painters.h"

#include "makegame/pictures/kit/Figures.h"
#include "makegame/pictures/kit/Flags.h"
#include "makegame/pictures/kit/Portraits.h"
#include "makegame/pictures/kit/Signs.h"

#include <algorithm>
#include <cmath>
#include <numbers>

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

/// scene-sign SIGN: a card of paper with a large sign in ink
void PaintCardSign(TPen& pen, const TArea& area, TWords& words) {
    const std::string sign = words.Next("the sign");
    const double side = std::min(area.Width, area.Height);
    DrawLeaf(pen, area);
    pen.Rectangle(area.X + 3.5, area.Y + 3.5, area.Width - 7, area.Height - 7);
    pen.Stroke(Sepia, 1, .35);
    const TPoint middle = area.Middle();
    pen.Oval(middle.X, middle.Y, side * .4);
    pen.Fill(RoundRamp(middle, 0, middle, side * .4, {{0, Brass, .55}, {1, Brass, 0}}));
    DrawIcon(pen, sign, middle.X, middle.Y, side * .56, Mix(Sepia, Ink, .5));
}

/// medal: the highest order, in gold on its red ribbon
void PaintMedal(TPen& pen, const TArea& area, TWords&) {
    constexpr double high = 150, reach = 44, pi = std::numbers::pi;
    constexpr TColour red = Rgb(0x8E2A2E), deepRed = Rgb(0x4E1418), gold = Rgb(0xF3D27E), deepGold = Rgb(0x8A6426);
    pen.Rectangle(area.X, area.Y, area.Width, area.Height);
    pen.Clip();
    const auto middle = pen.At(area.Middle().X, area.Y, area.Height / high);
    pen.Cover(RoundRamp({0, 86}, 10, {0, 86}, 130, {{0, Rgb(0x3E5560)}, {.6, Slate}, {1, Night}}));

    pen.Poly("-40,0 40,0 12,58 -12,58", Close::Yes);
    pen.FillAndKeep(Ramp({-36, 0}, {36, 0}, {{0, deepRed}, {.3, red}, {.5, Rgb(0xB23A3A)}, {.7, red}, {1, deepRed}}));
    pen.Stroke(Night, 1);
    for (const double side : {-1., 1.}) {
        pen.Poly({{side * 29, 0}, {side * 20, 0}, {side * 6, 58}, {side * 9, 58}}, Close::Yes);
        pen.Fill(Ramp({0, 0}, {0, 58}, {{0, gold}, {1, Brass}}));
    }

    const auto star = pen.At(0, 94);
    const auto drawRays = [&](double turn, double length, double width) {
        for (int ray = 0; ray < 8; ++ray) {
            const auto turned = pen.At(0, 0, 1, ray * pi / 4 + turn);
            for (const double side : {-1., 1.}) { // one half of each lies in the light
                pen.Poly({{0, -length}, {side * width, -14}, {0, 0}}, Close::Yes);
                pen.Fill(Ramp({0, -length}, {0, 0},
                              {{0, side < 0 ? Rgb(0xFFF3CC) : Brass}, {1, side < 0 ? gold : deepGold}}));
            }
        }
    };
    pen.Oval(2, 4, reach * .86);
    pen.Fill(RoundRamp({2, 4}, reach * .4, {2, 4}, reach * .86, {{0, Black, .6}, {1, Black, 0}}));
    drawRays(pi / 8, reach * .82, 8);
    drawRays(0, reach, 9);
    pen.Oval(0, 0, 23);
    pen.FillAndKeep(Ramp({-16, -18}, {16, 18}, {{0, Rgb(0xFFF3CC)}, {.5, gold}, {1, deepGold}}));
    pen.Stroke(deepGold, .8);
    pen.Oval(0, 0, 18.5);
    pen.FillAndKeep(RoundRamp({-5, -6}, 2, {0, 0}, 19, {{0, Rgb(0xC24848)}, {1, deepRed}}));
    pen.Stroke(deepGold, .8);
    DrawIcon(pen, "crown", 0, -1, 25);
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

/// stars COUNT [plain]: with a dark rim, or plain brass
void PaintStars(TPen& pen, const TArea& area, TWords& words) {
    const int count = words.NextNumber("how many");
    if (words.Has("plain")) {
        for (int k = 0; k < count; ++k) DrawIcon(pen, "star", area.X + 5 + k * 10, area.Middle().Y, 9, Brass);
        return;
    }
    const double size = std::min(area.Height * .9, area.Width / std::max(count, 1));
    const double middle = words.Has("right") ? area.Right() - count * size / 2 : area.Middle().X;
    DrawStars(pen, count, middle, area.Middle().Y, size);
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

/// figure NAME [COLOUR] [flip] [outline]: outlined as towns and trees are
void PaintFigure(TPen& pen, const TArea& area, TWords& words) {
    const TPen::Flip flip = words.Has("flip") ? TPen::Flip::Yes : TPen::Flip::No;
    const double line = words.Has("outline") ? 1 : 0;
    const std::string name = words.Next("the figure");
    const auto colour = words.TryNext();
    const auto draw = [&](double x, double y, const TPaint& paint) {
        DrawFigure(pen, name, area.Middle().X + x, area.Foot() - 1 - line + y, area.Width - 2 * line,
                   area.Height - 2 - 2 * line, paint, 1, flip);
    };
    if (line > 0)
        for (const TPoint side : {TPoint{-line, 0}, {line, 0}, {0, -line}, {0, line}}) draw(side.X, side.Y, Ink);
    draw(0, 0, colour ? ColourNamed(*colour) : Ink);
}

/// seal TAG: red wax with the nation's emblem
void PaintSeal(TPen& pen, const TArea& area, TWords& words) {
    const TNation& nation = words.NextNation();
    const double radius = std::min(area.Width, area.Height) / 2 - 2;
    const TPoint middle = area.Middle();
    constexpr TColour wax = Rgb(0xA02A2C);
    TPoints edge;
    for (int k = 0; k < 24; ++k) {
        const double turn = k * std::numbers::pi / 12,
                     reach = radius * (.9 + .07 * std::sin(k * 2.6) + .03 * std::sin(k * 5.1));
        edge.push_back({middle.X + std::cos(turn) * reach, middle.Y + std::sin(turn) * reach});
    }
    std::vector<TKnot> knots;
    for (const TPoint& point : edge) knots.push_back({point});
    pen.Curve(knots);
    pen.FillAndKeep(RoundRamp({middle.X - radius * .35, middle.Y - radius * .4}, 0, middle, radius,
                              {{0, Mix(wax, White, .3)}, {.5, wax}, {1, Mix(wax, Night, .45)}}));
    pen.Stroke(Mix(wax, Night, .6), 1.2);
    pen.Oval(middle.X, middle.Y, radius * .68);
    pen.Stroke(Mix(wax, Night, .5), radius * .05);
    DrawIcon(pen, nation.Emblem, middle.X + 1, middle.Y + 1, radius * .95, Mix(wax, White, .3));
    DrawIcon(pen, nation.Emblem, middle.X, middle.Y, radius * .95, Mix(wax, Night, .45));
}

/// portrait TAG [HAT] [NAME]: the face follows from the name; "ruler" is the hat of the nation's ruler
void PaintPortrait(TPen& pen, const TArea& area, TWords& words) {
    const TNation& nation = words.NextNation();
    std::string hat = words.TryNext().value_or("ruler");
    if (hat == "ruler") hat = nation.Hat;
    const std::string name = words.TryNext().value_or(nation.Tag + hat);
    DrawPortrait(pen, area, nation, hat, SeedOf(name));
}

/// clock-face: without hands
void PaintClockFace(TPen& pen, const TArea& area, TWords&) {
    constexpr int hours = 12;
    const TPoint middle = area.Middle();
    const double radius = std::min(area.Width, area.Height) / 2. - 1;
    pen.Oval(middle.X, middle.Y, radius);
    pen.FillAndKeep(Paper);
    pen.Stroke(Brass, 2);
    for (int hour = 0; hour < hours; ++hour) {
        const double turn = hour * 2 * std::numbers::pi / hours;
        pen.Oval(middle.X + std::sin(turn) * radius * .78, middle.Y - std::cos(turn) * radius * .78,
                 hour % 3 == 0 ? 1.5 : .8);
    }
    pen.Fill(Sepia);
}

/// clock-hand REACH THICKNESS: its 60 places, side by side
void PaintClockHand(TPen& pen, const TArea& area, TWords& words) {
    constexpr int places = 60;
    const double reach = words.NextNumber("the reach in percent") / 100., side = area.Width / places;
    const double thickness = words.NextNumber("the thickness");
    for (int place = 0; place < places; ++place) {
        const double turn = place * 2 * std::numbers::pi / places;
        const TPoint middle{area.X + (place + .5) * side, area.Middle().Y};
        pen.Poly(
            {middle, {middle.X + std::sin(turn) * side / 2 * reach, middle.Y - std::cos(turn) * side / 2 * reach}});
        pen.Stroke(Ink, thickness);
    }
}

/// pointer [SIGN]: the mouse's arrow, whose tip is the picture's upper left corner
void PaintPointer(TPen& pen, const TArea& area, TWords& words) {
    const auto sign = words.TryNext();
    const auto stay = pen.At(area.X, area.Y, std::min(area.Width, area.Height) / 32);
    const auto addArrow = [&] { pen.Poly("1.5,1.5 1.5,19 5.8,15.2 9.2,22.6 12.6,21 9.3,13.9 15.2,13.4", Close::Yes); };
    {
        const auto shadow = pen.At(1, 1.5);
        addArrow();
        pen.Fill(Black, .35);
    }
    addArrow();
    pen.FillAndKeep(Ramp({0, 0}, {14, 22}, {{0, Rgb(0xFFF6D8)}, {.5, Gilt}, {1, Brass}}));
    pen.Stroke(Night, 1.6);
    if (!sign) return;
    DrawIcon(pen, *sign, 22.5, 22, 17, Night);
    DrawIcon(pen, *sign, 22, 21.5, 15, Gilt);
}

constexpr TPainter Table[] = {
    {"pointer", PaintPointer},
    {"scene-sign", PaintCardSign},
    {"medal", PaintMedal},
    {"icon", PaintIcon},
    {"disc", PaintDisc},
    {"stars", PaintStars},
    {"flag", PaintFlag},
    {"hanging", PaintHanging},
    {"roundel", PaintRoundel},
    {"seal", PaintSeal},
    {"emblem", PaintEmblem},
    {"figure", PaintFigure},
    {"portrait", PaintPortrait},
    {"clock-face", PaintClockFace},
    {"clock-hand", PaintClockHand},
};

} // namespace

std::span<const TPainter> EmblemPainters() {
    return Table;
}

} // namespace paint
