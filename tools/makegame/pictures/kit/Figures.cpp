// The parts of silhouettes, and fitting them into their place.
#include "makegame/pictures/kit/Figures.h"

#include "makegame/pictures/kit/FigureTable.h"
#include "makegame/pictures/kit/Words.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace paint {

namespace {

constexpr double Pi = std::numbers::pi;

std::vector<const TFigure*> AllFigures() {
    std::vector<const TFigure*> all;
    for (const auto& figures : {FootFigures(), MountedFigures(), ShipFigures(), PlaneFigures(), PlaceFigures()})
        for (const TFigure& figure : figures) all.push_back(&figure);
    return all;
}

const TFigure* Find(std::string_view name) {
    for (const TFigure* figure : AllFigures())
        if (figure->Name == name) return figure;
    return nullptr;
}

} // namespace

void Limb(TPen& pen, std::string_view joints) {
    const std::vector<double> values = Numbers(joints);
    for (std::size_t i = 0; i + 5 < values.size(); i += 3) {
        const TPoint from{values[i], values[i + 1]}, to{values[i + 3], values[i + 4]};
        const double start = values[i + 2], end = values[i + 5];
        pen.Taper({from, to}, start, end, Ink);
        pen.Oval(from.X, from.Y, start / 2);
        pen.Oval(to.X, to.Y, end / 2);
        pen.Fill(Ink);
    }
}

void Solid(TPen& pen, std::initializer_list<std::string_view> shapes) {
    for (const std::string_view shape : shapes) {
        if (shape.find('!') != std::string_view::npos)
            pen.Curve(shape);
        else
            pen.Poly(shape, Close::Yes);
        pen.Fill(Ink);
    }
}

void Wires(TPen& pen, double width, std::initializer_list<std::string_view> lines) {
    for (const std::string_view line : lines) pen.Poly(line);
    pen.Stroke(Ink, width);
}

void Cuts(TPen& pen, double width, std::initializer_list<std::string_view> lines) {
    const auto stay = pen.At();
    pen.Erase();
    for (const std::string_view line : lines) pen.Poly(line);
    pen.Stroke(Ink, width, .8);
}

void Wheel(TPen& pen, double x, double y, double radius, int spokes) {
    {
        const auto stay = pen.At();
        pen.Erase();
        pen.Oval(x, y, radius);
        pen.Stroke(Ink, radius * .14 + 2.6);
    }
    pen.Oval(x, y, radius);
    pen.Stroke(Ink, radius * .14 + .5);
    for (int k = 0; k < spokes; ++k) {
        const double turn = k * 2 * Pi / spokes;
        pen.Poly({{x, y}, {x + radius * std::cos(turn), y + radius * std::sin(turn)}});
    }
    pen.Stroke(Ink, 1.6);
    pen.Oval(x, y, radius * .2);
    pen.Fill(Ink);
}

void Smoke(TPen& pen, double x, double y, double scale) {
    for (int k = 0; k < 9; ++k) {
        pen.Oval(x - k * 5.5 * scale, y - (std::pow(k, .6) * 5 + std::sin(k * 2.2) * 1.5) * scale,
                 (3 + k * .7) * scale);
        pen.Fill(Ink, .42 - k * .042);
    }
}

bool IsAfloat(std::string_view name) {
    const TFigure* const figure = Find(name);
    return figure && figure->Element == TFigure::Water;
}

bool IsAirborne(std::string_view name) {
    const TFigure* const figure = Find(name);
    return figure && figure->Element == TFigure::Air;
}

namespace {

const TFigure& Get(std::string_view name) {
    std::vector<std::string_view> names;
    for (const TFigure* figure : AllFigures()) names.push_back(figure->Name);
    NeedOneOf(name, names, "no figure is called");
    return *Find(name);
}

void Draw(TPen& pen, const TFigure& figure, TPoint place, double scale, const TPaint& paint, double alpha,
          TPen::Flip flip) {
    const auto stay = pen.At(place.X, place.Y, scale, 0, flip);
    pen.Rectangle(-100, -160, 200, 170);
    pen.Clip();
    if (figure.DrawPale) {
        pen.BeginGroup();
        figure.DrawPale(pen);
        pen.Mask(Ivory, alpha, pen.EndGroup());
    }
    pen.BeginGroup();
    figure.Draw(pen);
    const TPaint shape = pen.EndGroup();
    pen.Mask(paint, alpha, shape);
}

} // namespace

void DrawFigure(TPen& pen, std::string_view name, double x, double y, double width, double height, const TPaint& paint,
                double alpha, TPen::Flip flip) {
    const TFigure& figure = Get(name);
    Draw(pen, figure, {x, y}, std::min(width / figure.Width, height / figure.Height), paint, alpha, flip);
}

void DrawAmongMen(TPen& pen, std::string_view name, TPoint place, double man, const TPaint& paint, double alpha,
                  TPen::Flip flip) {
    constexpr double manDrawn = 100;
    const TFigure& figure = Get(name);
    Draw(pen, figure, place, man / manDrawn * figure.Size, paint, alpha, flip);
}

double ShadowAmongMen(std::string_view name, double man) {
    const TFigure& figure = Get(name);
    return figure.Element == TFigure::House ? 0 : figure.Width * figure.Size * man / 100;
}

} // namespace paint
