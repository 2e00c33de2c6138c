// Works, farms, mines and the other structures: small sights in the manner of the towns.
#include "makegame/pictures/kit/Sites.h"

#include "makegame/pictures/kit/Figures.h"
#include "makegame/pictures/kit/Towns.h"

#include <cmath>
#include <stdexcept>

namespace paint {

namespace {

constexpr TColour Red = Rgb(0xB4573C), Brick = Rgb(0xA24A36), SlateRoof = Rgb(0x66727A), Copper = Rgb(0x5E8C7C),
                  Thatch = Rgb(0xB08F52), Timber = Rgb(0x8A7450), Water = Rgb(0x9CBBB8), Grass = Rgb(0x9DA86C),
                  Corn = Rgb(0xD2B25E), Earth = Rgb(0xA98F63);

void Outlined(TPen& pen, const TColour& colour, double width = .8) {
    pen.FillAndKeep(colour);
    pen.Stroke(Ink, width);
}

void Ground(TPen& pen, const TColour& colour, double radius = 44) {
    pen.Oval(0, 4, radius, radius * .36);
    pen.Fill(RoundRamp({0, 4}, radius * .2, {0, 4}, radius, {{0, colour, .75}, {.7, colour, .5}, {1, colour, 0}}));
}

/// A patch of land in rows, seen from above the ground.
void Patch(TPen& pen, double x, double y, double w, double h, const TColour& colour) {
    const double lean = h * .7;
    pen.Poly({{x, y}, {x + w, y}, {x + w + lean, y - h}, {x + lean, y - h}}, Close::Yes);
    Outlined(pen, colour, .7);
    for (double u = 3; u < w; u += 3.4) pen.Poly({{x + u, y - .6}, {x + u + lean, y - h + .6}});
    pen.Stroke(Sepia, .6, .55);
}

void Bush(TPen& pen, double x, double y, double size, const TColour& green = Rgb(0x7A8F5E)) {
    pen.Oval(x, y - size * .7, size, size * .85);
    pen.FillAndKeep(Ramp({x - size, y - size * 1.6}, {x + size, y},
                         {{0, Mix(green, Rgb(0xF4F0B8), .35)}, {1, Mix(green, Ink, .45)}}));
    pen.Stroke(Ink, .7);
}

void Tree(TPen& pen, double x, double y, double size = 6) {
    pen.Poly({{x, y}, {x, y - size}});
    pen.Stroke(Ink, 1.3);
    Bush(pen, x, y - size * .7, size);
}

void Fir(TPen& pen, double x, double y, double size = 1) {
    const auto stay = pen.At(x, y, size);
    pen.Poly("0,0 0,-4");
    pen.Stroke(Ink, 1.4);
    pen.Poly("0,-18 2.6,-12 1.5,-12 4.2,-7 2.6,-7 5.4,-2.5 -5.4,-2.5 -2.6,-7 -4.2,-7 -1.5,-12 -2.6,-12", Close::Yes);
    Outlined(pen, Rgb(0x5E7B58));
}

void Palm(TPen& pen, double x, double y) {
    pen.Poly({{x, y}, {x + 1.5, y - 15}});
    pen.Stroke(Ink, 1.3);
    for (const double turn : {-3.2, -2.6, -1.9, -1.2, -.55, .05}) {
        TPoints leaf;
        for (const double t : {0., 3., 6., 9.})
            leaf.push_back({x + 1.5 + std::cos(turn) * t, y - 15 + std::sin(turn) * t + t * t * .05});
        pen.Taper(leaf, 2.8, .4, Rgb(0x3F5E38));
    }
}

void Chimney(TPen& pen, double x, double y, double height, bool smokes = true) {
    pen.Taper({{x, y}, {x, y - height}}, 5, 3.4, Ink);
    pen.Taper({{x, y}, {x, y - height + 1}}, 3.4, 1.9, Brick);
    if (smokes) Smoke(pen, x, y - height - 3, .5);
}

void Crates(TPen& pen, double x, double y, int count) {
    for (int k = 0; k < count; ++k) {
        const double u = x + k % 3 * 8 + (k / 3) * 4, v = y - k / 3 * 6.;
        pen.Rectangle(u, v - 6, 7, 6);
        Outlined(pen, Rgb(0xC2A070));
        pen.Poly({{u, v - 6}, {u + 7, v}});
        pen.Stroke(Ink, .5, .7);
    }
}

void Flagpole(TPen& pen, double x, double y, double height) {
    pen.Poly({{x, y}, {x, y - height}});
    pen.Stroke(Ink, 1.2);
    pen.Poly({{x, y - height}, {x + 12, y - height + 3}, {x, y - height + 7}}, Close::Yes);
    Outlined(pen, Rgb(0x8E1F24));
}

void WaterEdge(TPen& pen, double y) {
    pen.Oval(0, y + 10, 46, 11);
    pen.Fill(Water, .9);
    for (int k = 0; k < 5; ++k) {
        const double u = -34 + k * 15, v = y + 6 + k % 3 * 5;
        pen.Taper({{u, v}, {u + 4, v + 1.4}, {u + 9, v}}, 1.1, .3, SeaInk, .7);
    }
}

void Boat(TPen& pen, double x, double y, double scale = .3, std::string_view figure = "privateer") {
    DrawFigure(pen, figure, x, y, 160 * scale, 120 * scale, Ink);
}

void Columns(TPen& pen, double x, double y, double w, double h) {
    pen.Rectangle(x, y - h, w, h);
    Outlined(pen, Rgb(0xF6ECD2));
    for (double u = x + 3; u < x + w - 1; u += 5.2) pen.Poly({{u, y - 1}, {u, y - h + 1}});
    pen.Stroke(Rgb(0x8F8163), 1.8);
    pen.Poly({{x - 3, y - h}, {x + w + 3, y - h}, {x + w / 2, y - h - 9}}, Close::Yes);
    Outlined(pen, SlateRoof);
    pen.Rectangle(x - 3, y, w + 6, 2.4);
    Outlined(pen, Rgb(0xD9CBA6), .7);
}

// --- The sites

void GrainFarm(TPen& pen) {
    Ground(pen, Grass);
    Patch(pen, -46, 12, 30, 14, Corn);
    Patch(pen, 2, 14, 32, 12, Corn);
    DrawHouse(pen, -12, -2, 20, 9, {Red, 8, 8});
    DrawHouse(pen, 14, -5, 11, 7);
    Tree(pen, 32, -4);
}

void Ranch(TPen& pen) {
    Ground(pen, Grass);
    DrawHouse(pen, -20, -4, 20, 9, {Timber, 8, 8});
    Tree(pen, 30, -6);
    for (const TPoint cow : {TPoint{-16, 12}, {6, 8}, {26, 13}}) {
        const auto stay = pen.At(cow.X, cow.Y, .19);
        pen.Curve("-30,-34! 20,-38 34,-48! 46,-40 40,-28! 30,-24 28,0! 20,0! 18,-16! -18,-16! -20,0! -28,0! -32,-20");
        pen.Fill(Ink);
    }
    pen.Poly("-40,2 -40,-6 -40,-3 -30,-2");
    for (double u = -44; u <= 40; u += 10) pen.Poly({{u, 18}, {u, 12}});
    pen.Poly({{-44, 14}, {44, 14}});
    pen.Stroke(Timber, 1.2);
}

void SheepFarm(TPen& pen) {
    Ground(pen, Grass);
    DrawHouse(pen, -20, -4, 16, 8, {Thatch, 8, 7});
    Tree(pen, 34, -6);
    for (const TPoint sheep : {TPoint{-22, 12}, {-6, 7}, {8, 13}, {22, 7}, {32, 14}}) {
        pen.Poly({{sheep.X - 2.5, sheep.Y}, {sheep.X - 2.5, sheep.Y + 2.6}});
        pen.Poly({{sheep.X + 2.5, sheep.Y}, {sheep.X + 2.5, sheep.Y + 2.6}});
        pen.Stroke(Ink, 1);
        pen.Oval(sheep.X, sheep.Y - 1.5, 5, 3.4);
        Outlined(pen, Ivory, .8);
        pen.Oval(sheep.X + 5, sheep.Y - 2.4, 1.9, 1.5);
        pen.Fill(Ink);
    }
}

void Fishery(TPen& pen) {
    WaterEdge(pen, 0);
    DrawHouse(pen, -24, -2, 16, 8, {Timber, 6, 7});
    Boat(pen, 16, 12, .26);
    pen.Poly("-8,-2 -8,-14 8,-14 8,-2");
    pen.Stroke(Ink, 1.2);
    for (double u = -6; u < 8; u += 3.5) pen.Poly({{u, -13}, {u, -5}});
    pen.Stroke(SeaInk, .8);
}

void LoggingCamp(TPen& pen) {
    Ground(pen, Grass);
    for (const TPoint tree : {TPoint{-38, 0}, {-28, -7}, {28, -8}, {38, -1}, {18, -11}}) Fir(pen, tree.X, tree.Y, 1.3);
    DrawHouse(pen, -12, -3, 17, 8, {Timber, 7, 7});
    for (int k = 0; k < 6; ++k) {
        const double x = 8 + (k < 3   ? k * 7.
                              : k < 5 ? 3.5 + (k - 3) * 7.
                                      : 7),
                     y = 12 - (k < 3   ? 0
                               : k < 5 ? 5.6
                                       : 11.2);
        pen.Oval(x, y, 3.3);
        Outlined(pen, Rgb(0xD2AC74));
        pen.Oval(x, y, 1.4);
        pen.Stroke(Sepia, .6);
    }
}

void Vineyard(TPen& pen) {
    Ground(pen, Grass);
    DrawHouse(pen, 18, -6, 18, 10, {Red, 7, 8});
    for (int row = 0; row < 4; ++row)
        for (int k = 0; k < 9; ++k)
            Bush(pen, -40 + k * 8.5 + row * 3, 2 + row * 5, 2.7, k % 2 ? Rgb(0x6E8A50) : Rgb(0x84704E));
}

void Plantation(TPen& pen) {
    Ground(pen, Grass);
    Palm(pen, -34, 0);
    Palm(pen, 36, -3);
    DrawHouse(pen, -12, -5, 24, 8, {Thatch, 9, 7});
    for (int row = 0; row < 3; ++row)
        for (int k = 0; k < 8; ++k) Bush(pen, -32 + k * 9 + row * 3, 5 + row * 5, 2.8);
}

void Mine(TPen& pen) {
    Ground(pen, Earth);
    pen.Curve("-44,8! -34,-14 -18,-30 -4,-24 10,-34 26,-18 42,8!");
    Outlined(pen, Rgb(0xC0AC86), 1);
    pen.Poly("-4,-24 2,-10 -4,2");
    pen.Poly("10,-34 16,-14 12,-4");
    pen.Stroke(Sepia, .8, .7);
    pen.Curve("-26,8! -26,-6 -18,-12 -10,-6 -10,8!");
    pen.FillAndKeep(Night);
    pen.Stroke(Timber, 2.4);
    pen.Poly("-18,8 -6,16 24,16");
    pen.Stroke(Ink, 1.2);
    pen.Poly("10,6 26,6 23,14 13,14", Close::Yes);
    Outlined(pen, Rgb(0x5A4A3A));
    pen.Oval(14, 15.5, 1.8);
    pen.Oval(22, 15.5, 1.8);
    pen.Fill(Ink);
}

void OilWell(TPen& pen) {
    Ground(pen, Earth);
    for (const auto& [x, y, size] : {std::tuple{-20., 6., 1.}, {14., 9., 1.2}}) {
        const auto stay = pen.At(x, y, size);
        pen.Poly("-9,0 -2.4,-38 2.4,-38 9,0");
        pen.Stroke(Ink, 1.6);
        pen.Poly("-7.4,-9 7.4,-9");
        pen.Poly("-5.6,-19 5.6,-19");
        pen.Poly("-4,-28 4,-28");
        pen.Poly("-9,0 7.4,-9 -5.6,-19 4,-28");
        pen.Poly("9,0 -7.4,-9 5.6,-19 -4,-28");
        pen.Stroke(Ink, .8);
    }
    DrawHouse(pen, 36, 4, 11, 7, {Timber, 5, 5});
    pen.Oval(-2, 14, 10, 3);
    pen.Fill(Ink, .8);
}

void Works(TPen& pen) {
    Ground(pen, Earth);
    Chimney(pen, -32, 0, 38, false);
    Chimney(pen, -22, 0, 42); // its smoke drifts to the left edge
    for (int k = 0; k < 3; ++k) {
        const double x = -16 + k * 16;
        pen.Poly({{x, -2}, {x, -20}, {x + 16, -12}, {x + 16, -2}}, Close::Yes);
        Outlined(pen, SlateRoof);
    }
    pen.Rectangle(-16, -6, 48, 14);
    Outlined(pen, Rgb(0xD8A88A));
    for (double u = -12; u < 28; u += 7) pen.Rectangle(u, -2, 3.6, 5);
    pen.Fill(Ink, .8);
    DrawHouse(pen, -26, 9, 14, 8, {Red, 6, 5});
}

void Airfield(TPen& pen) {
    Ground(pen, Grass);
    DrawFigure(pen, "airfield", -6, 6, 74, 40, Ink);
    DrawFigure(pen, "aircraft", 24, 18, 34, 20, Ink);
}

void Academy(TPen& pen) {
    Ground(pen, Grass);
    DrawHouse(pen, -26, 0, 22, 14, {SlateRoof, 6, 5});
    DrawHouse(pen, 26, 0, 22, 14, {SlateRoof, 6, 5});
    Columns(pen, -13, 3, 26, 19);
    Flagpole(pen, 0, -25, 16);
}

void Canal(TPen& pen) {
    Ground(pen, Grass);
    pen.Poly("-46,16 -8,-14 8,-14 12,-6 -24,22", Close::Yes);
    pen.Poly("-8,-14 20,-30 28,-30 8,-14", Close::Yes);
    Outlined(pen, Water, 1.1);
    for (const auto& [x, y] : {TPoint{-26, 4}, {-2, -14}}) {
        pen.Poly({{x, y}, {x + 9, y + 4}, {x + 20, y}});
        pen.Stroke(Timber, 3.2);
        pen.Poly({{x, y}, {x + 9, y + 4}, {x + 20, y}});
        pen.Stroke(Ink, .8);
    }
    DrawHouse(pen, 24, 0, 12, 8, {Red, 6, 5});
    Boat(pen, -14, 18, .17, "barge");
}

void Shipyard(TPen& pen) {
    WaterEdge(pen, 2);
    DrawFigure(pen, "shipwrights", -6, 8, 66, 40, Ink);
    DrawHouse(pen, 34, -2, 15, 12, {SlateRoof, 6, 6});
}

void HarbourWorks(TPen& pen) {
    WaterEdge(pen, 2);
    pen.Rectangle(-44, 0, 60, 5);
    Outlined(pen, Rgb(0xBFB48A));
    pen.Poly("-24,0 -24,-26 6,-36");
    pen.Stroke(Ink, 2.2);
    pen.Poly("-24,-14 -10,-30 6,-36 6,-16");
    pen.Stroke(Ink, .9);
    Crates(pen, 1, -10, 1);
    Crates(pen, -44, 0, 4);
    Boat(pen, 28, 14, .26, "transport-ship");
}

void Market(TPen& pen) {
    Ground(pen, Earth);
    DrawHouse(pen, -28, -6, 14, 12);
    DrawHouse(pen, 30, -6, 14, 11, {SlateRoof, 6, 5});
    DrawHouse(pen, 0, -8, 12, 18, {SlateRoof, 14, 4});
    constexpr TColour cloths[] = {Rgb(0xA8353A), Rgb(0x2F5866), Rgb(0xC8A04C)};
    for (int k = 0; k < 3; ++k) {
        const double x = -32 + k * 23;
        pen.Poly({{x, 14}, {x, 5}});
        pen.Poly({{x + 16, 14}, {x + 16, 5}});
        pen.Stroke(Ink, 1.1);
        pen.Poly({{x - 2, 6}, {x + 2, 0}, {x + 14, 0}, {x + 18, 6}}, Close::Yes);
        Outlined(pen, cloths[k]);
        pen.Rectangle(x + 1, 9, 14, 4);
        Outlined(pen, Timber, .6);
    }
}

void TradingPost(TPen& pen) {
    Ground(pen, Earth);
    DrawHouse(pen, -10, -1, 28, 10, {Timber, 8, 8});
    Flagpole(pen, 24, 2, 32);
    Crates(pen, -36, 13, 3);
    Crates(pen, 8, 13, 4);
}

void Mission(TPen& pen) {
    Ground(pen, Grass);
    DrawHouse(pen, 6, 3, 26, 13, {Thatch, 8, 7});
    DrawHouse(pen, -16, 4, 10, 24, {SlateRoof, 13, 4});
    pen.Poly("-13,-33 -13,-44");
    pen.Poly("-17,-40 -9,-40");
    pen.Stroke(Ink, 1.8);
    Palm(pen, 36, 2);
}

void Stockade(TPen& pen) {
    Ground(pen, Earth);
    DrawHouse(pen, 0, -4, 14, 15, {Timber, 6, 5});
    for (int k = 0; k < 17; ++k) {
        const double x = -34 + k * 4.2;
        pen.Poly({{x, 12}, {x, 0}, {x + 2, -3}, {x + 4, 0}, {x + 4, 12}}, Close::Yes);
        Outlined(pen, Rgb(0xB59A68), .7);
    }
    pen.Rectangle(-5, 1, 10, 11);
    pen.Fill(Night, .85);
}

void Outpost(TPen& pen) {
    Stockade(pen);
    Flagpole(pen, 9, -16, 22);
}

void Residency(TPen& pen) {
    Ground(pen, Grass);
    DrawHouse(pen, 0, -6, 44, 13, {Red, 8, 6});
    Columns(pen, -12, 4, 24, 17);
    Palm(pen, -38, 6);
    Palm(pen, 38, 6);
    Flagpole(pen, 0, -27, 14);
}

void GovernmentHouse(TPen& pen) {
    Ground(pen, Grass);
    DrawHouse(pen, -28, 0, 20, 14, {SlateRoof, 6, 5});
    DrawHouse(pen, 28, 0, 20, 14, {SlateRoof, 6, 5});
    Columns(pen, -16, 4, 32, 22);
    pen.Curve("-9,-27! -9,-36 0,-42 9,-36 9,-27!");
    Outlined(pen, Copper);
    Flagpole(pen, 0, -40, 10);
}

void Assembly(TPen& pen) {
    Ground(pen, Grass);
    Columns(pen, -34, 6, 68, 20);
    DrawHouse(pen, -2, -22, 10, 14, {Copper, 14, 4});
}

void Irrigation(TPen& pen) {
    Ground(pen, Grass);
    Patch(pen, -46, 14, 24, 12, Rgb(0xA3AC68));
    Patch(pen, -12, 14, 24, 12, Corn);
    Patch(pen, 20, 14, 18, 12, Rgb(0xA3AC68));
    pen.Poly("-46,-2 44,-2");
    pen.Poly("-16,16 -6,-2");
    pen.Poly("16,16 26,-2");
    pen.StrokeAndKeep(SeaInk, 4.4);
    pen.Stroke(Water, 2.8);
    Wheel(pen, 4, -14, 13, 8);
    DrawHouse(pen, 24, -5, 12, 8, {Thatch, 7, 5});
}

void Lighthouse(TPen& pen) {
    WaterEdge(pen, 0);
    pen.Curve("-24,8! -16,-2 0,-6 16,-2 26,8!");
    Outlined(pen, Rgb(0xB9A67E));
    pen.Poly("-7,-2 -4,-40 4,-40 7,-2", Close::Yes);
    Outlined(pen, Ivory, 1);
    pen.Poly("-6.1,-12 -5.3,-22 5.3,-22 6.1,-12", Close::Yes);
    pen.Poly("-4.6,-32 -4,-40 4,-40 4.6,-32", Close::Yes);
    Outlined(pen, Rgb(0xA8353A));
    pen.Rectangle(-4, -47, 8, 7);
    Outlined(pen, Rgb(0xF2CB5C));
    pen.Poly("-5,-47 0,-53 5,-47", Close::Yes);
    Outlined(pen, SlateRoof);
    pen.Poly("6,-44 40,-54 40,-36", Close::Yes);
    pen.Fill(Ramp({6, 0}, {40, 0}, {{0, Rgb(0xFFE9A0), .7}, {1, Rgb(0xFFE9A0), 0}}));
    DrawHouse(pen, 16, 4, 9, 6);
}

void Tracks(TPen& pen, double y) {
    for (double u = -46; u < 46; u += 7) pen.Poly({{u, y - 3}, {u + 3, y + 4}});
    pen.Stroke(Timber, 2);
    pen.Poly({{-46, y - 2}, {46, y - 2}});
    pen.Poly({{-44, y + 3}, {48, y + 3}});
    pen.Stroke(Ink, 1.2);
}

void Railway(TPen& pen) {
    Ground(pen, Earth);
    Tracks(pen, 10);
    DrawFigure(pen, "train", 4, 11, 70, 44, Ink);
}

void DoubleRailway(TPen& pen) {
    Ground(pen, Earth);
    Tracks(pen, -2);
    DrawFigure(pen, "train", 14, -1, 46, 30, Rgb(0x4A4038));
    Tracks(pen, 14);
    DrawFigure(pen, "train", -10, 15, 56, 36, Ink);
}

void Depot(TPen& pen) {
    Ground(pen, Earth);
    DrawHouse(pen, -18, -2, 24, 10, {Timber, 7, 8});
    DrawHouse(pen, 18, -5, 20, 9, {Timber, 7, 8});
    Crates(pen, -34, 14, 5);
    DrawFigure(pen, "wagons", 20, 15, 36, 24, Ink);
}

void Harbour(TPen& pen) {
    WaterEdge(pen, 2);
    DrawHouse(pen, -32, -2, 14, 10);
    DrawHouse(pen, -14, -4, 13, 12, {SlateRoof, 6, 5});
    pen.Rectangle(-40, 0, 44, 4);
    Outlined(pen, Rgb(0xBFB48A));
    Boat(pen, 20, 12, .3, "frigate");
}

void Teepees(TPen& pen) {
    Ground(pen, Earth);
    for (const auto& [x, y, size] : {std::tuple{-20., 2., 1.}, {16., 0., 1.1}, {-2., 14., 1.25}}) {
        const auto stay = pen.At(x, y, size);
        pen.Poly("-11,0 -1.5,-20 -4,-25 0,-21 4,-25 1.5,-20 11,0", Close::Yes);
        Outlined(pen, Rgb(0xE4D2A4));
        pen.Poly("-3,0 0,-9 3,0", Close::Yes);
        pen.Fill(Night, .85);
        pen.Poly("-7.5,-7 -4,-5 0,-10 4,-5 7.5,-7");
        pen.Stroke(Red, 1.2);
    }
    Smoke(pen, 30, 4, .5);
}

void BareGround(TPen& pen) {
    Ground(pen, Earth);
    pen.Poly("-16,4 -16,-10");
    pen.Poly("16,4 16,-10");
    pen.Poly("-16,-7 16,-7");
    pen.Stroke(Timber, 2);
}

struct TSite {
    std::string_view Name;
    void (*Draw)(TPen& pen);
};

constexpr TSite Sites[] = {
    {"grain-farm", GrainFarm},
    {"ranch", Ranch},
    {"sheep-farm", SheepFarm},
    {"fishery", Fishery},
    {"logging-camp", LoggingCamp},
    {"vineyard", Vineyard},
    {"plantation", Plantation},
    {"mine", Mine},
    {"oil-well", OilWell},
    {"works", Works},
    {"airfield", Airfield},
    {"academy", Academy},
    {"canal", Canal},
    {"shipyard", Shipyard},
    {"harbour-works", HarbourWorks},
    {"market", Market},
    {"trading-post", TradingPost},
    {"mission", Mission},
    {"outpost", Outpost},
    {"stockade", Stockade},
    {"residency", Residency},
    {"government-house", GovernmentHouse},
    {"assembly", Assembly},
    {"irrigation", Irrigation},
    {"lighthouse", Lighthouse},
    {"railway", Railway},
    {"double-railway", DoubleRailway},
    {"depot", Depot},
    {"harbour", Harbour},
    {"teepees", Teepees},
    {"bare-ground", BareGround},
};

} // namespace

void DrawSite(TPen& pen, std::string_view name, double x, double y, double scale) {
    for (const TSite& site : Sites)
        if (site.Name == name) {
            const auto stay = pen.At(x, y, scale);
            // Wheels and highlights are rubbed out of what they lie on, but not out of the picture's ground.
            pen.BeginGroup();
            site.Draw(pen);
            return pen.Cover(pen.EndGroup());
        }
    throw std::invalid_argument("no site is called \"" + std::string(name) + "\"");
}

} // namespace paint
