// Dusk over the strait: a clouded sky, ridges that darken towards the eye, and the figures.
#include "makegame/pictures/kit/Panorama.h"

#include "makegame/pictures/kit/Figures.h"
#include "makegame/pictures/kit/Noise.h"
#include "makegame/pictures/kit/Random.h"
#include "makegame/pictures/kit/Raster.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace paint {

namespace {

constexpr int Width = 1920, Height = 1080;
constexpr double SkyLine = 700;
constexpr TPoint Sun{1330, 590};
constexpr TColour Dark = Rgb(0x0E1316);

struct TTurn {
    double At, Value;
};

/// The line through the turns; level before the first and behind the last.
double Along(std::span<const TTurn> turns, double at) {
    if (at <= turns.front().At) return turns.front().Value;
    for (std::size_t i = 1; i < turns.size(); ++i)
        if (at < turns[i].At) {
            const auto& [from, low] = turns[i - 1];
            const auto& [to, high] = turns[i];
            return low + (high - low) * (at - from) / (to - from);
        }
    return turns.back().Value;
}

TColour SkyColour(double up) {
    constexpr double heights[] = {0, 230, 430, 600, 700};
    constexpr TColour tones[] = {Rgb(0x16242E), Rgb(0x2F4A55), Rgb(0x7E8375), Rgb(0xDDA968), Rgb(0xF3D493)};
    if (up <= 0) return tones[0];
    for (int i = 1; i < 5; ++i)
        if (up < heights[i]) return Mix(tones[i - 1], tones[i], (up - heights[i - 1]) / (heights[i] - heights[i - 1]));
    return tones[4];
}

TColour Blend(const TColour& a, const TColour& b, double share) {
    return Mix(a, b, std::clamp(share, 0., 1.));
}

TPicture PaintSky() {
    const TFractal clouds(520, 20, 6, .56), ripples(60, 30, 3);
    return Raster(Width, Height, [&](int x, int y) {
        const double up = y < SkyLine ? y : SkyLine - (y - SkyLine) * 1.7;
        const double away = std::hypot(x - Sun.X, (up - Sun.Y) * 1.5);
        TColour sky = Blend(SkyColour(up), Rgb(0xFFE2A0), std::exp(-away / 330) * .85);

        if (const double fade = std::clamp((SkyLine - 70 - y) / 180, 0., 1.); fade > 0) {
            const double depth = 260000. / (980 - std::min(y, 760));
            const double cloud = clouds.At(x + y * .5, depth * 4.2), below = clouds.At(x + y * .5, (depth + 7) * 4.2);
            const TColour lit =
                Blend(Blend(sky, Rgb(0x27303A), .55), Rgb(0xF6C784), (cloud - below) * 5 * std::exp(-away / 800));
            sky = Blend(sky, lit, std::clamp((cloud - .08) * 2.6, 0., 1.) * fade * .9);
        }
        const double disc = std::hypot(x - Sun.X, y - Sun.Y);
        sky = Blend(Blend(sky, Rgb(0xFFEDB4), std::exp(-disc / 90) * 1.1), Rgb(0xFFFBE2), (42 - disc) / 5);
        if (y < SkyLine) return sky;

        const double distance = std::abs(y - SkyLine);
        const double ripple = ripples.At((x - Sun.X) / (.4 + distance / 260), y * 16);
        const double path = (x - Sun.X) / (50 + distance * .5);
        return Blend(Blend(sky, Rgb(0x223A44), .42 + ripple * .13), Rgb(0xFFE9B0),
                     (ripple + .25) * std::exp(-path * path));
    });
}

constexpr double Step = 3; ///< between the points of a ridge
constexpr int StepCount = Width / 3 + 1;

void DrawRidge(TPen& pen, const std::vector<double>& line, double foot, const TColour& top, const TColour& bottom) {
    TPoints points{{0, foot}};
    for (int i = 0; i < StepCount; ++i) points.push_back({i * Step, std::min(line[i], foot)});
    points.push_back({Width, foot});
    pen.Poly(points, Close::Yes);
    pen.Fill(Ramp({0, *std::min_element(line.begin(), line.end())}, {0, foot}, {{0, top}, {1, bottom}}));
}

void DrawMountains(TPen& pen) {
    struct TRange {
        double Height;
        TColour Top, Bottom;
    };
    constexpr TRange ranges[] = {
        {270, Rgb(0x5E6C70), Rgb(0xC2A478)}, {170, Rgb(0x45555B), Rgb(0x9A8A6C)}, {80, Rgb(0x2E3E45), Rgb(0x5E625A)}};
    constexpr TTurn rise[] = {{0, 1.15}, {700, .9}, {1180, -.04}, {1460, -.04}, {1920, .75}};
    for (int k = 0; k < 3; ++k) {
        const auto& [tall, top, bottom] = ranges[k];
        std::vector<double> line(StepCount);
        for (int i = 0; i < StepCount; ++i) {
            double crags = 0;
            for (int n = 0; n < 6; ++n)
                crags += (1 - std::abs(TNoise(260. / (1 << n), 3 + k * 6 + n).At(i * Step, 0))) * std::pow(.48, n);
            line[i] = SkyLine + k * 7 - tall * crags / 1.6 * Along(rise, i * Step);
        }
        DrawRidge(pen, line, SkyLine + k * 7 + 2, top, bottom);
    }
}

struct TActor {
    std::string_view Figure;
    double X, Y, Size;
};

constexpr TActor Ships[] = {{"ironclad", 1180, 752, 190}, {"ironclad", 1425, 724, 100}, {"frigate", 932, 748, 110}};
constexpr TActor Planes[] = {{"aircraft", 1530, 255, 104}, {"aircraft", 1660, 352, 72}, {"aircraft", 1420, 366, 56}};
constexpr TActor Army[] = {{"guns", 740, 0, 104},      {"infantry", 938, 0, 130},  {"infantry", 1060, 0, 132},
                           {"infantry", 1186, 0, 136}, {"infantry", 1316, 0, 140}, {"cavalry", 1520, 0, 200},
                           {"staff", 1730, 0, 212}};
/// The large pages of the menu cover the middle of the screen: only the general rides beside them, and nothing is cut.
constexpr TActor MenuShips[] = {{"ironclad", 1140, 752, 190}, {"ironclad", 1312, 722, 92}, {"frigate", 896, 748, 110}};
constexpr TActor MenuPlanes[] = {
    {"aircraft", 1360, 255, 104}, {"aircraft", 1472, 332, 72}, {"aircraft", 1262, 336, 56}};
constexpr TActor MenuArmy[] = {{"guns", 664, 0, 104},      {"infantry", 862, 0, 130},  {"infantry", 984, 0, 132},
                               {"infantry", 1110, 0, 136}, {"infantry", 1238, 0, 140}, {"cavalry", 1434, 0, 196},
                               {"staff", 1772, 0, 200}};

struct TScene {
    std::span<const TActor> Ships, Planes, Army;
};

TScene GetScene(Dusk dusk) {
    constexpr int hiddenByMenu = 3;
    switch (dusk) {
    case Dusk::Menu: return {MenuShips, MenuPlanes, MenuArmy};
    case Dusk::MenuWithoutGuns: return {MenuShips, MenuPlanes, std::span(MenuArmy).subspan(1)};
    case Dusk::NarrowMenu: return {std::span(Ships).first(2), Planes, std::span(Army).subspan(hiddenByMenu)};
    default: return {Ships, Planes, Army};
    }
}

void DrawFleet(TPen& pen, std::span<const TActor> ships, std::span<const TActor> planes) {
    constexpr TColour hull = Rgb(0x26333A);
    for (const auto& [figure, x, y, size] : ships) {
        DrawFigure(pen, figure, x, y, size, size, hull);
        const auto mirrored = pen.At(0, y);
        cairo_scale(pen, 1, -.4);
        DrawFigure(pen, figure, x, 0, size, size, hull, .25);
    }
    for (const auto& [figure, x, y, size] : planes)
        DrawFigure(pen, figure, x, y, size, size, Rgb(0x1A242A), 1, TPen::Flip::Yes);
}

std::vector<double> GroundLine() {
    constexpr TTurn turns[] = {{0, 930}, {600, 958}, {1000, 945}, {1400, 905}, {1920, 868}};
    TField line(StepCount, 1);
    for (int i = 0; i < StepCount; ++i) line.At(i, 0) = static_cast<float>(Along(turns, i * Step));
    Blur(line, 30);
    const TFractal bumps(90, 8);
    std::vector<double> ground(StepCount);
    for (int i = 0; i < StepCount; ++i) ground[i] = line.At(i, 0) + bumps.At(i * Step, 0) * 4;
    return ground;
}

void DrawArmy(TPen& pen, std::span<const TActor> army) {
    const std::vector<double> ground = GroundLine();
    for (const auto& [figure, x, y, size] : army) {
        const int i = static_cast<int>(x / Step);
        const auto stay = pen.At(x, ground[i] + 4, 1, (ground[i + 14] - ground[i - 14]) / 84);
        DrawFigure(pen, figure, 0, 0, 400, size, Dark);
    }
    DrawRidge(pen, ground, Height, Dark, Rgb(0x080B0D));
    TRandom random(2);
    for (int i = 0; i < StepCount; ++i) {
        const double x = i * Step, lean = random.Between(-4, 6), tall = random.Between(2, 11);
        pen.Taper({{x, ground[i] + 3}, {x + 1, ground[i] - 2}, {x + lean, ground[i] - tall}}, 1.6, .2, Dark);
    }
}

TPicture PaintStrait() {
    TPicture picture = PaintSky();
    TPen pen(picture);
    DrawMountains(pen);
    return picture;
}

TPicture PaintPanorama(Dusk dusk) {
    static const TPicture strait = PaintStrait();
    TPicture picture(Width, Height);
    TPen pen(picture);
    pen.Put(strait, 0, 0, 1);
    const TScene scene = GetScene(dusk);
    DrawFleet(pen, scene.Ships, scene.Planes);
    DrawArmy(pen, scene.Army);
    pen.Rectangle(0, 0, Width, Height);
    pen.FillAndKeep(Ramp({0, 0}, {900, 0}, {{0, Night, .8}, {.5, Night, .5}, {1, Night, 0}}));
    Grain(pen);
    return picture;
}

} // namespace

