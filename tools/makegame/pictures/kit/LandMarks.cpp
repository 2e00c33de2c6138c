// The marks by which the map shows its terrains, drawn like an engraver's.
#include "makegame/pictures/kit/LandMarks.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace paint {

namespace {

constexpr double Pi = std::numbers::pi;

/// One side of a peak, from its top down.
TPoints Flank(TRandom& random, double width, double height, double reach, double drop, double jag) {
    const int shoulder = random.Range(2, 6);
    TPoints line{{0, -height}};
    for (int k = 1; k <= 8; ++k) {
        const double x = reach * std::pow(k / 8., 1.15) + random.Between(-jag, jag) * width;
        const double bulge = k == shoulder && jag < .05 ? .11 : 0;
        const double y =
            -height + (height + drop) * std::pow(k / 8., .88) + (random.Between(-.025, .025) - bulge) * height;
        line.push_back({x, y});
    }
    return line;
}

TPoints Joined(TPoints first, const TPoints& second) {
    std::reverse(first.begin(), first.end());
    first.insert(first.end(), second.begin(), second.end());
    return first;
}

} // namespace

void DrawPeak(TPen& pen, double x, double y, TRandom& random, double size, bool hasSnow, Season season) {
    const bool isWinter = season == Season::Winter;
    const double w = size * random.Between(.85, 1.1), h = size * random.Between(.85, 1.2);
    const TPoints left = Flank(random, w, h, -w, 0, .02), right = Flank(random, w, h, w, 0, .02);
    const double lean = random.Between(-.15, .25);
    const TPoints spine = Flank(random, w, h, w * lean, h * .2, .085);
    const TColour lit = hasSnow || isWinter ? Rgb(0xFBF8EC) : Rgb(0xF0E2BC), foot = Rgb(0xCDBC98);
    const auto stay = pen.At(x, y);

    TPoints body = Joined(left, right);
    body.push_back(spine.back());
    pen.Poly(body, Close::Yes);
    pen.Fill(
        Ramp({0, -h}, {0, h * .2},
             {{0, lit}, {.3, lit}, {.55, isWinter ? Rgb(0xE8E6DC) : Rgb(0xDCCBA2)}, {.78, foot, .9}, {1, foot, 0}}));
    pen.Poly(Joined(spine, right), Close::Yes);
    const TColour shade = Rgb(0x75624B);
    pen.FillAndKeep(Ramp({0, -h}, {0, h * .2},
                         {{0, hasSnow ? Rgb(0x7E8A94) : Rgb(0x7A6448), .85}, {.55, shade, .62}, {1, shade, 0}}));
    {
        const auto shadow = pen.At();
        pen.Clip();
        for (double k = -.1 * w; k < 1.5 * w; k += 3.3)
            pen.Poly({{k + h * .1, -h}, {k - h * .42, -h * random.Between(-.1, .25)}});
        pen.Stroke(Ramp({0, -h}, {0, h * .1}, {{0, Ink, .65}, {1, Ink, .25}}), .65);
    }
    const auto crease = [&](const TPoint& from) {
        const double s = h * random.Between(.10, .22);
        pen.Taper({from, {from.X - s * .1, from.Y + s * .6}, {from.X - s * .55, from.Y + s * 1.2}}, .9, .1, Sepia, .7);
    };
    for (int k = 1; k < 6; ++k) crease(left[k]);
    for (int k = 2; k < 6; ++k) crease(spine[k]);
    pen.Taper(left, 1.6, .2, Ink, .9);
    pen.Taper(right, 2.1, .3, Ink, .9);
    pen.Taper({spine.begin(), spine.begin() + 7}, 1.3, .2, Ink, .85);
}

void DrawHill(TPen& pen, double x, double y, TRandom& random, const TColour& ground) {
    const double w = random.Between(24, 37), h = random.Between(12, 20), lean = random.Between(-.25, .2);
    TPoints line;
    for (int k = 0; k <= 20; ++k) {
        const double t = -.99 + k * .099;
        line.push_back({w * (t + lean * (1 - t * t)), -h * std::pow(std::cos(t * Pi / 2), 1.6)});
    }
    const auto stay = pen.At(x, y);
    TPoints body = line;
    body.push_back({0, 5});
    pen.Poly(body, Close::Yes);
    pen.Fill(Ramp({0, -h}, {0, 5}, {{0, Mix(ground, Rgb(0xFFF6D8), .55)}, {.7, ground, .9}, {1, ground, 0}}));
    TPoints shade(line.begin() + 10, line.end());
    shade.push_back({w * .25, 3});
    shade.push_back({w * (lean + .18), -h * .45});
    pen.Poly(shade, Close::Yes);
    pen.Fill(Ramp({0, -h}, {0, 4}, {{0, Sepia, .40}, {1, Sepia, .04}}));
    for (int k = 11; k < 19; ++k)
        pen.Poly({{line[k].X, line[k].Y + 1}, {line[k].X + line[k].Y * .28, line[k].Y * .25 + 2}});
    pen.Stroke(Sepia, .65, .7);
    TPoints west(line.begin() + 1, line.begin() + 11);
    std::reverse(west.begin(), west.end());
    pen.Taper(west, 1.3, .2, Sepia);
    pen.Taper({line.begin() + 10, line.end()}, 1.5, .3, Sepia);
}

