// Towns, forts and harbours, as they stand on the map.
#include "makegame/pictures/kit/Towns.h"

#include "makegame/pictures/kit/Figures.h"
#include "makegame/pictures/kit/Random.h"
#include "makegame/pictures/kit/Signs.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <tuple>

namespace paint {

namespace {

constexpr double Pi = std::numbers::pi;
constexpr TColour SlateRoof = Rgb(0x66727A), SpireRoof = Rgb(0x4F6570), CopperRoof = Rgb(0x5E8C7C),
                  Brick = Rgb(0xA24A36);

/// The four roofs of each style of town.
constexpr TColour Roofs[][4] = {
    {Rgb(0xB4573C), Brick, Rgb(0xC26E48), SlateRoof},             // tiles
    {Rgb(0xC98A4E), Rgb(0xB87040), Rgb(0xD6A262), Rgb(0xC26E48)}, // southern tiles
    {Rgb(0xE9DDBE), Rgb(0xD8C79C), Rgb(0xCDB98A), CopperRoof},    // flat and pale
    {Rgb(0x8E3F34), Rgb(0x6E4A3A), SlateRoof, Rgb(0x7C5A48)},     // painted wood
    {Rgb(0x5E8C7C), Rgb(0x4F6570), Rgb(0x8A7450), Rgb(0xA24A36)}, // shingles and copper
    {Rgb(0xB08F52), Rgb(0x9C7C48), Rgb(0xC26E48), Rgb(0x8A7450)}, // thatch and tiles
    {Rgb(0xB08F52), Rgb(0xA07E44), Rgb(0xC2A263), Rgb(0x8A6C3C)}, // thatch
    {Rgb(0xD8C79C), Rgb(0xC98A4E), Rgb(0xE9DDBE), Rgb(0xB4573C)}, // plaster
    {Rgb(0x7C8A4E), Rgb(0xB08F52), Rgb(0x8E9A5C), Rgb(0xA24A36)}, // palm leaves
    {Rgb(0x4F6570), Rgb(0x5E6E78), Rgb(0x3F5560), Rgb(0x8E3F34)}, // glazed
    {Rgb(0xC26E48), Rgb(0xD0845A), Rgb(0xB4573C), Rgb(0xE9DDBE)}, // red and white
    {Rgb(0x66727A), Rgb(0x7C5A48), Rgb(0x8E3F34), Rgb(0x56646C)}, // slate and boards
};

/// A house and its place; the town is drawn from the back to the front.
struct TLot {
    double Y, X, Width, Height;
    THouse Look;
};

void DrawChimneys(TPen& pen, double x) {
    for (const double u : {x, x - 6}) {
        pen.Taper({{u, -2}, {u, -34}}, 4.4, 3, Ink);
        pen.Taper({{u, -2}, {u, -33}}, 2.8, 1.5, Brick);
    }
    Smoke(pen, x + 2, -37, .5);
}

} // namespace

void DrawHouse(TPen& pen, double x, double y, double w, double h, const THouse& look) {
    const auto& [roof, pitch, deep] = look;
    const auto stay = pen.At(x - w / 2, y);
    const auto wall = [&](const TPoints& points, const TColour& colour) {
        pen.Poly(points, Close::Yes);
        pen.FillAndKeep(colour);
        pen.Stroke(Ink, .8);
    };
    wall({{0, 0}, {w, 0}, {w, -h}, {0, -h}}, Rgb(0xF6ECD2));
    wall({{w, 0}, {w + deep, -2}, {w + deep, -h - 2}, {w + deep / 2, -h - pitch}, {w, -h}}, Rgb(0xA8977A));
    // A steep roof is a spire.
    wall({{-.8, -h}, {w, -h}, {w + deep / 2, -h - pitch}, {pitch < 12 ? deep / 2 : w / 2 + 1, -h - pitch}}, roof);
    for (double u = 2; u < w - 2; u += 3.6)
        for (double v = -h + 2; v < -3; v += 5) pen.Rectangle(u, v, 1.3, 2.2);
    pen.Fill(Ink, .8);
}

void DrawBastions(TPen& pen, double radius, int level) {
    constexpr std::pair<double, double> corners[] = {{-.25, .76}, {-.22, .92}, {0, 1.14}, {.22, .92}, {.25, .76}};
    TPoints star;
    for (int i = 0; i < 6; ++i)
        for (const auto& [turn, reach] : corners) {
            const double a = i * Pi / 3 + turn;
            star.push_back({std::cos(a) * radius * reach, std::sin(a) * radius * reach * .56});
        }
    {
        const auto ditch = pen.At(0, 3, radius > 52 ? 1.05 : 1.13);
        pen.Poly(star, Close::Yes);
        pen.Fill(Rgb(0x7F8F68), .55);
    }
    for (int i = 0; level > 1 && i < 6; ++i) {
        const double a = i * Pi / 3 + Pi / 6, reach = radius * 1.04;
        const TPoint tip{std::cos(a) * reach * 1.14, std::sin(a) * reach * 1.14 * .56};
        const TPoint one{std::cos(a - .2) * reach * .92, std::sin(a - .2) * reach * .92 * .56};
        const TPoint two{std::cos(a + .2) * reach * .92, std::sin(a + .2) * reach * .92 * .56};
        pen.Poly({one, tip, two}, Close::Yes);
        pen.FillAndKeep(Rgb(0xC9BB92));
        pen.Stroke(Ink, 1);
    }
    for (int drop = 6; drop >= 0; --drop) {
        const auto layer = pen.At(0, drop - 3);
        pen.Poly(star, Close::Yes);
        const TColour stone = drop ? Rgb(0x8E7F66) : Rgb(0xE6DAB8);
        if (drop == 0 || drop == 6) {
            pen.FillAndKeep(stone);
            pen.Stroke(Ink, 1.1);
        } else {
            pen.Fill(stone);
        }
    }
    const auto yard = pen.At(0, -3, .8);
    pen.Poly(star, Close::Yes);
    pen.FillAndKeep(Rgb(0xBFB48A));
    pen.Stroke(Ink, .7, .7);
}

void DrawTown(TPen& pen, double x, double y, const TTownLook& look) {
    const int size = look.Size;
    const double radius = 14 + size * 8;
    TRandom random(look.Seed);
    const auto stay = pen.At(x, y, 1.2);
    {
        const auto ground = pen.At();
        cairo_scale(pen, 1, .5);
        pen.Oval(3, 2, radius + 18);
        pen.Fill(RoundRamp({3, 2}, radius * .5, {3, 2}, radius + 18, {{0, Sepia, .5}, {1, Sepia, 0}}));
    }
    // The largest cities have outgrown their walls.
    constexpr double widestWalls = 56;
    if (look.Fort > 0) DrawBastions(pen, std::min(radius + 13 + 2 * look.Fort, widestWalls), look.Fort);

    std::vector<TLot> lots;
    for (int v = -14; v < 15; v += 7)
        for (int u = -45; u < 45; u += 14) {
            if (size == 0 || std::hypot(u + 3, v * 2.3) >= radius) continue;
            TLot lot;
            lot.Y = v + random.Between(-1, 1);
            lot.X = u + random.Between(-2, 2) + (v % 2 ? 6 : 0);
            lot.Width = random.Between(8, 12);
            lot.Height = random.Between(6, 7 + size * 1.6);
            lot.Look = {random.Pick(Roofs[look.Style % std::size(Roofs)]), 5.5, 5};
            lots.push_back(lot);
        }
    if (size > 0) {
        lots.push_back({-2.5, -2, 7, 15. + size * 5, {SpireRoof, 15, 4}});
        lots.push_back({-2.6, 9, 15, 12. + size, {SlateRoof, 7, 6}});
    } else {
        lots.push_back({0, -2, 18, 9, {SlateRoof, 5, 6}});
    }
    if (size > 2) {
        lots.push_back({-8, -22, 7, 23, {CopperRoof, 12, 4}});
        lots.push_back({-8, 22, 6, 21, {SpireRoof, 12, 4}});
    }
    if (look.Works) DrawChimneys(pen, -radius + 4);
    if (look.Depot) lots.push_back({12, radius + 2, 19, 6, {Rgb(0x8A7450), 4.5, 6}});
    std::stable_sort(lots.begin(), lots.end(),
                     [](const TLot& a, const TLot& b) { return std::tie(a.Y, a.X) < std::tie(b.Y, b.X); });
    for (const TLot& lot : lots) DrawHouse(pen, lot.X, lot.Y, lot.Width, lot.Height, lot.Look);
}

void DrawHarbour(TPen& pen, double x, double y) {
    pen.Oval(x, y, 13);
    pen.FillAndKeep(Paper);
    pen.Stroke(SeaInk, 2);
    DrawIcon(pen, "anchor", x, y, 17, SeaInk);
}

} // namespace paint
