// The table's function for small views of a terrain in each weather.
#include "makegame/pictures/kit/Painters.h"

#include "makegame/pictures/kit/Figures.h"
#include "makegame/pictures/kit/LandMarks.h"
#include "makegame/pictures/kit/Portraits.h"
#include "makegame/pictures/kit/Towns.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace paint {

namespace {

enum class Mark { Peak, SnowPeak, Hill, Broadleaf, Fir, Palm, Field, Grass, Reed, Dune };

struct TMarks {
    Mark Kind;
    int Count;
};

struct TLandscape {
    std::string_view Name;
    TColour Ground;
    std::vector<TMarks> Marks;
};

const TLandscape Lands[] = {
    {"clear", Rgb(0xEADDB2), {{Mark::Field, 5}, {Mark::Broadleaf, 3}}},
    {"canal-land", Rgb(0xE3DBB0), {{Mark::Field, 4}, {Mark::Grass, 12}}},
    {"prairie", Rgb(0xE0D8A8), {{Mark::Grass, 30}, {Mark::Broadleaf, 3}}},
    {"meadow", Rgb(0xD2D8A0), {{Mark::Grass, 24}, {Mark::Broadleaf, 2}}},
    {"bocage", Rgb(0xD6D3A2), {{Mark::Field, 6}, {Mark::Broadleaf, 14}}},
    {"moor", Rgb(0xCFC3A4), {{Mark::Hill, 2}, {Mark::Grass, 26}}},
    {"wood", Rgb(0xCBCB9A), {{Mark::Broadleaf, 16}, {Mark::Grass, 10}}},
    {"forest", Rgb(0xB2B98A), {{Mark::Fir, 14}, {Mark::Broadleaf, 22}}},
    {"wilderness", Rgb(0xA5B981), {{Mark::Palm, 14}, {Mark::Broadleaf, 16}}},
    {"hills", Rgb(0xDCCB9C), {{Mark::Hill, 7}, {Mark::Broadleaf, 4}}},
    {"wooded-hills", Rgb(0xBCC190), {{Mark::Hill, 6}, {Mark::Fir, 16}}},
    {"mountain", Rgb(0xCDBC98), {{Mark::Peak, 5}, {Mark::Fir, 8}}},
    {"alpine", Rgb(0xD0C8B2), {{Mark::SnowPeak, 5}, {Mark::Fir, 8}}},
    {"crags", Rgb(0xBFAE92), {{Mark::SnowPeak, 8}}},
    {"marsh", Rgb(0xBCCAA8), {{Mark::Reed, 14}}},
    {"swamp", Rgb(0xAABF9E), {{Mark::Reed, 12}, {Mark::Palm, 5}}},
    {"steppe", Rgb(0xE6D09C), {{Mark::Grass, 26}, {Mark::Dune, 3}}},
    {"savanna", Rgb(0xE2CC92), {{Mark::Grass, 24}, {Mark::Palm, 4}}},
    {"tundra", Rgb(0xD8D2BE), {{Mark::Grass, 14}, {Mark::Fir, 4}, {Mark::Hill, 2}}},
    {"desert", Rgb(0xF0D9A0), {{Mark::Dune, 12}}},
    {"beach", Rgb(0xF0DEB0), {{Mark::Dune, 4}, {Mark::Palm, 3}}},
};

struct TSky {
    std::string_view Name;
    TColour High, Low;
    int Drops = 0; ///< of rain or snow
    bool IsSnow = false;
};

constexpr TSky Skies[] = {
    {"fair", Rgb(0x9FC0C4), Rgb(0xF3E6C0)},
    {"mud", Rgb(0x7E8C90), Rgb(0xC9C6B4), 60},
    {"snow", Rgb(0x9AA8B0), Rgb(0xE6E8E4), 50, true},
    {"frozen", Rgb(0x86A2B4), Rgb(0xEEF2F0)},
    {"blizzard", Rgb(0x5E6E7A), Rgb(0xB8C0C4), 160, true},
};

template <class List>
const auto& Named(const List& list, std::string_view name, const char* what) {
    for (const auto& entry : list)
        if (entry.Name == name) return entry;
    throw std::invalid_argument("no " + std::string(what) + " is called \"" + std::string(name) + "\"");
}

bool IsTree(Mark kind) {
    return kind == Mark::Broadleaf || kind == Mark::Fir || kind == Mark::Palm;
}

/// A mark whose foot is at x, y; what is nearer is larger.
void DrawMark(TPen& pen, Mark kind, double x, double y, double scale, TRandom& random, Season season,
              const TColour& ground) {
    const auto stay = pen.At(x, y, scale);
    switch (kind) {
    case Mark::Peak: return DrawPeak(pen, 0, 0, random, 30, false, season);
    case Mark::SnowPeak: return DrawPeak(pen, 0, 0, random, 34, true, season);
    case Mark::Hill: return DrawHill(pen, 0, 0, random, season == Season::Winter ? Rgb(0xECEDE8) : ground);
    case Mark::Broadleaf: return DrawTree(pen, 0, 0, random, TreeKind::Broadleaf, season);
    case Mark::Fir: return DrawTree(pen, 0, 0, random, TreeKind::Fir, season);
    case Mark::Palm: return DrawTree(pen, 0, 0, random, TreeKind::Palm, season);
    case Mark::Grass: return DrawTuft(pen, 0, 0, random, TuftKind::Grass);
    case Mark::Reed: return DrawTuft(pen, 0, 0, random, TuftKind::Reed);
    case Mark::Dune: return DrawTuft(pen, 0, 0, random, TuftKind::Dune);
    case Mark::Field: cairo_scale(pen, 1, .45); return DrawField(pen, 0, 0, random, .4, season);
    }
}

void DrawWeather(TPen& pen, const TArea& area, const TSky& sky, TRandom& random) {
    for (int k = 0; k < sky.Drops; ++k) {
        const double x = area.X + random.Between(0, area.Width), y = area.Y + random.Between(0, area.Height);
        if (sky.IsSnow)
            pen.Oval(x, y, random.Between(.6, 1.3));
        else
            pen.Poly({{x, y}, {x - 2, y + 6}});
    }
    if (sky.IsSnow)
        pen.Fill(White, .85);
    else
        pen.Stroke(Rgb(0xE4ECEC), .7, .6);
}

void DrawRim(TPen& pen, const TArea& area) {
    pen.Rectangle(area.X + .5, area.Y + .5, area.Width - 1, area.Height - 1);
    pen.Stroke(Bronze, 1);
}

/// Sky and ground; returns the height of the horizon.
double DrawGround(TPen& pen, const TArea& area, const TSky& sky, const TColour& ground) {
    const double horizon = area.Y + area.Height * .38;
    pen.Rectangle(area.X, area.Y, area.Width, horizon - area.Y);
    pen.Fill(Ramp({0, area.Y}, {0, horizon}, {{0, sky.High}, {1, sky.Low}}));
    pen.Rectangle(area.X, horizon, area.Width, area.Foot() - horizon);
    pen.Fill(Ramp({0, horizon}, {0, area.Foot()},
                  {{0, Mix(ground, sky.Low, .45)}, {.5, ground}, {1, Mix(ground, Sepia, .12)}}));
    return horizon;
}

/// landscape TERRAIN WEATHER [open]
/// Open: trees stand at the horizon alone, so that none is among the figures that are painted on top.
void PaintLandscape(TPen& pen, const TArea& area, TWords& words) {
    const bool isOpen = words.Has("open");
    const TLandscape& land = Named(Lands, words.Next("the terrain"), "landscape");
    const TSky& sky = Named(Skies, words.Next("the weather"), "weather");
    const Season season = sky.IsSnow || sky.Name == "frozen" ? Season::Winter : Season::Summer;
    const TColour ground = season == Season::Winter ? Mix(land.Ground, Rgb(0xF4F5F2), .8)
                           : sky.Name == "mud"      ? Mix(land.Ground, Rgb(0x8A7658), .35)
                                                    : land.Ground;
    TRandom random(SeedOf(land.Name));
    pen.Rectangle(area.X, area.Y, area.Width, area.Height);
    pen.Clip();
    const double horizon = DrawGround(pen, area, sky, ground), depth = area.Foot() - horizon;

    struct TThing {
        double Y, X;
        Mark Kind;
    };
    std::vector<TThing> things;
    for (const auto& [kind, count] : land.Marks)
        for (int k = 0; k < count; ++k) {
            const bool isTall = kind == Mark::Peak || kind == Mark::SnowPeak || kind == Mark::Hill;
            double near = isTall ? random.Between(.1, .6) : random.Between(.15, 1);
            if (isOpen && IsTree(kind)) near *= .12;
            things.push_back(
                {horizon + depth * near, area.X + (k + random.Between(.1, .9)) * area.Width / count, kind});
        }
    std::stable_sort(things.begin(), things.end(), [](const TThing& a, const TThing& b) { return a.Y < b.Y; });
    const double unit = area.Height / 64;
    for (const auto& [y, x, kind] : things)
        DrawMark(pen, kind, x, y, unit * (.55 + .6 * (y - horizon) / depth), random, season, land.Ground);
    DrawWeather(pen, area, sky, random);
    DrawRim(pen, area);
}

/// seascape WEATHER [coast] [figure=NAME]
void PaintSeascape(TPen& pen, const TArea& area, TWords& words) {
    const bool hasCoast = words.Has("coast");
    const std::string figure = words.Value("figure").value_or("frigate");
    const TSky& sky = Named(Skies, words.Next("the weather"), "weather");
    const bool isFrozen = sky.Name == "frozen" || sky.Name == "blizzard";
    TRandom random(7);
    pen.Rectangle(area.X, area.Y, area.Width, area.Height);
    pen.Clip();
    const TColour sea = isFrozen ? Rgb(0xD6E2E4) : hasCoast ? Shallow : Deep;
    const double horizon = DrawGround(pen, area, sky, sea), depth = area.Foot() - horizon;
    if (hasCoast) {
        pen.Poly({{area.X, horizon + 1},
                  {area.X, horizon - 7},
                  {area.X + area.Width * .2, horizon - 10},
                  {area.X + area.Width * .42, horizon - 3},
                  {area.X + area.Width * .55, horizon + 1}},
                 Close::Yes);
        pen.Fill(Ramp({0, horizon - 10}, {0, horizon}, {{0, Rgb(0x8FA088)}, {1, Rgb(0xC9C09A)}}));
    }
    DrawFigure(pen, figure, area.X + area.Width * .64, horizon + depth * .34, area.Width * .4, area.Height * .5,
               Mix(SeaInk, Ink, .5));
    for (int k = 0; k < 26; ++k) {
        const double near = random.Share(), x = area.X + random.Between(0, area.Width),
                     y = horizon + depth * (.06 + .92 * near);
        const double reach = 3 + near * 7;
        if (isFrozen)
            pen.Poly({{x, y}, {x + reach, y - 1}, {x + reach * 1.4, y + 2}});
        else
            pen.Poly({{x, y}, {x + reach * .5, y + 1 + near}, {x + reach, y}});
    }
    pen.Stroke(SeaInk, .8, .45);
    DrawWeather(pen, area, sky, random);
    DrawRim(pen, area);
}

/// tree broadleaf|fir|palm [winter]
void PaintTree(TPen& pen, const TArea& area, TWords& words) {
    const Season season = words.Has("winter") ? Season::Winter : Season::Summer;
    const std::string name = words.Next("the kind of tree");
    const TreeKind kind = name == "palm" ? TreeKind::Palm : name == "fir" ? TreeKind::Fir : TreeKind::Broadleaf;
    TRandom random(3);
    const auto foot = pen.At(area.Middle().X, area.Foot() - area.Height * .1, area.Height / 24);
    DrawTree(pen, 0, 0, random, kind, season);
}

/// peak [winter]
void PaintPeak(TPen& pen, const TArea& area, TWords& words) {
    const Season season = words.Has("winter") ? Season::Winter : Season::Summer;
    TRandom random(4);
    DrawPeak(pen, area.Middle().X, area.Foot() - area.Height * .2, random, area.Height * .62, true, season);
}

/// A window over the sea, for the study. Its corner is at x, y.
void DrawWindow(TPen& pen, double x, double y, double width, double height) {
    pen.Rectangle(x, y, width, height);
    pen.Fill(Ramp({0, y}, {0, y + height}, {{0, Rgb(0xB9C9C4)}, {.62, Rgb(0xF7E9C8)}, {.63, Shallow}, {1, Deep}}));
    DrawFigure(pen, "ironclad", x + width * .52, y + height * .74, width * .56, height * .4, Mix(SeaInk, Ink, .5));
    for (int pane = 1; pane < 4; ++pane) pen.Rectangle(x + pane * width / 4 - 1, y, 2, height);
    for (const double row : {.33, .66}) pen.Rectangle(x, y + height * row - 1, width, 2);
    pen.Fill(Ink);
    pen.Rectangle(x, y, width, height);
    pen.Stroke(Ink, 5);
    for (const double edge : {x - 13, x + width + 1}) pen.Rectangle(edge, y - 8, 12, height + 26);
    pen.Fill(Rgb(0x8E1F24), .8);
}

/// study: a room with a desk, whose lower half is seen against the light
void PaintStudy(TPen& pen, const TArea& area, TWords&) {
    constexpr double height = 184;
    pen.Rectangle(area.X, area.Y, area.Width, area.Height);
    pen.Clip();
    const auto room = pen.At(area.X, area.Y, area.Height / height);
    const double width = area.Width * height / area.Height, middle = width / 2;
    pen.Cover(Ramp({0, 0}, {0, height}, {{0, Rgb(0xE9D9B4)}, {1, Rgb(0xF7EED6)}}));
    pen.Rectangle(0, 128, width, height);
    pen.Fill(Sepia, .22);
    DrawWindow(pen, middle - 70, 16, 140, 100);

    // The desk, with a map that hangs over its edge, and what stands on it.
    const auto desk = pen.At(middle, 0);
    pen.Rectangle(-150, 132, 300, 9);
    for (const double x : {-140., 84.}) pen.Rectangle(x, 141, 56, 50);
    pen.Fill(Ink);
    pen.Poly("-52,128 40,128 50,160 -46,162", Close::Yes);
    pen.FillAndKeep(Paper);
    pen.Stroke(Ink, 1.5);
    pen.Curve("-30,137 -8,134 14,140 20,150 -4,153 -28,148");
    pen.Stroke(Sepia, 1.5);
    pen.Rectangle(-130, 120, 44, 6);
    pen.Rectangle(-126, 113, 40, 6);
    pen.Rectangle(-128, 126, 46, 6);
    pen.Rectangle(-70, 120, 10, 12);
    pen.Poly("-66,120 -50,88 -46,84 -50,96 -63,120", Close::Yes);
    pen.Oval(124, 102, 20);
    pen.Rectangle(121, 122, 6, 6);
    pen.Rectangle(110, 127, 28, 5);
    pen.Fill(Ink);
    for (const double turn : {6., 14.}) pen.Oval(124, 102, turn, 19);
    pen.Poly("104,102 144,102");
    pen.Stroke(Paper, 1, .6);
    pen.Rectangle(90, 104, 5, 28);
    pen.Fill(Ink);
    pen.Curve("92.5,86! 97,97 92.5,104 88,97");
    pen.Fill(Rgb(0xE0A030));
}

constexpr TPainter Table[] = {{"study", PaintStudy},
                              {"tree", PaintTree},
                              {"peak", PaintPeak},
                              {"landscape", PaintLandscape},
                              {"seascape", PaintSeascape}};

} // namespace

std::span<const TPainter> LandscapePainters() {
    return Table;
}

} // namespace paint