void DrawTree(TPen& pen, double x, double y, TRandom& random, TreeKind kind, Season season) {
    const bool isWinter = season == Season::Winter;
    TColour green = Mix(Rgb(0x7A8F5E), Rgb(0xB0B173), random.Share());
    if (isWinter) green = Rgb(0xE4E8E2);
    const auto stay = pen.At(x, y, random.Between(.72, 1.02));
    pen.Oval(3, 0, 6, 1.8);
    pen.Fill(Rgb(0x3C4426), .24);
    pen.Poly({{0, 0}, {kind == TreeKind::Palm ? 1. : 0., -11}});
    pen.Stroke(Ink, 1.1, .85);
    if (kind == TreeKind::Palm) {
        for (const double turn : {-3.2, -2.6, -1.9, -1.2, -.55, .05}) {
            TPoints leaf;
            for (const double t : {0., 3., 6., 9.})
                leaf.push_back({1 + std::cos(turn) * t, -11 + std::sin(turn) * t + t * t * .05});
            pen.Taper(leaf, 2.8, .4, Rgb(0x3F5E38));
        }
        return;
    }
    if (kind == TreeKind::Fir) {
        pen.Poly("0,-18 2.6,-12 1.5,-12 4.2,-7 2.6,-7 5.4,-2.5 -5.4,-2.5 -2.6,-7 -4.2,-7 -1.5,-12 -2.6,-12",
                 Close::Yes);
        green = Mix(green, Rgb(0x4F7055), isWinter ? .2 : .7);
    } else {
        for (int k = 0; k < 6; ++k) {
            const double reach = random.Between(2.4, 3.6), rise = random.Between(2.2, 3.4);
            pen.Oval(std::cos(k * 1.05) * reach, -8.5 + std::sin(k * 1.05) * rise, 3);
        }
    }
    pen.StrokeAndKeep(Rgb(0x2F3520), 1.4, .85);
    pen.Fill(Ramp({-4, -12}, {5, -5},
                  {{0, Mix(green, Rgb(0xF4F0B8), .35)}, {.5, green}, {1, Mix(green, Rgb(0x25381F), .6)}}));
}

void DrawField(TPen& pen, double x, double y, TRandom& random, double turn, Season season) {
    static const std::vector<double> strips[] = {{14, 20}, {11, 11, 12}, {21, 13}, {34}};
    constexpr double tops[] = {-16, -16, -16, -6}, quarters[] = {0, Pi / 2};
    constexpr TColour crops[] = {Rgb(0xD2B25E), Rgb(0xA3AC68), Rgb(0xC2A070), Rgb(0xF2E6BC), Rgb(0xB5B878)};
    constexpr double foot = 16;
    const auto stay = pen.At(x, y, 1, turn + random.Pick(quarters));
    double left = -17;
    for (const double w : random.Pick(strips)) {
        const double top = random.Pick(tops), right = left + w - 1.6;
        TPoints corners{{left, top}, {right, top}, {right, foot}, {left, foot}};
        for (TPoint& corner : corners) {
            corner.X += random.Between(-1.2, 1.2);
            corner.Y += random.Between(-1.2, 1.2);
        }
        pen.Poly(corners, Close::Yes);
        pen.FillAndKeep(random.Pick(crops), season == Season::Winter ? .08 : .32);
        const bool isHedge = random.Below(3) == 2;
        if (isHedge)
            pen.Stroke(Rgb(0x565C34), 1.7, .5, {.1, 2.8});
        else
            pen.Stroke(Rgb(0x565C34), .6, .34);
        if (random.Share() < .7) {
            for (double k = left + 2.5; k < left + w - 2.5; k += 2.8) pen.Poly({{k, top + 2.5}, {k, foot - 2.5}});
            pen.Stroke(Sepia, .55, .25);
        }
        left += w;
    }
}

void DrawTuft(TPen& pen, double x, double y, TRandom& random, TuftKind kind) {
    const auto stay = pen.At(x, y, random.Between(.8, 1.2));
    if (kind == TuftKind::Dune) {
        constexpr TColour sand = Rgb(0x94703C);
        pen.Taper({{-13, 2}, {-6, -1}, {0, -4}, {5, -1}, {13, 1}}, .2, 1.3, sand, .7);
        for (int k = 0; k < 12; ++k) {
            const double u = random.Between(0, 12), v = random.Between(0, 5);
            pen.Oval(u, v, .55);
        }
        return pen.Fill(sand, .7);
    }
    const bool isReed = kind == TuftKind::Reed;
    if (isReed) {
        for (int k = 0; k < 3; ++k) {
            const double from = random.Between(4, 11), to = random.Between(4, 11);
            pen.Poly({{-from + k * 2, 1 + k * 2.5}, {to - k * 2, 1 + k * 2.5}});
        }
        pen.Stroke(SeaInk, .8, .55);
    }
    const double tall = isReed ? 7 : 4.2;
    for (int k = -2; k < 3; ++k) pen.Poly({{k * 1.4, 0}, {k * 2.3, -tall * (1 - std::abs(k) * .22)}});
    pen.Stroke(Rgb(0x55582E), .7, isReed ? .8 : .5);
}

} // namespace paint
