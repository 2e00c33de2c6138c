// Dusk over the strait, with its fleet and the army on the shore.
#include "makegame/pictures/kit/Panorama.h"

#include "makegame/pictures/kit/Figures.h"
#include "makegame/pictures/kit/Noise.h"
#include "makegame/pictures/kit/Raster.h"
#include "makegame/pictures/kit/Sky.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace paint {

namespace {

constexpr int Width = 1920, Height = 1080;
constexpr TPoint Sun{1330, 590};

constexpr int StepCount = Width / 3 + 1;

void DrawShores(TPen& pen) {
    constexpr TRange ranges[] = {
        {230, Rgb(0x46555C), Rgb(0xB89A72)}, {170, Rgb(0x3A4A51), Rgb(0x8E8066)}, {80, Rgb(0x2E3E45), Rgb(0x5E625A)}};
    constexpr TTurn rise[] = {{0, 1.15}, {700, .9}, {1180, -.04}, {1460, -.04}, {1920, .75}};
    DrawMountains(pen, Width, ranges, rise);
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
    case Dusk::Empty: return {};
    case Dusk::Menu: return {MenuShips, MenuPlanes, MenuArmy};
    case Dusk::MenuWithoutGuns: return {MenuShips, MenuPlanes, std::span(MenuArmy).subspan(1)};
    case Dusk::NarrowMenu: return {std::span(Ships).first(2), Planes, std::span(Army).subspan(hiddenByMenu)};
    default: return {Ships, Planes, Army};
    }
}

void DrawFleet(TPen& pen, std::span<const TActor> ships, std::span<const TActor> planes) {
    constexpr TColour hull = Rgb(0x26333A);
    for (const TActor& ship : ships) {
        DrawFigure(pen, ship.Figure, ship.X, ship.Y, ship.Size, ship.Size, hull);
        Reflect(pen, ship.Y, [&] { DrawFigure(pen, ship.Figure, ship.X, 0, ship.Size, ship.Size, hull, .25); });
    }
    for (const auto& [figure, x, y, size] : planes)
        DrawFigure(pen, figure, x, y, size, size, Rgb(0x1A242A), 1, TPen::Flip::Yes);
}

std::vector<double> GroundLine() {
    constexpr TTurn turns[] = {{0, 930}, {600, 958}, {1000, 945}, {1400, 905}, {1920, 868}};
    TField line(StepCount, 1);
    for (int i = 0; i < StepCount; ++i) line.At(i, 0) = static_cast<float>(Along(turns, i * RidgeStep));
    Blur(line, 30);
    const TFractal bumps(90, 8);
    std::vector<double> ground(StepCount);
    for (int i = 0; i < StepCount; ++i) ground[i] = line.At(i, 0) + bumps.At(i * RidgeStep, 0) * 4;
    return ground;
}

void DrawArmy(TPen& pen, std::span<const TActor> army) {
    const std::vector<double> ground = GroundLine();
    for (const auto& [figure, x, y, size] : army) {
        const int i = static_cast<int>(x / RidgeStep);
        const auto stay = pen.At(x, ground[i] + 4, 1, (ground[i + 14] - ground[i - 14]) / 84);
        DrawFigure(pen, figure, 0, 0, 400, size, DuskLight.Ink);
    }
    DrawRidge(pen, ground, Height, DuskLight.Ink, Rgb(0x080B0D));
    DrawGrass(pen, ground, DuskLight.Ink);
}

TPicture PaintStrait() {
    TPicture picture = PaintSky(Width, Height, DuskLight, Sun);
    TPen pen(picture);
    DrawShores(pen);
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
    static const TPicture empty = PaintPanorama(Dusk::Empty);
    if (dusk == Dusk::Empty) return empty;
    static const TPicture menu = PaintPanorama(Dusk::Menu);
    if (dusk == Dusk::Menu) return menu;
    static const TPicture withoutGuns = PaintPanorama(Dusk::MenuWithoutGuns);
    if (dusk == Dusk::MenuWithoutGuns) return withoutGuns;
    static const TPicture narrow = PaintPanorama(Dusk::NarrowMenu);
    return narrow;
}

void DrawPanoramaStrip(TPen& pen, double x, double y, double width, double height, double right) {
    // Army and fleet stand between these two heights, in the right half.
    constexpr double top = 627, share = 333. / Height;
    const double scale = height / (share * Height);
    const auto stay = pen.At();
    pen.Rectangle(x, y, width, height);
    pen.Clip();
    pen.Cover(Night);
    const double start = x + width - right - Width * scale;
    pen.PutMirrored(Panorama(Dusk::Empty), start, y - top * scale, scale);
    pen.Put(Panorama(), start, y - top * scale, scale);
    const double left = std::max(x, start);
    pen.Rectangle(x, y, width, height);
    constexpr double fading = 410;
    pen.Fill(Ramp({left, 0}, {left + fading, 0}, {{0, Night}, {1, Night, 0}}));
}

} // namespace paint
