// Flags, banners and roundels, all from a nation's colours, emblem and field.
#include "makegame/pictures/kit/Flags.h"

#include "makegame/pictures/kit/Signs.h"

#include <algorithm>
#include <cmath>

namespace paint {

namespace {

/// The dark ink of the emblems that stand on a bright field.
constexpr TColour Plum = Rgb(0x3A2048);

void DrawBars(TPen& pen, const TNation& nation, double w, double h) {
    pen.Rectangle(0, h * .07, w, h * .06);
    pen.Rectangle(0, h * .87, w, h * .06);
    pen.Fill(nation.Second);
}

void DrawSaltire(TPen& pen, const TNation& nation, double w, double h) {
    const double side = std::min(w, h);
    pen.Poly({{0, 0}, {w, h}});
    pen.Poly({{w, 0}, {0, h}});
    pen.Stroke(nation.Second, side * .15);
    pen.Oval(w / 2, h / 2, side * .38);
    pen.FillAndKeep(nation.First);
    pen.Stroke(nation.Second, side * .04);
}

void DrawPale(TPen& pen, const TNation& nation, double w, double h) {
    pen.Rectangle(w * .25, 0, w * .5, h);
    pen.Fill(nation.Second);
}

void DrawBorder(TPen& pen, const TNation&, double w, double h) {
    pen.Rectangle(0, 0, w, h);
    pen.Stroke(Plum, std::min(w, h) * .18);
}

void DrawTeeth(TPen& pen, const TNation& nation, double w, double h) {
    for (int k = 0; k < 5; ++k)
        pen.Poly({{0, h * k / 5}, {w * .17, h * (k + .5) / 5}, {0, h * (k + 1) / 5}}, Close::Yes);
    pen.Fill(nation.Second);
}

void DrawFess(TPen& pen, const TNation& nation, double w, double h) {
    pen.Rectangle(0, h * .25, w, h * .5);
    pen.Fill(nation.Second);
}

void DrawHalves(TPen& pen, const TNation& nation, double w, double h) {
    pen.Poly({{0, h}, {w, 0}, {w, h}}, Close::Yes);
    pen.Fill(nation.Second, .45);
}

void DrawPlain(TPen&, const TNation&, double, double) {}

enum class Emblem { Second, First, Dark };

struct TFieldKind {
    std::string_view Name;
    void (*Draw)(TPen& pen, const TNation& nation, double w, double h);
    double EmblemSize = .66; ///< of the smaller side
    Emblem Colour = Emblem::Second;
};

constexpr TFieldKind Fields[] = {
    {"bars", DrawBars},
    {"saltire", DrawSaltire, .52},
    {"pale", DrawPale, .66, Emblem::First},
    {"border", DrawBorder, .95, Emblem::Dark},
    {"teeth", DrawTeeth},
    {"fess", DrawFess, .46, Emblem::First},
    {"halves", DrawHalves},
    {"plain", DrawPlain},
};

const TFieldKind& FieldOf(const TNation& nation) {
    for (const TFieldKind& field : Fields)
        if (field.Name == nation.Field) return field;
    return Fields[0];
}

double Brightness(const TColour& colour) {
    return .3 * colour.Red + .59 * colour.Green + .11 * colour.Blue;
}

TColour EmblemColour(const TNation& nation) {
    const Emblem kind = FieldOf(nation).Colour;
    if (kind == Emblem::Dark) return Plum;
    const TColour& ink = kind == Emblem::First ? nation.First : nation.Second;
    const TColour& ground = kind == Emblem::First ? nation.Second : nation.First;
    if (std::abs(Brightness(ink) - Brightness(ground)) > .15) return ink;
    return Brightness(ground) > .5 ? Ink : Ivory;
}

/// The cloth in folds that hang down.
TPaint Folds(const TColour& colour, double left, double right) {
    constexpr double shades[] = {.35, 0, .16, 0, .1, .42};
    std::vector<TStop> stops;
    for (int k = 0; k < 6; ++k) stops.push_back({k / 5., Mix(colour, Night, shades[k])});
    return Ramp({left, 0}, {right, 0}, stops);
}

} // namespace

std::vector<std::string_view> FlagFields() {
    std::vector<std::string_view> names;
    for (const TFieldKind& field : Fields) names.push_back(field.Name);
    return names;
}

void DrawFlag(TPen& pen, const TNation& nation, const TArea& area) {
    const double w = area.Width, h = area.Height, side = std::min(w, h);
    const TFieldKind& field = FieldOf(nation);
    const auto stay = pen.At(area.X, area.Y);
    pen.Rectangle(0, 0, w, h);
    pen.Clip();
    pen.Cover(nation.First);
    field.Draw(pen, nation, w, h);

    DrawIcon(pen, nation.Emblem, w / 2, h / 2, side * field.EmblemSize, EmblemColour(nation));

    std::vector<TStop> folds;
    for (int k = 0; k < 7; ++k) folds.push_back({k / 6., k % 2 ? Black : White, k % 2 ? .16 : .08});
    pen.Rectangle(0, 0, w, h);
    pen.FillAndKeep(Ramp({0, 0}, {w, h * .35}, folds));
    pen.Stroke(Night, 2, .7);
}

void DrawHanging(TPen& pen, const TNation& nation, const TArea& area) {
    const auto stay = pen.At(area.X, area.Y);
    const double w = area.Width - 4, h = area.Height - 5, middle = w / 2, point = h * .18;
    const auto addCloth = [&](double inset) {
        pen.Poly({{inset, -2},
                  {w - inset, -2},
                  {w - inset, h - point - inset * .6},
                  {middle, h - inset * 1.2},
                  {inset, h - point - inset * .6}},
                 Close::Yes);
    };
    {
        const auto shadow = pen.At(2, 4);
        addCloth(0);
        pen.Fill(Black, .35);
    }
    addCloth(0);
    pen.FillAndKeep(Folds(nation.First, 0, w));
    pen.Stroke(Night, 1.5);
    addCloth(w * .07);
    pen.Stroke(Gilt, 1.5);
    // A short one has no room for the crown.
    if (h < w * 1.2) return DrawIcon(pen, nation.Emblem, middle, h * .42, w * .62);
    DrawIcon(pen, nation.Emblem, middle, h * .5, w * .7);
    DrawIcon(pen, "crown", middle, h * .16, w * .41);
}

void DrawRoundel(TPen& pen, const TNation& nation, const TArea& area) {
    const TPoint middle = area.Middle();
    const double radius = std::min(area.Width, area.Height) / 2;
    pen.Oval(middle.X, middle.Y, radius - .5);
    pen.Fill(Night, .8);
    pen.Oval(middle.X, middle.Y, radius - 1.5);
    pen.FillAndKeep(RoundRamp({middle.X - radius * .3, middle.Y - radius * .4}, 0, middle, radius,
                              {{0, Mix(nation.First, White, .18)}, {1, Mix(nation.First, Night, .35)}}));
    pen.Stroke(BrassPaint(area.Y, area.Height), std::max(1.2, radius * .09));
    DrawIcon(pen, nation.Emblem, middle.X, middle.Y, radius * 1.2, nation.Second);
}

void DrawPennant(TPen& pen, const TNation& nation, double x, double y) {
    pen.Poly({{x, y + 10}, {x, y - 34}});
    pen.Stroke(Ink, 1.5);
    DrawFlag(pen, nation, {x + 1, y - 34, 22, 14});
}

} // namespace paint
