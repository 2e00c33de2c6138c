// The pictures that tell a story: one light, one horizon, and a cast that stands on the ground at one scale.
#include "makegame/pictures/kit/Painters.h"

#include "makegame/pictures/kit/Figures.h"
#include "makegame/pictures/kit/Noise.h"
#include "makegame/pictures/kit/Random.h"
#include "makegame/pictures/kit/Raster.h"
#include "makegame/pictures/kit/Sky.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <stdexcept>

namespace paint {

namespace {

const TLight Lights[] = {
    DuskLight,
    {"morning",
     {Rgb(0x54808F), Rgb(0x86AAAC), Rgb(0xC8CDB4), Rgb(0xF3DDAA), Rgb(0xFBEBC4)},
     Rgb(0xFFF3CC),
     Rgb(0x8D999A),
     Rgb(0xFFF0CE),
     Rgb(0x3F6A74),
     Rgb(0xFFF6DA),
     Rgb(0x99A06A),
     Rgb(0x17191A)},
    {"storm",
     {Rgb(0x1C262C), Rgb(0x33434A), Rgb(0x56676A), Rgb(0x8F9687), Rgb(0xC4BC9A)},
     Rgb(0xD8CFA8),
     Rgb(0x182025),
     Rgb(0x9AA093),
     Rgb(0x22343A),
     Rgb(0xD8D3B4),
     Rgb(0x4C5548),
     Rgb(0x0D1113),
     TLight::None},
    {"night",
     {Rgb(0x0A131B), Rgb(0x13232F), Rgb(0x21404F), Rgb(0x42697A), Rgb(0x7F9EA2)},
     Rgb(0xC6D8D2),
     Rgb(0x0E1A22),
     Rgb(0xA9C0C2),
     Rgb(0x0F232D),
     Rgb(0xDCE6DA),
     Rgb(0x1D3440),
     Rgb(0x060A0D),
     TLight::Moon},
    {"blaze",
     {Rgb(0x15110F), Rgb(0x36211C), Rgb(0x6E3626), Rgb(0xBE6431), Rgb(0xEDA04C)},
     Rgb(0xFFC76E),
     Rgb(0x120D0C),
     Rgb(0xD9783A),
     Rgb(0x2A1A17),
     Rgb(0xFFC76E),
     Rgb(0x5E3422),
     Rgb(0x0B0706),
     TLight::None},
};

constexpr double High = 900;  ///< of each picture, in the measures of the panorama
constexpr double Above = 150; ///< what the panorama shows above it
constexpr double Horizon = SkyLine - Above;
constexpr double Shore = 790; ///< where the nearest stand
constexpr double Man = 330;   ///< the height of the nearest

struct TThing {
    std::string Name;
    double Place, Distance; ///< in percent of the width; the nearest are 1 away
    TPen::Flip Flip = TPen::Flip::No;

