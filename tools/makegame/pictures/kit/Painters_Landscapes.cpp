// The table's function for small views of a terrain in each weather.
#include "makegame/pictures/kit/Painters.h"

#include "makegame/pictures/kit/Figures.h"
#include "makegame/pictures/kit/LandMarks.h"
#include "makegame/pictures/kit/Portraits.h"
#include "makegame/pictures/kit/Sky.h"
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
    std::string_view HotSky = {}; ///< in place of snow and frost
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
    {"wilderness", Rgb(0xA5B981), {{Mark::Palm, 14}, {Mark::Broadleaf, 16}}, "mud"},
    {"hills", Rgb(0xDCCB9C), {{Mark::Hill, 7}, {Mark::Broadleaf, 4}}},
    {"wooded-hills", Rgb(0xBCC190), {{Mark::Hill, 6}, {Mark::Fir, 16}}},
    {"mountain", Rgb(0xCDBC98), {{Mark::Peak, 5}, {Mark::Fir, 8}}},
    {"alpine", Rgb(0xD0C8B2), {{Mark::SnowPeak, 5}, {Mark::Fir, 8}}},
    {"crags", Rgb(0xBFAE92), {{Mark::SnowPeak, 8}}},
    {"marsh", Rgb(0xBCCAA8), {{Mark::Reed, 14}}},
    {"swamp", Rgb(0xAABF9E), {{Mark::Reed, 12}, {Mark::Palm, 5}}, "mud"},
    {"steppe", Rgb(0xE6D09C), {{Mark::Grass, 26}, {Mark::Dune, 3}}},
    {"savanna", Rgb(0xE2CC92), {{Mark::Grass, 24}, {Mark::Palm, 4}}, "fair"},
    {"tundra", Rgb(0xD8D2BE), {{Mark::Grass, 14}, {Mark::Fir, 4}, {Mark::Hill, 2}}},
    {"desert", Rgb(0xF0D9A0), {{Mark::Dune, 12}}, "fair"},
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