const TPicture& Panorama(Dusk dusk) {
    static const TPicture whole = PaintPanorama(Dusk::Whole);
    if (dusk == Dusk::Whole) return whole;
    static const TPicture menu = PaintPanorama(Dusk::Menu);
    if (dusk == Dusk::Menu) return menu;
    static const TPicture withoutGuns = PaintPanorama(Dusk::MenuWithoutGuns);
    if (dusk == Dusk::MenuWithoutGuns) return withoutGuns;
    static const TPicture narrow = PaintPanorama(Dusk::NarrowMenu);
    return narrow;
}

void DrawPanoramaStrip(TPen& pen, double x, double y, double width, double height, double title, double right) {
    // Army and fleet stand between these two heights, in the right half.
    constexpr double top = 627, share = 333. / Height;
    const double scale = height / (share * Height);
    const auto stay = pen.At();
    pen.Rectangle(x, y, width, height);
    pen.Clip();
    pen.Cover(Night);
    const double start = x + width - right - Width * scale;
    pen.PutOnward(Panorama(), start, y - top * scale, scale);
    const double left = std::max(x, start);
    pen.Rectangle(x, y, width, height);
    constexpr double fading = 410, solid = .9;
    if (title > 0)
        pen.Fill(Ramp({left, 0}, {left + title + fading / 2, 0},
                      {{0, Night}, {title / (title + fading / 2), Night, solid}, {1, Night, 0}}));
    else
        pen.Fill(Ramp({left, 0}, {left + fading, 0}, {{0, Night}, {1, Night, 0}}));
}

} // namespace paint
