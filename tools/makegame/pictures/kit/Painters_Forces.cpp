// The table's functions for what counters and the plates of units are put together from.
#include "makegame/pictures/kit/Painters.h"

#include "makegame/pictures/kit/Figures.h"
#include "makegame/pictures/kit/Signs.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace paint {

namespace {

constexpr TColour FigureIvory = Rgb(0xFFF6DC), FigureInk = Rgb(0x1E1813);

/// card COUNT [wide=0] [height=66] [foot=15]: as many ivory cards on each other, with a dark foot for figures; the rest
/// of the area is for their shadow
void PaintCard(TPen& pen, const TArea& area, TWords& words) {
    const int count = words.NextNumber("how many cards");
    constexpr double margin = 6, step = 3, side = 66, rim = 3;
    const double width = side + words.Number("wide", 0), height = words.Number("height", side),
                 foot = words.Number("foot", 15);
    const auto stay = pen.At(area.X + margin, area.Y + margin);
    const double spread = (count - 1) * step;
    for (int k = 1; k < 7; k += 2) {
        pen.Box(2 - k, 3 - k, width - 5 + spread + 2 * k, height - 4 + spread + 2 * k, k);
        pen.Fill(Black, .1);
    }
    for (int k = count - 1; k >= 0; --k) {
        pen.Box(k * step + .5, k * step + .5, width - 1, height - 1, 3);
        pen.FillAndKeep(k == 0 ? Ramp({0, 0}, {0, height}, {{0, Rgb(0xFFF8E2)}, {1, Rgb(0xCDBB90)}})
                               : TPaint(Rgb(0xC4B186)));
        pen.Stroke(Ink, 1);
    }
    pen.Rectangle(rim, height - rim - foot, width - 2 * rim, foot);
    pen.Fill(Night);
}

/// tinted [foot=.58]: white above and grey below, to be coloured by the game
void PaintTinted(TPen& pen, const TArea& area, TWords& words) {
    const double foot = words.Number("foot", .58);
    pen.Box(area.X, area.Y, area.Width, area.Height, words.Number("cut", 0));
    pen.Fill(Ramp({area.X, area.Y}, {area.X + area.Width * .3, area.Foot()}, {{0, White}, {1, {foot, foot, foot}}}));
}

/// counter-figure NAME: ivory, with a shadow
void PaintCounterFigure(TPen& pen, const TArea& area, TWords& words) {
    const std::string name = words.Next("the figure");
    const double x = area.Middle().X, foot = area.Foot() - 2, width = area.Width - 6, height = area.Height - 3;
    DrawFigure(pen, name, x + 1, foot + 1, width, height, Black, .5);
    DrawFigure(pen, name, x, foot, width, height, FigureIvory);
}

/// scene NAME: a figure, or "none", before a pale horizon; above it the coloured back of the plate shines through
void PaintScene(TPen& pen, const TArea& area, TWords& words) {
    const std::string name = words.Next("the figure");
    const auto& [x, y, w, h] = area;
    const double unit = h / 92;
    pen.Rectangle(x, y, w, h);
    pen.Clip();
    pen.Cover(Ramp({0, y}, {0, area.Foot()}, {{0, Haze, 0}, {.32, Haze, .42}, {.8, Haze}, {1, Haze}}));
    struct TGround {
        double Top, Alpha;
    };
    constexpr TGround grounds[] = {{68, .18}, {76, .25}, {85, 1}};
    for (int k = 0; k < 3; ++k) {
        TPoints line{{x, area.Foot()}};
        for (double u = 0; u <= w + 4; u += 4) {
            const double swell = IsAfloat(name) ? 0 : std::sin(u / unit / 17 + name.size() + k * 2) * (5 - k * 2);
            line.push_back({x + u, y + (grounds[k].Top + swell) * unit});
        }
        line.push_back({x + w + 4, area.Foot()});
        pen.Poly(line, Close::Yes);
        pen.Fill(k == 2 ? Ink : Sepia, grounds[k].Alpha);
    }
    if (name == "none") return;
    const double foot = y + (IsAirborne(name) ? 74 : 86) * unit;
    DrawFigure(pen, name, area.Middle().X, foot, w * .92, h * .83, FigureInk);
}

struct TSymbol {
    std::string_view Name;
    std::vector<std::string_view> Lines; ///< in a frame of 21 by 14
    double Dot = 0;                      ///< radius of a dot in the middle
    double StarLine = 7;                 ///< the height at which stars stand
};

/// The signs of staff maps.
const TSymbol Symbols[] = {
    {"infantry", {"0,0 21,14", "0,14 21,0"}},
    {"light-infantry", {"0,0 21,14", "0,14 21,0", "10.5,0 10.5,3.5"}},
    {"elite-infantry", {"0,0 21,14", "0,14 21,0", "0,2.5 21,2.5"}},
    {"militia", {"0,14 10.5,7 21,14"}},
    {"marines", {"0,0 21,14", "0,14 21,0", "10.5,8 10.5,13", "8,10.5 10.5,13 13,10.5"}},
    {"colonial-infantry", {"0,0 21,14", "0,14 21,0", "8,13 10.5,9.5 13,13"}},
    {"irregulars", {"3,11 7,4 10.5,11 14,4 18,11"}},
    {"raiders", {"3,11 7,4 10.5,11 14,4 18,11", "0,14 21,0"}},
    {"cavalry", {"0,14 21,0"}},
    // Troops with their general: his stars have the upper part for themselves.
    {"led-infantry", {"0,6 21,6", "0,6 21,14", "0,14 21,6"}, 0, 3},
    {"led-cavalry", {"0,6 21,6", "0,14 21,6"}, 0, 3},
    {"heavy-cavalry", {"0,14 21,0", "0,2.5 21,2.5"}},
    {"vehicles", {"0,14 21,0", "5,4 16,4 18,7 16,10 5,10 3,7 5,4"}},
    {"artillery", {}, 3},
    {"heavy-artillery", {"0,11.5 21,11.5"}, 3},
    {"coastal-artillery", {"0,11.5 3,9.5 6,11.5 9,9.5 12,11.5 15,9.5 18,11.5 21,9.5"}, 2.6},
    {"armoured-train", {"2,10 19,10", "5,10 5,6 16,6 16,10", "16,6 19,4"}},
    {"staff", {"0,4 21,4"}},
    {"division-staff", {"0,4 21,4", "10.5,4 10.5,14"}},
    {"supply", {"0,10.5 21,10.5"}},
    {"engineers", {"5,11 5,4 16,4 16,11", "10.5,4 10.5,8"}},
    {"naval-engineers", {"10.5,2 10.5,11", "7.5,4.5 13.5,4.5", "5.5,8 8,11 13,11 15.5,8"}},
    {"medical", {"10.5,0 10.5,14", "0,7 21,7"}},
    {"service", {"4,4 17,4", "4,7 17,7", "4,10 11,10"}},
    {"explorers", {"5,11 10.5,3 16,11 5,11"}},
    {"light-ship", {"3,7 18,7 15,11 6,11 3,7", "10,7 10,3"}},
    {"heavy-ship", {"3,7 18,7 15,11 6,11 3,7", "7.5,7 7.5,3", "13,7 13,3"}},
    {"raider-ship", {"3,7 18,7 15,11 6,11 3,7", "10,7 10,2 15,5 10,5"}},
    {"transport-ship", {"3,7 18,7 15,11 6,11 3,7", "7,7 7,4 14,4 14,7"}},
    {"coastal-ship", {"3,9 18,9 16,11.5 5,11.5 3,9", "8,9 8,6 15,4"}},
    {"submarine", {"2,8 6,5.5 15,5.5 19,8 15,10.5 6,10.5 2,8", "10,5.5 10,2.5 12,2.5"}},
    {"air-scout", {"4,4 17,10 17,4 4,10 4,4"}},
    {"air-fighter", {"4,4 17,10 17,4 4,10 4,4", "10.5,1 10.5,3.5"}},
    {"air-bomber", {"4,4 17,10 17,4 4,10 4,4", "3,12 18,12"}},
    {"air-transport", {"4,3 17,9 17,3 4,9 4,3", "7,12 14,12"}},
    {"airfield", {"4,4 17,10 17,4 4,10 4,4", "2,12 19,12", "5,12 5,10"}},
    {"goods", {"6,4 15,4 15,11 6,11 6,4", "6,7.5 15,7.5", "10.5,4 10.5,7.5"}},
    {"leader", {}},
    {"naval-leader", {"0,11.5 21,11.5"}},
    {"none", {}},
};

/// symbol NAME [stars=0] [bar=0] [clear]: the staff map's sign of an arm; clear: without its white ground
void PaintSymbol(TPen& pen, const TArea& area, TWords& words) {
    const std::string name = words.Next("the arm");
    const auto symbol =
        std::find_if(std::begin(Symbols), std::end(Symbols), [&](const TSymbol& s) { return s.Name == name; });
    if (symbol == std::end(Symbols)) throw std::invalid_argument("no arm is called \"" + name + "\"");
    const double scale = std::min((area.Width - 1) / 21, (area.Height - 1) / 14);
    const auto stay = pen.At(area.Middle().X - 10.5 * scale, area.Middle().Y - 7 * scale, scale);
    pen.Rectangle(0, 0, 21, 14);
    if (!words.Has("clear")) pen.FillAndKeep(Ivory);
    for (const std::string_view line : symbol->Lines) pen.Poly(line);
    pen.Stroke(Ink, 1.1 / std::max(1., scale * .8));
    // Better troops of the same arm have a bar or two on the left.
    for (int k = 0, count = static_cast<int>(words.Number("bar", 0)); k < count; ++k)
        pen.Rectangle(1.5 + k * 2.6, 3, 1.4, 8);
    pen.Fill(Ink);
    if (symbol->Dot > 0) {
        pen.Oval(10.5, 7 - (symbol->Lines.empty() ? 0 : 1.5), symbol->Dot);
        pen.Fill(Ink);
    }
    const int stars = static_cast<int>(words.Number("stars", 0));
    const double size = std::min(stars > 2 ? 5.6 : 6.6, symbol->StarLine * 2 - 1);
    for (int k = 0; k < stars; ++k)
        DrawIcon(pen, "star", 10.5 + (k - (stars - 1) / 2.) * 6, symbol->StarLine, size, Ink);
}

/// bar PERCENT COLOUR: a standing bar without a ground
void PaintBar(TPen& pen, const TArea& area, TWords& words) {
    const double height = std::round(area.Height * words.NextNumber("the percentage") / 100.);
    pen.Rectangle(area.X, area.Foot() - height, area.Width, height);
    pen.Fill(words.NextColour());
}

/// trench LEVEL: earthworks along the area's foot, higher with each level
void PaintTrench(TPen& pen, const TArea& area, TWords& words) {
    const int level = words.NextNumber("the level");
    const double foot = area.Foot() - .5, rise = area.Height * (.45 + .14 * level);
    TPoints line{{area.X, foot}};
    const double step = area.Width / 8;
    for (int k = 0; k < 8; ++k) {
        const double x = area.X + k * step;
        line.insert(line.end(), {{x + step * .12, foot - rise},
                                 {x + step * .62, foot - rise},
                                 {x + step * .74, foot - rise * .55},
                                 {x + step, foot - rise * .55}});
    }
    line.push_back({area.Right(), foot});
    pen.Poly(line, Close::Yes);
    pen.FillAndKeep(Ramp({0, foot - rise}, {0, foot}, {{0, Rgb(0xC9AE7C)}, {1, Rgb(0x7A5F3C)}}));
    pen.Stroke(Ink, 1);
    for (int k = 1; k < level; ++k) {
        const double y = foot - rise * .5 * k / level;
        pen.Poly({{area.X + 2, y}, {area.Right() - 2, y}});
    }
    pen.Stroke(Ink, .8, .6);
}

/// size-marks SIZE: what stands above a staff sign: strokes for 1 to 3, from a company to a regiment, then crosses,
/// from a brigade to the whole army at 8 and 9
void PaintSizeMarks(TPen& pen, const TArea& area, TWords& words) {
    const int size = words.NextNumber("the size");
    constexpr int largestWithStrokes = 3, mostCrosses = 5;
    const bool hasStrokes = size <= largestWithStrokes;
    const int count = hasStrokes ? std::max(size, 1) : std::min(size - largestWithStrokes, mostCrosses);
    const double reach = area.Height * .34;
    for (int k = 0; k < count; ++k) {
        const double x = area.Middle().X + (k - (count - 1) / 2.) * reach * 2.2, y = area.Middle().Y;
        if (hasStrokes) {
            pen.Poly({{x, y - reach}, {x, y + reach}});
        } else {
            pen.Poly({{x - reach, y - reach}, {x + reach, y + reach}});
            pen.Poly({{x - reach, y + reach}, {x + reach, y - reach}});
        }
    }
    pen.Stroke(Ivory, 1.6);
}

/// size-back SIZE: white ground for a staff sign, to be coloured by the game, with the strokes of its size above
void PaintSizeBack(TPen& pen, const TArea& area, TWords& words) {
    pen.Rectangle(area.X, area.Y + 5, area.Width, area.Height - 5);
    pen.Fill(Ramp({0, area.Y}, {0, area.Foot()}, {{0, White}, {1, Rgb(0xB0B0B0)}}));
    PaintSizeMarks(pen, {area.X, area.Y - 1, area.Width, 7}, words);
}

/// pips COUNT COLOUR [of=5]: strength in five blocks
void PaintPips(TPen& pen, const TArea& area, TWords& words) {
    const int count = words.NextNumber("how many");
    const TColour colour = words.NextColour();
    const int all = static_cast<int>(words.Number("of", 5));
    const double step = area.Width / all;
    for (int k = 0; k < all; ++k) {
        const TArea block{area.X + k * step + .5, area.Y + .5, step - 2, area.Height - 1};
        pen.Box(block.X, block.Y, block.Width, block.Height, 1.5);
        pen.FillAndKeep(k < count ? Ramp({0, block.Y}, {0, block.Foot()},
                                         {{0, Mix(colour, White, .3)}, {1, Mix(colour, Night, .2)}})
                                  : TPaint(Night),
                        k < count ? 1 : .6);
        pen.Stroke(Ink, 1, .9);
    }
}

/// cohesion NOW MOST, in fifths: what is left, and what there could be
void PaintCohesion(TPen& pen, const TArea& area, TWords& words) {
    const double now = words.NextNumber("what is left") / 5., most = words.NextNumber("the most") / 5.;
    DrawGauge(pen, area, most, Mix(Cool, Night, .65));
    pen.Rectangle(area.X + 1, area.Y + 1, std::round((area.Width - 2) * now), area.Height - 2);
    pen.Fill(Ramp({0, area.Y}, {0, area.Foot()}, {{0, Mix(Cool, White, .25)}, {1, Mix(Cool, Night, .2)}}));
}

/// chevrons COUNT COLOUR [tab], from below; a tab keeps them apart from the figures on which they lie
void PaintChevrons(TPen& pen, const TArea& area, TWords& words) {
    constexpr int most = 10, rims = 4;
    const int count = words.NextNumber("how many");
    const double step = (area.Height - rims) / most;
    const TColour colour = words.NextColour();
    if (words.Has("tab")) {
        const double height = count * step + rims;
        pen.Box(area.X + .5, area.Foot() - height + .5, area.Width - 1, height - 1, 2);
        pen.FillAndKeep(Night);
        pen.Stroke(Bronze, 1);
    }
    for (int k = 0; k < count; ++k) {
        const double y = area.Foot() - 3.5 - k * step;
        pen.Poly({{area.X + 3, y}, {area.Middle().X, y - 3.5}, {area.Right() - 3, y}});
    }
    pen.Stroke(colour, 1.8);
}

/// plate-back: dark below, and above it white to be coloured by the game
void PaintPlateBack(TPen& pen, const TArea& area, TWords&) {
    const double foot = area.Y + area.Height * .77;
    pen.Rectangle(area.X, area.Y, area.Width, area.Height);
    pen.Fill(Night);
    pen.Rectangle(area.X + 2, area.Y + 2, area.Width - 4, foot - area.Y - 2);
    pen.Fill(Ramp({0, area.Y}, {0, foot}, {{0, Rgb(0xC0C0C0)}, {.3, White}, {1, Rgb(0xE8E8E8)}}));
    pen.Rectangle(area.X + .5, area.Y + .5, area.Width - 1, area.Height - 1);
    pen.Stroke(Rgb(0xC8C0B0), 1);
}

/// card-back: a dark card with room for a figure and a name
void PaintCardBack(TPen& pen, const TArea& area, TWords&) {
    pen.Box(area.X + 1, area.Y + 1, area.Width - 2, area.Height - 2, 4);
    pen.FillAndKeep(Ramp({0, area.Y}, {0, area.Foot()}, {{0, Steel}, {1, Night}}));
    pen.Stroke(Bronze, 1.4);
}

/// disc-tinted: a white badge, to be coloured by the game
void PaintTintedDisc(TPen& pen, const TArea& area, TWords&) {
    const TPoint middle = area.Middle();
    const double radius = std::min(area.Width, area.Height) / 2 - 1;
    pen.Oval(middle.X, middle.Y, radius);
    pen.FillAndKeep(RoundRamp({middle.X - radius * .3, middle.Y - radius * .4}, 0, middle, radius,
                              {{0, White}, {.6, Rgb(0xD8D8D8)}, {1, Rgb(0x9A9A9A)}}));
    pen.Stroke(Rgb(0x303030), 1);
}

/// pie SIGN SIGN SIGN SIGN: four stocks in the quarters of a disc
void PaintPie(TPen& pen, const TArea& area, TWords& words) {
    const TPoint middle = area.Middle();
    const double radius = std::min(area.Width, area.Height) / 2 - 1;
    pen.Oval(middle.X, middle.Y, radius);
    pen.FillAndKeep(Slate);
    pen.Stroke(Brass, 1.5);
    pen.Poly({{middle.X - radius, middle.Y}, {middle.X + radius, middle.Y}});
    pen.Poly({{middle.X, middle.Y - radius}, {middle.X, middle.Y + radius}});
    pen.Stroke(Bronze, 1);
    for (const TPoint corner : {TPoint{-1, -1}, {1, -1}, {-1, 1}, {1, 1}})
        DrawIcon(pen, words.Next("a sign"), middle.X + corner.X * radius * .4, middle.Y + corner.Y * radius * .4,
                 radius * .42, Gilt);
}

/// band SIGN: a ribbon that the game colours
void PaintBand(TPen& pen, const TArea& area, TWords& words) {
    const std::string sign = words.Next("the sign");
    pen.Poly({{area.X + 4, area.Y + .5},
              {area.Right() - 4, area.Y + .5},
              {area.Right() - .5, area.Middle().Y},
              {area.Right() - 4, area.Foot() - .5},
              {area.X + 4, area.Foot() - .5},
              {area.X + .5, area.Middle().Y}},
             Close::Yes);
    pen.FillAndKeep(Ramp({0, area.Y}, {0, area.Foot()}, {{0, White}, {1, Rgb(0xB0B0B0)}}));
    pen.Stroke(Rgb(0x404040), 1);
    DrawIcon(pen, sign, area.Middle().X, area.Middle().Y, area.Height * .82, Rgb(0x202020));
}

/// balance PERCENT, or lead=POINTS: two sides' strength on one scale; more is to the left side's favour
void PaintBalance(TPen& pen, const TArea& area, TWords& words) {
    const auto lead = words.Value("lead");
    const double share = (lead ? 50 + Numbers(*lead).at(0) / 2 : words.NextNumber("the percentage")) / 100.;
    const double y = area.Middle().Y, left = area.X + 8, width = area.Width - 16, split = left + width * share;
    pen.Box(area.X + 1.5, y - 9.5, area.Width - 3, 19, 5);
    pen.FillAndKeep(Night);
    pen.Stroke(BrassPaint(y - 10, 20), 2);
    const auto half = [&](double from, double to, const TColour& colour) {
        pen.Rectangle(from, y - 5, to - from, 10);
        pen.Fill(Ramp({0, y - 5}, {0, y + 5}, {{0, Mix(colour, White, .25)}, {1, Mix(colour, Night, .25)}}));
    };
    half(left, split, Good);
    half(split, left + width, Bad);
    pen.Poly({{split, y + 6}, {split - 6, y + 16}, {split + 6, y + 16}}, Close::Yes);
    pen.FillAndKeep(Gilt);
    pen.Stroke(Night, 1);
    pen.Rectangle(split - .5, y - 12, 1, 18);
    pen.Fill(Gilt);
}

constexpr TPainter Table[] = {
    {"size-back", PaintSizeBack}, {"card-back", PaintCardBack},   {"pie", PaintPie},
    {"card", PaintCard},          {"tinted", PaintTinted},        {"counter-figure", PaintCounterFigure},
    {"scene", PaintScene},        {"symbol", PaintSymbol},        {"bar", PaintBar},
    {"trench", PaintTrench},      {"size-marks", PaintSizeMarks}, {"pips", PaintPips},
    {"band", PaintBand},          {"balance", PaintBalance},      {"cohesion", PaintCohesion},
    {"chevrons", PaintChevrons},  {"plate-back", PaintPlateBack}, {"disc-tinted", PaintTintedDisc},
};

} // namespace

std::span<const TPainter> ForcePainters() {
    return Table;
}

} // namespace paint
