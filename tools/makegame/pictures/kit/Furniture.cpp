// Panels, paper, buttons, tabs and the other things that windows are made of.
#include "makegame/pictures/kit/Furniture.h"

#include "makegame/pictures/kit/Raster.h"
#include "makegame/pictures/kit/Signs.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <stdexcept>

namespace paint {

namespace {

struct TState {
    std::string_view Name;
    TButtonLook Look;
};

constexpr TState States[] = {
    {"off", {Rgb(0x35454E), Rgb(0x1A2329), Brass, Ivory}},
    {"over", {Rgb(0x4E626C), Rgb(0x27353D), Gilt, White}},
    {"down", {Rgb(0xB8975A), Rgb(0xEBD49A), Bronze, Ink}},
    {"chosen", {Rgb(0x8A6D3A), Rgb(0x5C4726), Gilt, White}},
    {"disabled", {Rgb(0x232A2E), Rgb(0x1C2226), Rgb(0x4A4C46), Rgb(0x74776F)}},
    {"main", {Rgb(0xA8353A), Rgb(0x5E171B), Gilt, Ivory}},
    {"main-over", {Rgb(0xC4474A), Rgb(0x78252A), Rgb(0xFFE9A0), White}},
};

void AddRectangle(TPen& pen, const TArea& area) {
    pen.Rectangle(area.X, area.Y, area.Width, area.Height);
}

void DrawCorner(TPen& pen) {
    pen.Curve("1,1! 24,1! 19,5 11,6! 12,12! 6,11! 5,19 1,24!");
    pen.StrokeAndKeep(Night, 1.5);
    pen.Fill(Ramp({0, 0}, {14, 14}, {{0, Gilt}, {1, Brass}}));
    pen.Oval(5.5, 5.5, 1.6);
    pen.Fill(Bronze);
}

} // namespace

TPaint BrassPaint(double y, double height) {
    return Ramp({0, y}, {0, y + height}, {{0, Gilt}, {.45, Brass}, {1, Mix(Brass, Bronze, .6)}});
}

void Shade(TPen& pen, const TArea& area, int reach, double depth) {
    for (int k = 1; k < reach; k += 2) {
        pen.Box(area.X - k + 1, area.Y - k + 3, area.Width + 2 * k, area.Height + 2 * k, k);
        pen.Fill(Black, depth);
    }
}

void DrawPanel(TPen& pen, const TArea& area, Corners corners, Tone tone) {
    const auto& [x, y, w, h] = area;
    const bool isEven = tone == Tone::Even;
    AddRectangle(pen, area);
    pen.FillAndKeep(
        Ramp({0, y}, {0, y + h},
             {{0, Mix(Slate, Steel, .35)}, {std::min(.5, 60 / h), Slate}, {1, Mix(Slate, Night, isEven ? 0 : .7)}}));
    pen.Stroke(Rgb(0x05080A), 2);
    AddRectangle(pen, area.Inside(2));
    pen.Stroke(isEven ? TPaint(Brass) : BrassPaint(y, h), 2);
    AddRectangle(pen, area.Inside(6.5));
    pen.Stroke(Bronze, 1, .8);
    if (corners == Corners::Plain) return;
    const TPoint places[] = {{x, y}, {x + w, y}, {x + w, y + h}, {x, y + h}};
    for (int turn = 0; turn < 4; ++turn) {
        const auto stay = pen.At(places[turn].X, places[turn].Y, 1, turn * std::numbers::pi / 2);
        DrawCorner(pen);
    }
}

void DrawWell(TPen& pen, const TArea& area) {
    AddRectangle(pen, area.Inside(.5));
    pen.FillAndKeep(Night, .85);
    pen.Stroke(Steel, 1);
}

void DrawLeaf(TPen& pen, const TArea& area, Tone tone) {
    constexpr TColour light = Rgb(0xF5EBD0), dark = Rgb(0xE4D3AA);
    const TColour edge = Mix(light, dark, .6);
    AddRectangle(pen, area);
    pen.FillAndKeep(tone == Tone::Even
                        ? Ramp({area.X, 0}, {area.Right(), 0}, {{0, edge}, {.15, light}, {.85, light}, {1, edge}})
                        : RoundRamp(area.Middle(), 0, area.Middle(), std::hypot(area.Width, area.Height) / 2,
                                    {{.5, light}, {1, dark}}));
    Grain(pen);
    AddRectangle(pen, area.Inside(.5));
    pen.Stroke(Sepia, 1);
}

void DrawFlourish(TPen& pen, double x, double y, double reach, const TPaint& paint) {
    for (const int side : {-1, 1}) pen.Taper({{x + side * 12, y}, {x + side * reach, y}}, 2.2, .2, paint);
    pen.Poly({{x - 6, y}, {x, y - 4}, {x + 6, y}, {x, y + 4}}, Close::Yes);
    pen.Fill(paint);
}

const TButtonLook& ButtonLook(std::string_view state) {
    for (const TState& known : States)
        if (known.Name == state) return known.Look;
    throw std::invalid_argument("a button is never \"" + std::string(state) + "\"");
}

void DrawButton(TPen& pen, const TArea& area, std::string_view state, Outline outline) {
    const auto& [top, bottom, rim, text] = ButtonLook(state);
    const double y = area.Y, foot = area.Foot();
    const auto addOutline = [&](double inset) {
        const TArea inner = area.Inside(inset);
        if (outline == Outline::Round)
            pen.Oval(area.Middle().X, area.Middle().Y, area.Width / 2 - inset, area.Height / 2 - inset);
        else
            pen.Box(inner.X, inner.Y, inner.Width, inner.Height, 6.6 - inset * .6);
    };
    addOutline(0);
    pen.Fill(Rgb(0x05080A), .8);
    addOutline(1.5);
    pen.FillAndKeep(Ramp({0, y}, {0, foot}, {{0, top}, {1, bottom}}));
    pen.Stroke(Ramp({0, y}, {0, foot}, {{0, Mix(rim, White, .2)}, {1, Mix(rim, Night, .35)}}), 1.3);
    addOutline(4.5);
    pen.Stroke(rim, 1, .22);
}

void DrawIconButton(TPen& pen, const TArea& area, std::string_view state, std::string_view sign, Outline outline,
                    double share) {
    DrawButton(pen, area, state, outline);
    const bool isFlat = state == "down" || state == "disabled";
    const std::optional<TPaint> paint = isFlat ? std::optional<TPaint>(ButtonLook(state).Text) : std::nullopt;
    DrawIcon(pen, sign, area.Middle().X, area.Middle().Y, std::min(area.Width, area.Height) * share, paint);
}

void DrawTab(TPen& pen, const TArea& area, bool isShown) {
    const double x = area.X, y = area.Y, right = area.Right(), foot = area.Foot();
    pen.Poly({{x + .5, foot},
              {x + .5, y + 7},
              {x + 7, y + .5},
              {right - 7, y + .5},
              {right - .5, y + 7},
              {right - .5, foot}});
    pen.FillAndKeep(isShown ? Ramp({0, y}, {0, foot}, {{0, Rgb(0xF5EBD0)}, {1, Rgb(0xDCC68E)}})
                            : Ramp({0, y}, {0, foot}, {{0, Steel}, {1, Slate}}));
    pen.Stroke(isShown ? Bronze : Brass, 1);
}

void DrawCheckBox(TPen& pen, const TArea& area, bool isChecked, Ground ground) {
    const bool isOnPaper = ground == Ground::Paper;
    AddRectangle(pen, area.Inside(.5));
    pen.FillAndKeep(isOnPaper ? Rgb(0xF9F2DE) : Night);
    pen.Stroke(isOnPaper ? Sepia : Brass, 1);
    const std::optional<TPaint> tick = isOnPaper ? std::optional<TPaint>(Ink) : std::nullopt;
    if (isChecked) DrawIcon(pen, "check", area.Middle().X + 1, area.Middle().Y - 1, area.Width * .83, tick);
}

void DrawThumb(TPen& pen, const TArea& area) {
    pen.Box(area.X, area.Y, area.Width, area.Height, 2);
    pen.Fill(Ramp({area.X, 0}, {area.Right(), 0}, {{0, Gilt}, {1, Mix(Brass, Bronze, .5)}}));
    // The middle of a long one is left out where a list is long.
    const bool isLong = area.Height > 4 * area.Width;
    const std::vector<double> rings =
        isLong ? std::vector{area.Y + 8, area.Foot() - 9} : std::vector{std::floor(area.Middle().Y)};
    for (const double ring : rings)
        for (const int k : {-3, 0, 3}) pen.Rectangle(area.X + 2, ring + k, area.Width - 4, 1);
    pen.Fill(Bronze);
}

void DrawGauge(TPen& pen, const TArea& area, double share, const TColour& colour, Ground ground) {
    AddRectangle(pen, area);
    pen.Fill(ground == Ground::Paper ? Rgb(0xC9B58A) : Night);
    pen.Rectangle(area.X + 1, area.Y + 1, std::round((area.Width - 2) * share), area.Height - 2);
    pen.Fill(Ramp({0, area.Y}, {0, area.Foot()}, {{0, Mix(colour, White, .25)}, {1, Mix(colour, Night, .2)}}));
}

TColour HealthColour(double share) {
    return share > .6 ? Good : share > .3 ? Warning : Bad;
}

} // namespace paint