/// landscape TERRAIN WEATHER
void PaintLandscape(TPen& pen, const TArea& area, TWords& words) {
    const TLandscape& land = Named(Lands, words.Next("the terrain"), "landscape");
    const TSky& named = Named(Skies, words.Next("the weather"), "weather");
    const bool isCold = named.IsSnow || named.Name == "frozen", isHot = isCold && !land.HotSky.empty();
    const TSky& sky = isHot ? Named(Skies, land.HotSky, "weather") : named;
    const Season season = isCold && !isHot ? Season::Winter : Season::Summer;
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
            const double near = isTall ? random.Between(.1, .6) : random.Between(.15, 1);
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
    const TPoint ship{area.X + area.Width * .62, horizon + depth * .42};
    const double width = area.Width * .42, height = area.Height * .52;
    const TColour hull = Mix(SeaInk, Ink, .5);
    DrawFigure(pen, figure, ship.X, ship.Y, width, height, hull);
    Reflect(pen, ship.Y, [&] { DrawFigure(pen, figure, ship.X, 0, width, height, hull, .3); });
    for (const double y : {0., 1.6}) pen.Poly({ship + TPoint{-width * .5, y}, ship + TPoint{width * (.5 - y * .1), y}});
    pen.Stroke(White, .7, .5);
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

// --- The study. Its places are those of a room that is 184 high; men stand on its floor.

constexpr double RoomHeight = 184, FloorTop = 168, Stand = FloorTop + 2;
constexpr TColour RoomInk = Rgb(0x1E1813), Curtain = Rgb(0x6E2A24);

/// A high window over the sea, whose light fills the room.
void DrawWindow(TPen& pen, double middle) {
    constexpr double width = 128, top = 14, height = 106;
    const double x = middle - width / 2;
    pen.Rectangle(x, top, width, height);
    pen.Fill(Ramp({0, top}, {0, top + height},
                  {{0, Rgb(0x9FB4B4)}, {.6, Rgb(0xFBEFCF)}, {.64, Rgb(0xC3CDBB)}, {1, Rgb(0x7C9694)}}));
    DrawFigure(pen, "ironclad", middle, top + height * .76, width * .62, height * .42, RoomInk);
    for (int pane = 1; pane < 4; ++pane) pen.Rectangle(x + pane * width / 4 - 1, top, 2, height);
    for (const double row : {.3, .65}) pen.Rectangle(x, top + height * row - 1, width, 2);
    pen.Fill(RoomInk);
    pen.Rectangle(x, top, width, height);
    pen.Stroke(RoomInk, 4);
    for (const double side : {-1., 1.}) { // gathered at the height of a hand
        const auto cloth = pen.At(middle, 0);
        cairo_scale(pen, side, 1);
        pen.Curve("46,8! 84,8! 80,60 76,92! 86,130 84,160! 66,160! 68,120 70,92! 62,50");
        pen.FillAndKeep(Curtain);
        pen.Stroke(RoomInk, 1.2);
        pen.Poly("58,10 66,40 72,90");
        pen.Poly("70,10 74,50 74,90 76,158");
        pen.Stroke(RoomInk, 1, .5);
    }
    pen.Rectangle(middle - 94, 5, 188, 5);
    pen.Fill(RoomInk);
}

void DrawBookcase(TPen& pen, double x) {
    constexpr double width = 104, top = 34, shelf = 25;
    TRandom random(5);
    const TColour wood = Mix(Sepia, RoomInk, .45);
    pen.Rectangle(x, top, width, FloorTop + 4 - top);
    pen.Rectangle(x - 4, top - 5, width + 8, 5);
    pen.Fill(wood);
    for (double y = top + 5; y + shelf < FloorTop; y += shelf) {
        pen.Rectangle(x + 5, y, width - 10, shelf - 4);
        pen.Fill(RoomInk, .55);
        for (double book = x + 7; book < x + width - 12;) {
            const double thick = random.Between(3, 7), high = random.Between(13, 19);
            pen.Rectangle(book, y + shelf - 4 - high, thick - .8, high);
            pen.Fill(Mix(random.Share() < .3 ? Curtain : Brass, wood, random.Between(.25, .7)));
            book += random.Share() < .08 ? thick + 6 : thick;
        }
    }
}

/// With a frame round it, and open to the dark of the hall.
void DrawDoor(TPen& pen, double middle) {
    pen.Rectangle(middle - 34, 36, 68, FloorTop + 4 - 36);
    pen.Rectangle(middle - 40, 29, 80, 7);
    pen.Fill(Mix(Sepia, RoomInk, .45));
    pen.Rectangle(middle - 26, 44, 52, FloorTop + 4 - 44);
    pen.Fill(Ramp({0, 44}, {0, FloorTop}, {{0, Mix(Sepia, Brass, .25)}, {1, Mix(Sepia, Brass, .6)}}));
}

/// A chart of the land, in its frame.
void DrawChart(TPen& pen, double x) {
    const auto chart = pen.At(x, 40);
    pen.Rectangle(0, 0, 76, 50);
    pen.FillAndKeep(Paper);
    pen.Stroke(Mix(Sepia, RoomInk, .45), 4);
    for (const char* land :
         {"10,12 24,7 36,12 40,22 34,34 20,38 11,28", "46,10 62,9 67,18 58,24 48,20", "44,34 56,31 63,38 52,43"})
        pen.Curve(land);
    pen.FillAndKeep(Haze);
    pen.Stroke(Sepia, 1.2);
}

/// Seen against the light, with a map on it that hangs over its edge.
void DrawDesk(TPen& pen, double middle) {
    const auto desk = pen.At(middle, 0);
    pen.Rectangle(-112, 126, 224, 7);
    for (const double x : {-104., 62.}) pen.Rectangle(x, 133, 42, Stand - 133);
    pen.Rectangle(-96, 120, 34, 6);
    pen.Rectangle(-93, 114, 30, 6);
    pen.Poly("-54,126 -53,118 -45,118 -44,126", Close::Yes);
    pen.Poly("-51,118 -38,96 -36,95 -38,102 -48,118", Close::Yes);
    pen.Oval(88, 103, 15);
    pen.Rectangle(86, 117, 4, 5);
    pen.Rectangle(78, 121, 20, 5);
    pen.Rectangle(56, 106, 4, 20);
    pen.Fill(RoomInk);
    pen.Poly("-32,125 34,125 40,150 -28,152", Close::Yes);
    pen.FillAndKeep(Paper);
    pen.Stroke(RoomInk, 1.2);
    pen.Curve("-18,131 0,129 18,133 24,142 4,145 -14,141");
    pen.Stroke(Sepia, 1.2);
    for (const double turn : {5., 11.}) pen.Oval(88, 103, turn, 14);
    pen.Poly("73,103 103,103");
    pen.Stroke(Haze, .8, .6);
    pen.Curve("58,91! 61.5,100 58,106 54.5,100");
    pen.Fill(Warning);
}

/// study: the king's room. Where it is wide, his ministers have come, and a guard stands on each side of the door.
void PaintStudy(TPen& pen, const TArea& area, TWords&) {
    constexpr double wide = 600;
    pen.Rectangle(area.X, area.Y, area.Width, area.Height);
    pen.Clip();
    const auto room = pen.At(area.X, area.Y, area.Height / RoomHeight);
    const double width = area.Width * RoomHeight / area.Height, middle = width / 2;
    pen.Cover(Mix(Sepia, Haze, .5));
    pen.Cover(RoundRamp({middle, 70}, 40, {middle, 90}, width * .5, {{0, Haze}, {1, Haze, 0}}));
    for (double x = middle - 364; x < width; x += 56) pen.Rectangle(x + 4, 112, 48, 40);
    pen.Stroke(Sepia, 1.2, .5);
    pen.Rectangle(0, 104, width, 3);
    pen.Fill(Sepia, .5);

    DrawBookcase(pen, middle - 322);
    constexpr double roomForChart = 300;
    if (width > roomForChart) DrawChart(pen, middle + 106);
    DrawDoor(pen, middle + 266);
    pen.Rectangle(0, FloorTop, width, RoomHeight);
    pen.Fill(RoomInk);
    DrawWindow(pen, middle);
    DrawDesk(pen, middle);
    if (width < wide) return;
    DrawFigure(pen, "ministers", middle - 168, Stand, 90, 104, RoomInk);
    DrawFigure(pen, "sentry", middle + 213, Stand, 40, 112, RoomInk, 1, TPen::Flip::Yes);
    DrawFigure(pen, "sentry", middle + 319, Stand, 40, 112, RoomInk);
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
