// The table's functions for what stands on the map.
#include "makegame/pictures/kit/Painters.h"

#include "makegame/pictures/kit/Figures.h"
#include "makegame/pictures/kit/Flags.h"
#include "makegame/pictures/kit/Raster.h"
#include "makegame/pictures/kit/Signs.h"
#include "makegame/pictures/kit/Sites.h"
#include "makegame/pictures/kit/Towns.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace paint {

namespace {

constexpr double Pi = std::numbers::pi;

/// town SIZE [fort] [fort=1] [depot] [works] [seed=0] [style=0] [scale=1]: from 0 for a fort without houses to 4 for
/// the largest city
void PaintTown(TPen& pen, const TArea& area, TWords& words) {
    TTownLook look;
    look.Fort = words.Has("fort") ? 1 : static_cast<int>(words.Number("fort", 0));
    look.Depot = words.Has("depot");
    look.Works = words.Has("works");
    look.Seed = static_cast<std::uint32_t>(words.Number("seed", 0));
    look.Style = static_cast<int>(words.Number("style", 0));
    look.Size = words.NextNumber("the size");
    const double scale = words.Number("scale", 1);
    const auto ground = pen.At(area.Middle().X, area.Y + area.Height * .6, scale);
    DrawTown(pen, 0, 0, look);
}

/// site NAME [goods=SIGN] [unmarked]: a farm, a mine, works ... on a patch of ground, with a badge of what it makes
/// unless it is unmarked
void PaintSite(TPen& pen, const TArea& area, TWords& words) {
    const double scale = std::min(area.Width / 100, area.Height / 78);
    DrawSite(pen, words.Next("the site"), area.Middle().X, area.Y + area.Height * .7, scale);
    const auto goods = words.Value("goods");
    if (words.Has("unmarked") || !goods) return;
    const double radius = 13 * scale, x = area.Right() - radius - 1, y = area.Foot() - radius;
    pen.Oval(x, y, radius);
    pen.FillAndKeep(Slate);
    pen.Stroke(Brass, 1.2);
    DrawIcon(pen, *goods, x, y, radius * 1.3, Gilt);
}

/// paper: pale ground for small sights, soft towards its edges
void PaintPaper(TPen& pen, const TArea& area, TWords&) {
    pen.Rectangle(area.X, area.Y, area.Width, area.Height);
    pen.Fill(Ramp({0, area.Y}, {0, area.Foot()}, {{0, Rgb(0xF1DFB2), .35}, {.45, Rgb(0xF5EBD0)}, {1, Rgb(0xE4D3AA)}}));
}

/// directions FIGURE [COLOUR]: eight rows, for ways that begin in the east and turn north
void PaintDirections(TPen& pen, const TArea& area, TWords& words) {
    const std::string figure = words.Next("the figure");
    const TColour colour = words.NextColour();
    constexpr int rows = 8;
    const double height = area.Height / rows;
    for (int way = 0; way < rows; ++way) {
        const bool isWestward = way >= 3 && way <= 5;
        DrawFigure(pen, figure, area.Middle().X, area.Y + (way + 1) * height - 3, area.Width - 4, height - 5, colour, 1,
                   isWestward ? TPen::Flip::Yes : TPen::Flip::No);
    }
}

/// cloud-frames COUNT: a puff that grows and fades
void PaintCloudFrames(TPen& pen, const TArea& area, TWords& words) {
    const int count = words.NextNumber("how many frames");
    const double width = area.Width / count;
    for (int k = 0; k < count; ++k) {
        const double age = (k + .5) / count, x = area.X + (k + .5) * width, y = area.Middle().Y;
        for (int puff = 0; puff < 5; ++puff) {
            const double turn = puff * 1.3, reach = (4 + 8 * age) * (puff ? 1 : 0);
            const double radius = 5 + 6 * age;
            const TPoint middle{x + std::cos(turn) * reach * 1.5, y + std::sin(turn) * reach * .6};
            pen.Oval(middle.X, middle.Y, radius);
            pen.Fill(RoundRamp(middle, 0, middle, radius, {{0, White, .5 * (1 - age)}, {1, Rgb(0xD8DCD8), 0}}));
        }
    }
}

/// bird-frames COUNT: three gulls that beat their wings
void PaintBirdFrames(TPen& pen, const TArea& area, TWords& words) {
    const int count = words.NextNumber("how many frames");
    const double width = area.Width / count;
    for (int k = 0; k < count; ++k)
        for (const TPoint bird : {TPoint{.3, .35}, {.65, .55}, {.35, .8}}) {
            const double x = area.X + (k + bird.X) * width, y = area.Y + bird.Y * area.Height;
            const double lift = std::cos((k + bird.Y) * 2 * Pi / count) * 2.4;
            pen.Taper({{x, y}, {x - 2, y - lift}, {x - 4.5, y - lift * .4}}, 1.6, .4, Ink);
            pen.Taper({{x, y}, {x + 2, y - lift}, {x + 4.5, y - lift * .4}}, 1.6, .4, Ink);
        }
}

/// map-paper: the blank sheet of the map
void PaintMapPaper(TPen& pen, const TArea& area, TWords&) {
    pen.Rectangle(area.X, area.Y, area.Width, area.Height);
    pen.FillAndKeep(Mix(Paper, Rgb(0xD9C79A), .4));
    Grain(pen);
}

/// hatch COLOUR [step=16]: slanting lines, which go on in the next tile if the step divides the size
void PaintHatch(TPen& pen, const TArea& area, TWords& words) {
    const TColour colour = words.NextColour();
    const double step = words.Number("step", 16);
    pen.Rectangle(area.X, area.Y, area.Width, area.Height);
    pen.Clip();
    for (double u = -area.Height; u < area.Width; u += step)
        pen.Poly({{area.X + u, area.Foot()}, {area.X + u + area.Height, area.Y}});
    pen.Stroke(colour, 1.5);
}

/// pennant TAG: a flag on its mast
void PaintPennant(TPen& pen, const TArea& area, TWords& words) {
    DrawPennant(pen, words.NextNation(), area.X + 2, area.Foot() - 11);
}

/// plate: what the names of towns stand on, white and grey, to be coloured by the game
void PaintPlate(TPen& pen, const TArea& area, TWords&) {
    const double x = area.X, y = area.Y, w = area.Width - 2, h = area.Height - 3;
    pen.Box(x + 1.5, y + 2.5, w, h, 4);
    pen.Fill(Ink, .35);
    pen.Box(x + .5, y + .5, w, h, 4);
    pen.FillAndKeep(Ramp({0, y}, {0, y + h}, {{0, White}, {1, Rgb(0xCCCCCC)}}));
    pen.Stroke(Rgb(0x303030), 1);
    pen.Rectangle(x + 18, y + 3, 1, h - 5);
    pen.Fill(Black, .4);
}

/// objective held|open|capital: a star at the right end of a name plate, on a dark badge for a capital
void PaintObjective(TPen& pen, const TArea& area, TWords& words) {
    const std::string kind = words.Next("held, open or capital");
    const double size = 19, x = area.Right() - size / 2 - 1, y = area.Middle().Y - 1;
    if (kind == "capital") {
        pen.Oval(x, y, size / 2);
        pen.FillAndKeep(Slate);
        pen.Stroke(Brass, 1.4);
        DrawIcon(pen, "star", x, y - .5, size - 4, Rgb(0xF2CB5C));
    } else {
        DrawIcon(pen, "star", x, y, size, Ink);
        DrawIcon(pen, "star", x, y, size - 4, kind == "held" ? Rgb(0xF2CB5C) : Rgb(0xC9C4B4));
    }
}

/// harbour
void PaintHarbour(TPen& pen, const TArea& area, TWords&) {
    DrawHarbour(pen, area.Middle().X, area.Middle().Y);
}

/// track: a piece of railway, which the game repeats along each stretch
void PaintTrack(TPen& pen, const TArea& area, TWords&) {
    const double y = area.Middle().Y;
    cairo_set_line_cap(pen, CAIRO_LINE_CAP_BUTT);
    const auto line = [&] { pen.Poly({{area.X, y}, {area.Right(), y}}); };
    line();
    pen.Stroke(Paper, 8, .5);
    line();
    pen.Stroke(Ink, 4.6);
    line();
    pen.Stroke(Ivory, 2.2, 1, {9, 9});
}

/// crates COUNT: stores beside a town
void PaintStores(TPen& pen, const TArea& area, TWords& words) {
    const int count = words.NextNumber("how many");
    for (int k = 0; k < count; ++k) {
        const double x = area.X + k % 4 * 8 + k / 4 * 4, y = area.Foot() - k / 4 * 6.;
        pen.Rectangle(x + .5, y - 7, 7, 6);
        pen.FillAndKeep(Rgb(0xC2A070));
        pen.Stroke(Ink, .8);
    }
}

constexpr TPainter Table[] = {
    {"directions", PaintDirections},
    {"cloud-frames", PaintCloudFrames},
    {"bird-frames", PaintBirdFrames},
    {"map-paper", PaintMapPaper},
    {"hatch", PaintHatch},
    {"site", PaintSite},
    {"paper", PaintPaper},
    {"crates", PaintStores},
    {"town", PaintTown},
    {"pennant", PaintPennant},
    {"plate", PaintPlate},
    {"objective", PaintObjective},
    {"harbour", PaintHarbour},
    {"track", PaintTrack},
};

} // namespace

std::span<const TPainter> MapPainters() {
    return Table;
}

} // namespace paint