    double Foot() const { return Horizon + (Shore - Horizon) / Distance; }
    bool IsNear() const { return Distance < 1.1; }
};

/// "infantry,30,1.5" or "infantry,30,1.5,mirrored"
TThing ParseThing(const std::string& word) {
    std::vector<std::string> parts{""};
    for (const char letter : word)
        if (letter == ',')
            parts.emplace_back();
        else
            parts.back() += letter;
    const bool isMirrored = parts.size() == 4 && parts[3] == "mirrored";
    if (parts.size() != 3 && !isMirrored)
        throw std::invalid_argument("\"" + word + "\" is not like \"infantry,30,1.5\" or \"infantry,30,1.5,mirrored\"");
    const std::vector<double> numbers = Numbers(parts[1] + " " + parts[2]);
    if (numbers.size() != 2 || numbers[1] < 1) throw std::invalid_argument("\"" + word + "\" is nowhere");
    return {parts[0], numbers[0], numbers[1], isMirrored ? TPen::Flip::Yes : TPen::Flip::No};
}

/// From the farthest to the nearest.
std::vector<TThing> ParseThings(TWords& words) {
    std::vector<TThing> things;
    while (const auto word = words.TryNext()) things.push_back(ParseThing(*word));
    std::ranges::stable_sort(things, std::greater(), &TThing::Distance);
    return things;
}

/// What is far away takes on the colour of the air.
TColour Through(const TLight& light, double distance) {
    const TColour air = Mix(light.Sky[1], light.Sky[2], .5);
    return Blend(light.Ink, air, .8 * (1 - std::pow(distance, -.5)));
}

/// A fire that lights its smoke; as high as a house.
void DrawFire(TPen& pen, TPoint place, double size) {
    const auto stay = pen.At(place.X, place.Y, size / 100);
    pen.Oval(0, -40, 190, 150);
    pen.Fill(RoundRamp({0, -40}, 5, {0, -40}, 150, {{0, Rgb(0xFFC76E), .75}, {1, Rgb(0xE0702E), 0}}));
    TRandom random(11);
    for (int k = 0; k < 26; ++k) {
        const double up = k * 9., puff = 12 + k * 2.6;
        pen.Oval(random.Between(-12, 12) - up * .35, -70 - up, puff, puff * .8);
        pen.Fill(Mix(Rgb(0x8A4A2C), Rgb(0x1A1614), std::min(1., k / 9.)), .32 * (1 - k / 27.));
    }
    for (int k = 0; k < 15; ++k) {
        const double x = random.Between(-34, 34), tall = random.Between(40, 96) * (1 - std::abs(x) / 60),
                     lean = -tall * .15;
        pen.Curve({{{x - 9, 0}, true},
                   {{x - 8, -tall * .35}},
                   {{x + lean, -tall}, true},
                   {{x + 7, -tall * .4}},
                   {{x + 9, 0}, true}});
        pen.Fill(Ramp({0, 0}, {0, -tall}, {{0, Rgb(0xFFE9A8)}, {.45, Rgb(0xF5A63C), .95}, {1, Rgb(0xD2482A), .75}}));
    }
}

void DrawThing(TPen& pen, const TThing& thing, double width, const TLight& light, double foot) {
    const TPoint place{thing.Place / 100 * width, foot};
    const double man = Man / thing.Distance;
    if (thing.Name == "fire") return DrawFire(pen, place, man * 2);
    const TColour colour = Through(light, thing.Distance);
    const double shadow = ShadowAmongMen(thing.Name, man);
    if (shadow > 0 && !IsAfloat(thing.Name) && !thing.IsNear()) {
        pen.Oval(place.X, place.Y, shadow * .48, man * .03);
        pen.Fill(light.Ink, .35);
    }
    DrawAmongMen(pen, thing.Name, place, man, colour, 1, thing.Flip);
    if (!IsAfloat(thing.Name)) return;
    Reflect(pen, place.Y, [&] { DrawAmongMen(pen, thing.Name, {place.X, 0}, man, colour, .3, thing.Flip); });
}

/// From each telegraph pole to the next.
void DrawWires(TPen& pen, const std::vector<TThing>& things, double width, const TLight& light) {
    const TThing* last = nullptr;
    for (const TThing& thing : things) {
        if (thing.Name != "telegraph") continue;
        constexpr double size = 3;
        const auto end = [&](const TThing& pole, double arm) {
            const double unit = Man / pole.Distance / 100 * size;
            return TPoint{pole.Place / 100 * width + arm * unit, pole.Foot() - 112 * unit};
        };
        for (const double arm : {-16., -8., 8., 16.}) {
            if (!last) break;
            const TPoint from = end(*last, arm), to = end(thing, arm),
                         low = (from + to) * .5 + TPoint{0, std::abs(to.X - from.X) * .1};
            cairo_move_to(pen, from.X, from.Y);
            cairo_curve_to(pen, low.X, low.Y, low.X, low.Y, to.X, to.Y);
        }
        pen.Stroke(Through(light, thing.Distance), 3.4 / std::sqrt(thing.Distance), .8);
        last = &thing;
    }
}

std::vector<double> Swell(double width, double height, double wave, double depth, int seed) {
    const TFractal bumps(wave, seed);
    std::vector<double> line(static_cast<std::size_t>(width / RidgeStep) + 2);
    for (std::size_t i = 0; i < line.size(); ++i) line[i] = height + bumps.At(i * RidgeStep, 0) * depth;
    return line;
}

void DrawRanges(TPen& pen, double width, const TLight& light, double rise, bool isOpen, double from) {
    const auto lifted = pen.At(0, -Above);
    const TColour far = Mix(light.Sky[1], light.Sky[2], .45), low = Mix(light.Sky[2], light.Sky[3], .7);
    const TRange ranges[] = {{270 * rise, far, low},
                             {170 * rise, Mix(far, light.Ink, .3), Mix(low, light.Ink, .25)},
                             {80 * rise, Mix(far, light.Ink, .6), Mix(low, light.Ink, .55)}};
    const TTurn strait[] = {{0, 1}, {width * .35, .5}, {width * .55, -.04}, {width * .75, -.04}, {width, .6}};
    const TTurn land[] = {{0, 1}, {width * .5, .7}, {width, 1.1}};
    DrawMountains(pen, width + RidgeStep, ranges, isOpen ? std::span<const TTurn>(strait) : land, from);
}

/// Bushes and trees in clumps along a ridge.
void DrawHedge(TPen& pen, const std::vector<double>& line, double size, const TColour& colour, int seed) {
    const TNoise clumps(size * 9, seed);
    TRandom random(seed);
    for (double x = 0; x < (line.size() - 1) * RidgeStep; x += size * .32) {
        const double density = clumps.At(x, 0), tall = size * random.Between(.22, .42) * (density + .5);
        if (density < .05) continue;
        pen.Oval(x, line[static_cast<std::size_t>(x / RidgeStep)] + 2 - tall * .7, size * random.Between(.2, .34),
                 tall);
    }
    pen.Fill(colour);
}

/// Fields that darken towards the eye, with hedges between those that are far.
void DrawPlain(TPen& pen, double width, const TLight& light, int other) {
    constexpr double distances[] = {90, 14, 7, 4, 2.6, 1.8, 1.35}, lastHedge = 4;
    for (const double distance : distances) {
        const double top = Horizon + (Shore - Horizon) / distance - 8;
        const TColour air = Mix(light.Sky[2], light.Sky[3], .6);
        const TColour here = Mix(Mix(Through(light, distance), air, .42), light.Land, .45);
        const std::vector<double> line = Swell(width, top, 420 / distance + 60, 34 / distance, ++other);
        if (distance >= lastHedge && distance < 90)
            DrawHedge(pen, line, Man * 1.3 / distance, Mix(here, light.Ink, .3), other);
        DrawRidge(pen, line, High, here, Mix(here, light.Ink, .25));
    }
}

void DrawRain(TPen& pen, double width) {
    TRandom random(5);
    for (int k = 0; k < 150; ++k) {
        const double x = random.Between(0, width + 60), y = random.Between(-30, High), long_ = random.Between(30, 60);
        pen.Poly({{x, y}, {x - long_ * .3, y + long_}});
    }
    pen.Stroke(Rgb(0xE4ECEC), 2.4, .3);
}

/// How many pixels of the picture one measure takes.
double PixelsPerUnit(TPen& pen) {
    double across = 1, down = 0;
    cairo_user_to_device_distance(pen, &across, &down);
    return across;
}

/// The grain of the paper, and a thin rim.
void Finish(TPen& pen, double width) {
    pen.Rectangle(0, 0, width, High);
    Grain(pen);
    const double pixel = 1 / PixelsPerUnit(pen);
    pen.Rectangle(pixel / 2, pixel / 2, width - pixel, High - pixel);
    pen.Stroke(Bronze, pixel);
}

/// Those in the distance; then those on the shore, and the shore itself.
void DrawCast(TPen& pen, const std::vector<TThing>& things, double width, const TLight& light, bool isAfloat) {
    DrawWires(pen, things, width, light);
    const std::vector<double> shore = Swell(width, Shore - 4, 300, 14, 31);
    for (const TThing& thing : things) {
        const auto at = static_cast<std::size_t>(std::clamp(thing.Place / 100 * width, 0., width) / RidgeStep);
        DrawThing(pen, thing, width, light, thing.IsNear() && !isAfloat ? shore[at] + 6 : thing.Foot());
    }
    if (isAfloat) return;
    DrawRidge(pen, shore, High, light.Ink, Mix(light.Ink, Black, .4));
    DrawGrass(pen, shore, light.Ink);
}

const TLight& LightNamed(const std::string& name) {
    const auto light = std::ranges::find(Lights, name, &TLight::Name);
    if (light == std::end(Lights)) throw std::invalid_argument("no light is called \"" + name + "\"");
    return *light;
}

/// vista LIGHT [water] [mountains|hills|flat] [afloat] [rain] [sun=70] [height=590] [NAME,PLACE,DISTANCE[,mirrored]
/// ...] The sun's place is in percent of the width; its height is measured from above, as in the panorama.
void PaintVista(TPen& pen, const TArea& area, TWords& words) {
    const bool hasWater = words.Has("water"), isAfloat = words.Has("afloat"), rains = words.Has("rain");
    const double rise = words.Has("mountains") ? 1.3 : words.Has("flat") ? 0 : words.Has("hills") ? .55 : .3;
    const double sun = words.Number("sun", 70), sunHeight = words.Number("height", 590);
    const TLight& light = LightNamed(words.Next("the light"));
    const std::vector<TThing> things = ParseThings(words);

    pen.Rectangle(area.X, area.Y, area.Width, area.Height);
    pen.Clip();
    const auto scene = pen.At(area.X, area.Y, area.Height / High);
    const double width = area.Width * High / area.Height, pixel = 1 / PixelsPerUnit(pen);
    double other = sun * 37; // no two pictures have the same clouds and mountains
    for (const TThing& thing : things) other += thing.Place * 61 + thing.Distance * 97;
    const TPicture sky = PaintSky(std::ceil(width / pixel), std::ceil(High / pixel), light,
                                  {other + width * sun / 100, sunHeight}, {other, Above, pixel});
    pen.Put(sky, 0, 0, pixel);
    if (rise > 0) DrawRanges(pen, width, light, rise, hasWater, other);
    if (!hasWater) DrawPlain(pen, width, light, static_cast<int>(other) % 1000);
    DrawCast(pen, things, width, light, isAfloat);
    if (rains) DrawRain(pen, width);
    Finish(pen, width);
}

// --- Halls

constexpr double Pi = std::numbers::pi;
constexpr TColour HallInk = Rgb(0x1A130F), Drape = Rgb(0x7A2822);
constexpr double WallFoot = 640, WindowStep = 280;

/// A tall window with a round head, and the evening behind it.
void DrawTallWindow(TPen& pen, double middle, bool atNight) {
    constexpr double half = 84, top = 150, foot = 560;
    const auto stay = pen.At(middle, 0);
    const auto outline = [&](double more) {
        pen.Curve({{{-half - more, foot + more}, true},
                   {{-half - more, top + 60}, true},
                   {{-half * .7, top - more + 8}},
                   {{0, top - 24 - more}},
                   {{half * .7, top - more + 8}},
                   {{half + more, top + 60}, true},
                   {{half + more, foot + more}, true}});
    };
    outline(10);
    pen.Fill(Mix(Sepia, HallInk, .35));
    outline(0);
    if (atNight)
        pen.Fill(Ramp({0, top}, {0, foot}, {{0, Rgb(0x13232F)}, {.6, Rgb(0x2C4A5A)}, {1, Rgb(0x5D7480)}}));
    else
        pen.Fill(Ramp({0, top}, {0, foot}, {{0, Rgb(0x9FB9BA)}, {.6, Rgb(0xEFE6C6)}, {1, Rgb(0xFFF6DA)}}));
    for (const double x : {-28., 28.}) pen.Rectangle(x - 3, top - 10, 6, foot - top + 10);
    for (const double y : {240., 345., 450.}) pen.Rectangle(-half, y, 2 * half, 6);
    pen.Fill(Mix(Sepia, HallInk, .35));
    if (!atNight) return;
    for (const double side : {-1., 1.}) {
        const auto cloth = pen.At();
        cairo_scale(pen, side, 1);
        pen.Curve("10,96! 122,96! 126,300 118,420! 132,520 130,640! 84,640! 92,520 84,420! 78,250 44,150");
        pen.FillAndKeep(Ramp({60, 0}, {130, 0},
                             {{0, Mix(Drape, HallInk, .5)}, {.4, Drape}, {.7, Mix(Drape, HallInk, .4)}, {1, Drape}}));
        pen.Stroke(HallInk, 2, .6);
    }
}

/// Candles on two rings, which hang from the ceiling by chains.
void DrawChandelier(TPen& pen, double middle) {
    const auto stay = pen.At(middle, 0);
    pen.Oval(0, 210, 520, 320);
    pen.Fill(RoundRamp({0, 210}, 10, {0, 210}, 380,
                       {{0, Rgb(0xFFEDB4), .85}, {.4, Rgb(0xFFDFA0), .35}, {1, Rgb(0xFFD890), 0}}));
    struct TRing {
        double Y, Reach;
        int Candles;
    };
    for (const double side : {-1., 1.}) pen.Poly({{0, 30}, {side * 150, 250}});
    pen.Poly({{0, 0}, {0, 280}});
    pen.Stroke(HallInk, 3.5);
    for (const auto& [y, reach, candles] : {TRing{170, 84, 5}, TRing{250, 152, 9}}) {
        pen.Oval(0, y, reach, reach * .13);
        pen.Stroke(HallInk, 9);
        for (int k = 0; k < candles; ++k) {
            const double turn = Pi * k / (candles - 1), x = -std::cos(turn) * reach,
                         foot = y + std::sin(turn) * reach * .13 - 3;
            pen.Rectangle(x - 4.5, foot - 30, 9, 30);
            pen.Fill(Ivory);
            pen.Oval(x, foot - 44, 20);
            pen.Fill(RoundRamp({x, foot - 44}, 2, {x, foot - 44}, 20, {{0, White, .9}, {1, Rgb(0xFFE9A8), 0}}));
            pen.Curve({{{x, foot - 66}, true}, {{x + 6.5, foot - 42}}, {{x, foot - 32}}, {{x - 6.5, foot - 42}}});
            pen.Fill(Rgb(0xFFFBE2));
        }
    }
    pen.Oval(0, 284, 11, 15);
    pen.Fill(HallInk);
}

/// Panels, a cornice and a skirting; the light falls on its middle.
void DrawWall(TPen& pen, double width, bool atNight) {
    const double middle = width / 2;
    pen.Cover(atNight ? Mix(Sepia, Brass, .35) : Mix(Sepia, Haze, .5));
    pen.Cover(RoundRamp({middle, 330}, 60, {middle, 380}, std::max(width, High) * .62,
                        {{0, atNight ? Rgb(0xE6BF7C) : Rgb(0xF3DFB0)}, {1, Haze, 0}}));
    for (double x = middle - 1120; x < width; x += WindowStep) {
        pen.Rectangle(x + 18, 120, WindowStep - 36, 400);
        pen.Rectangle(x + 18, 548, WindowStep - 36, 70);
    }
    pen.Stroke(Sepia, 4, .35);
    for (const auto& [y, height] : {TPoint{60, 18}, {86, 5}, {628, 12}}) pen.Rectangle(0, y, width, height);
    pen.Fill(Sepia, .6);
}

void DrawFloor(TPen& pen, double width) {
    const double middle = width / 2;
    pen.Rectangle(0, WallFoot, width, High - WallFoot);
    pen.Fill(Ramp({0, WallFoot}, {0, High}, {{0, Mix(Sepia, Rgb(0xE9BC7C), .55)}, {1, Mix(Sepia, HallInk, .55)}}));
    for (int board = -12; board <= 12; ++board)
        pen.Poly({{middle + board * 90, WallFoot}, {middle + board * 210, High}});
    pen.Stroke(HallInk, 2.5, .3);
}

/// hall [chandelier] [plain] [NAME,PLACE,DISTANCE[,mirrored] ...]
/// A chandelier is lit at night, and plain walls have no windows.
void PaintHall(TPen& pen, const TArea& area, TWords& words) {
    const bool atNight = words.Has("chandelier"), isPlain = words.Has("plain");
    const std::vector<TThing> things = ParseThings(words);
    pen.Rectangle(area.X, area.Y, area.Width, area.Height);
    pen.Clip();
    const auto room = pen.At(area.X, area.Y, area.Height / High);
    const double width = area.Width * High / area.Height, middle = width / 2;
    DrawWall(pen, width, atNight);
    for (double x = middle - 3 * WindowStep; !isPlain && x < width + WindowStep / 2; x += WindowStep)
        if (!atNight || std::abs(x - middle) > 1) DrawTallWindow(pen, x, atNight);
    DrawFloor(pen, width);

    const TLight light{.Name = "hall", .Sky = {Sepia, Sepia, Sepia, Haze, Haze}, .Ink = HallInk};
    constexpr double towardsUs = 30; // nobody stands in the wall
    for (const TThing& thing : things) {
        const double foot = thing.Foot() + towardsUs, x = thing.Place / 100 * width, man = Man / thing.Distance;
        const TColour colour = Through(light, thing.Distance);
        DrawAmongMen(pen, thing.Name, {x, foot}, man, colour, 1, thing.Flip);
        if (foot < WallFoot + towardsUs) continue; // it hangs on the wall
        // The floor is polished.
        Reflect(pen, foot, [&] { DrawAmongMen(pen, thing.Name, {x, 0}, man, colour, .28, thing.Flip); });
    }
    if (atNight) DrawChandelier(pen, middle);
    Finish(pen, width);
}

constexpr TPainter Table[] = {{"vista", PaintVista}, {"hall", PaintHall}};

} // namespace

std::span<const TPainter> VistaPainters() {
    return Table;
}

} // namespace paint
