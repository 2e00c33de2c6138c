// The table's functions for what windows are made of.
#include "makegame/pictures/kit/Painters.h"

#include "makegame/pictures/kit/Figures.h"
#include "makegame/pictures/kit/Lettering.h"
#include "makegame/pictures/kit/Panorama.h"
#include "makegame/pictures/kit/Raster.h"
#include "makegame/pictures/kit/Signs.h"

#include <cmath>
#include <numbers>

namespace paint {

namespace {

constexpr double Pi = std::numbers::pi;

/// clear
void PaintClear(TPen&, const TArea&, TWords&) {}

/// flat COLOUR [alpha=1] [cut=0]
void PaintFlat(TPen& pen, const TArea& area, TWords& words) {
    const TColour colour = words.NextColour();
    pen.Box(area.X, area.Y, area.Width, area.Height, words.Number("cut", 0));
    pen.Fill(colour, words.Number("alpha", 1));
}

/// frame COLOUR [width=1] [alpha=1] [cut=0] [corners=0]: all of it, or so much at each corner
void PaintFrame(TPen& pen, const TArea& area, TWords& words) {
    const TColour colour = words.NextColour();
    const double width = words.Number("width", 1), corner = words.Number("corners", 0);
    const TArea line = area.Inside(width / 2);
    const auto clipped = pen.At();
    if (corner > 0) {
        for (const double x : {area.X, area.Right() - corner})
            for (const double y : {area.Y, area.Foot() - corner}) pen.Rectangle(x, y, corner, corner);
        pen.Clip();
    }
    pen.Box(line.X, line.Y, line.Width, line.Height, words.Number("cut", 0));
    pen.Stroke(colour, width, words.Number("alpha", 1));
}

/// panel [plain] [even] [shadow=0]
void PaintPanel(TPen& pen, const TArea& area, TWords& words) {
    const double reach = words.Number("shadow", 0);
    const TArea inner = area.Inside(reach);
    if (reach > 0) Shade(pen, inner, static_cast<int>(reach), .6 / reach);
    DrawPanel(pen, inner, words.Has("plain") ? Corners::Plain : Corners::Brass,
              words.Has("even") ? Tone::Even : Tone::Falling);
}

/// well [rim]: a dark hollow; a field for typing has a bright rim
void PaintWell(TPen& pen, const TArea& area, TWords& words) {
    DrawWell(pen, area);
    if (!words.Has("rim")) return;
    pen.Rectangle(area.X + .5, area.Y + .5, area.Width - 1, area.Height - 1);
    pen.Stroke(Brass, 1);
}

/// leaf [even]
void PaintLeaf(TPen& pen, const TArea& area, TWords& words) {
    DrawLeaf(pen, area, words.Has("even") ? Tone::Even : Tone::Falling);
}

/// The head of a table on paper.
void PaintTableHead(TPen& pen, const TArea& area, TWords&) {
    pen.Rectangle(area.X, area.Y, area.Width, area.Height);
    pen.Fill(Rgb(0xDCC68E));
    pen.Rectangle(area.X, area.Foot() - 1, area.Width, 1);
    pen.Fill(Sepia, .3);
}

/// rows STEP: every second row of a table on paper is darker
void PaintRows(TPen& pen, const TArea& area, TWords& words) {
    const int step = std::max(1, words.NextNumber("the height of a row"));
    for (double y = area.Y + step; y < area.Foot(); y += 2 * step)
        pen.Rectangle(area.X, y, area.Width, std::min<double>(step, area.Foot() - y));
    pen.Fill(Sepia, .075);
}

/// rule [COLOUR] [alpha=.3]: a thin line, as thick as the area's smaller side
void PaintRule(TPen& pen, const TArea& area, TWords& words) {
    const auto colour = words.TryNext();
    pen.Rectangle(area.X, area.Y, area.Width, area.Height);
    pen.Fill(colour ? ColourNamed(*colour) : Sepia, words.Number("alpha", colour ? 1 : .3));
}

/// flourish [COLOUR]
void PaintFlourish(TPen& pen, const TArea& area, TWords& words) {
    const auto colour = words.TryNext();
    DrawFlourish(pen, area.Middle().X, area.Middle().Y, area.Width / 2, colour ? ColourNamed(*colour) : Brass);
}

/// button STATE [SIGN] [round] [figure=NAME] [flag=TAG] [share=.56]
void PaintButton(TPen& pen, const TArea& area, TWords& words) {
    const std::string state = words.Next("the state");
    const Outline outline = words.Has("round") ? Outline::Round : Outline::Cut;
    const double share = words.Number("share", .56);
    if (const auto figure = words.Value("figure")) {
        DrawButton(pen, area, state, outline);
        const TColour paint = state == "off" || state == "over" ? Gilt : ButtonLook(state).Text;
        DrawFigure(pen, *figure, area.Middle().X, area.Middle().Y + area.Height * .39, area.Width * .76,
                   area.Height * .78, paint);
    } else if (const auto sign = words.TryNext()) {
        DrawIconButton(pen, area, state, *sign, outline, share);
    } else {
        DrawButton(pen, area, state, outline);
    }
}

/// tab on|off
void PaintTab(TPen& pen, const TArea& area, TWords& words) {
    DrawTab(pen, area, words.NextIsOn());
}

Ground NextGround(TWords& words) {
    return words.Has("paper") ? Ground::Paper : Ground::Panel;
}

/// check on|off [paper]
void PaintCheckBox(TPen& pen, const TArea& area, TWords& words) {
    const bool isOn = words.NextIsOn();
    DrawCheckBox(pen, area, isOn, NextGround(words));
}

/// switch on|off [figure=NAME] [over] [paper]: a tick box, and room for a text. What is clear would take no clicks.
void PaintSwitch(TPen& pen, const TArea& area, TWords& words) {
    constexpr double size = 16, left = 2, figureWidth = 36;
    const bool isOn = words.NextIsOn(), isOver = words.Has("over");
    const Ground ground = NextGround(words);
    const auto figure = words.Value("figure");
    // Just dense enough to be clicked, and seen neither on paper nor on the chosen line of a list.
    constexpr TColour paperOrChosen = Rgb(0xE0CFA5);
    constexpr double unseen = .13;
    const bool isOnPaper = ground == Ground::Paper;
    pen.Rectangle(area.X, area.Y, area.Width, area.Height);
    if (isOnPaper && !isOver)
        pen.Fill(paperOrChosen, unseen);
    else
        pen.Fill(isOnPaper ? Paper : isOver ? Steel : Slate, isOver ? .5 : .2);
    const TArea box{area.X + left, std::floor(area.Middle().Y - size / 2), size, size};
    DrawCheckBox(pen, box, isOn, ground);
    if (!figure) return;
    const double start = box.Right() + 4, width = std::min(figureWidth, area.Right() - start);
    DrawFigure(pen, *figure, start + width / 2, area.Middle().Y + area.Height * .42, width, area.Height * .84,
               isOn ? Gilt : Bronze);
}

/// thumb: what is dragged in a scroll bar
void PaintThumb(TPen& pen, const TArea& area, TWords&) {
    if (area.Height >= area.Width) return DrawThumb(pen, area);
    const auto turned = pen.At(area.X, area.Foot(), 1, -Pi / 2);
    DrawThumb(pen, {0, 0, area.Height, area.Width});
}

/// scroll up|down|left|right [STATE]: the arrow at the end of a scroll bar
void PaintScrollArrow(TPen& pen, const TArea& area, TWords& words) {
    const std::string way = words.Next("the direction");
    const std::string state = words.TryNext().value_or("off");
    const TColour colour = state == "off" ? Brass : state == "disabled" ? Bronze : Gilt;
    DrawWell(pen, area);
    DrawIcon(pen, way, area.Middle().X, area.Middle().Y, std::min(area.Width, area.Height) / 2, colour);
}

/// gauge PERCENT [COLOUR] [paper] [rest=COLOUR]: without a colour it is green, yellow or red
void PaintGauge(TPen& pen, const TArea& area, TWords& words) {
    const Ground ground = NextGround(words);
    const auto rest = words.Value("rest");
    const double share = words.NextNumber("the percentage") / 100.;
    const auto colour = words.TryNext();
    if (rest) DrawGauge(pen, area, 1, ColourNamed(*rest));
    const TArea part{area.X, area.Y, rest ? std::round(area.Width * share) : area.Width, area.Height};
    if (part.Width > 0)
        DrawGauge(pen, part, rest ? 1 : share, colour ? ColourNamed(*colour) : HealthColour(share), ground);
}

void PreparePanorama() {
    Panorama();
    Panorama(Dusk::Empty);
}

/// strip [right=0]: the head of a window, cut from the panorama, and dark at its left. No figure stands on the last
/// pixels at the right, where a button may lie
void PaintStrip(TPen& pen, const TArea& area, TWords& words) {
    DrawPanoramaStrip(pen, area.X, area.Y, area.Width, area.Height, words.Number("right", 0));
    pen.Rectangle(area.X + 1, area.Y + 1, area.Width - 2, area.Height - 2);
    pen.Stroke(Bronze, 2);
}

/// veil: darkens a picture behind its title, and lets ever more light through over the last 130 pixels
void PaintVeil(TPen& pen, const TArea& area, TWords&) {
    constexpr double dark = .9, fading = 130;
    const double quarter = fading / area.Width / 4;
    pen.Rectangle(area.X, area.Y, area.Width, area.Height);
    pen.Fill(Ramp({area.X, 0}, {area.Right(), 0},
                  {{0, Night, dark},
                   {1 - 4 * quarter, Night, dark},
                   {1 - 3 * quarter, Night, .84 * dark},
                   {1 - 2 * quarter, Night, .5 * dark},
                   {1 - quarter, Night, .16 * dark},
                   {1, Night, 0}}));
}

/// panorama [left=0] [top=] [width=1920] [menu|menu-without-guns|narrow-menu]: a part of it, cut to the picture's
/// shape; else its middle
void PaintPanorama(TPen& pen, const TArea& area, TWords& words) {
    const bool isMenu = words.Has("menu"), hasNoGuns = words.Has("menu-without-guns"),
               isNarrow = words.Has("narrow-menu");
    const TPicture& picture = Panorama(isMenu      ? Dusk::Menu
                                       : hasNoGuns ? Dusk::MenuWithoutGuns
                                       : isNarrow  ? Dusk::NarrowMenu
                                                   : Dusk::Whole);
    const double width = words.Number("width", picture.Width());
    const double scale = std::max(area.Width / width, area.Height / picture.Height());
    const double left = words.Number("left", (picture.Width() - area.Width / scale) / 2),
                 top = words.Number("top", (picture.Height() - area.Height / scale) / 2);
    pen.Rectangle(area.X, area.Y, area.Width, area.Height);
    pen.Clip();
    pen.Put(picture, area.X - left * scale, area.Y - top * scale, scale);
}

/// tint COLOUR [alpha=.5]: colours what is there already, and leaves the rest see-through
void PaintTint(TPen& pen, const TArea& area, TWords& words) {
    const TColour colour = words.NextColour();
    pen.Rectangle(area.X, area.Y, area.Width, area.Height);
    cairo_set_operator(pen, CAIRO_OPERATOR_ATOP);
    pen.Fill(colour, words.Number("alpha", .5));
}

/// shadow: a soft one, all over the area
void PaintShadow(TPen& pen, const TArea& area, TWords&) {
    Shade(pen, area.Inside(9), 8, .1);
}

/// stripes COLOUR [second]: two, slanting; the second picture has those that the first leaves out
void PaintStripes(TPen& pen, const TArea& area, TWords& words) {
    const double step = area.Width / 2, shift = words.Has("second") ? step / 2 : 0, reach = area.Width + area.Height;
    const TColour colour = words.NextColour();
    pen.Rectangle(area.X, area.Y, area.Width, area.Height);
    pen.Clip();
    cairo_set_antialias(pen, CAIRO_ANTIALIAS_NONE);
    for (double u = -reach + shift; u < reach; u += step)
        pen.Poly({{area.X + u, area.Y},
                  {area.X + u + step / 2, area.Y},
                  {area.X + u + step / 2 + area.Height, area.Foot()},
                  {area.X + u + area.Height, area.Foot()}},
                 Close::Yes);
    pen.Fill(colour);
}

/// numbers COUNT [size=15] [disc] [first=1]: a strip of frames with 1, 2, 3 ...
void PaintNumbers(TPen& pen, const TArea& area, TWords& words) {
    const int count = words.NextNumber("how many");
    const double size = words.Number("size", 15), step = area.Width / count;
    const bool hasDisc = words.Has("disc");
    const int first = static_cast<int>(words.Number("first", 1));
    for (int k = 0; k < count; ++k) {
        const TPoint middle{area.X + (k + .5) * step, area.Middle().Y};
        if (hasDisc) {
            pen.Oval(middle.X, middle.Y, area.Height / 2 - 1);
            pen.FillAndKeep(Slate);
            pen.Stroke(Brass, 1);
        }
        Write(pen, std::to_string(first + k), middle.X, std::round(middle.Y + size * .31),
              {.Size = size, .Face = Face::Bold, .Align = .5, .Shadow = true});
    }
}

/// number-plate NUMBER [ground=slate]: with room for a sign at its left end
void PaintNumberPlate(TPen& pen, const TArea& area, TWords& words) {
    const std::string number = words.Next("the number");
    pen.Box(area.X + 1, area.Y + 1, area.Width - 2, area.Height - 2, 5);
    pen.FillAndKeep(words.Colour("ground", Slate));
    pen.Stroke(Brass, 1.5);
    Write(pen, number, area.Right() - 12, area.Middle().Y + 5,
          {.Size = 14, .Face = Face::Bold, .Align = .5, .Shadow = true});
}

/// slider first|inner|last on|off: a step of a slider; its knob stands on the one that is on
void PaintSlider(TPen& pen, const TArea& area, TWords& words) {
    const std::string part = words.Next("first, inner or last");
    const bool isOn = words.NextIsOn();
    const double left = area.X + (part == "first" ? 4 : 0), right = area.Right() - (part == "last" ? 4 : 0);
    const TPoint middle = area.Middle();
    pen.Rectangle(left, middle.Y - 3, right - left, 6);
    pen.Fill(Night);
    pen.Rectangle(left, middle.Y - 3, right - left, 1);
    pen.Rectangle(left, middle.Y + 2, right - left, 1);
    if (part == "first") pen.Rectangle(left, middle.Y - 3, 1, 6);
    if (part == "last") pen.Rectangle(right - 1, middle.Y - 3, 1, 6);
    pen.Fill(Bronze);
    pen.Oval(middle.X, middle.Y, isOn ? 10 : 3.5);
    pen.FillAndKeep(isOn ? BrassPaint(middle.Y - 10, 20) : TPaint(Brass));
    pen.Stroke(isOn ? Night : Bronze, 1);
    if (!isOn) return;
    pen.Oval(middle.X, middle.Y, 4);
    pen.Fill(Bronze, .8);
}

/// trend DEGREES: an arrow that rises or falls
void PaintTrend(TPen& pen, const TArea& area, TWords& words) {
    const double degrees = words.NextNumber("how steep");
    const TColour colour = degrees > 0 ? Good : degrees < 0 ? Bad : Muted;
    const auto turned =
        pen.At(area.Middle().X, area.Middle().Y, std::min(area.Width, area.Height) / 20, -degrees * Pi / 180);
    pen.Poly("-8,-1.6 1,-1.6 1,-6 8.5,0 1,6 1,1.6 -8,1.6", Close::Yes);
    pen.FillAndKeep(colour);
    pen.Stroke(Ink, 1);
}

/// selection: the light round what is selected on the map
void PaintSelection(TPen& pen, const TArea& area, TWords&) {
    const TPoint middle = area.Middle();
    pen.Oval(middle.X, middle.Y, area.Width / 2 - 3, area.Height / 2 - 3);
    pen.StrokeAndKeep(Rgb(0xFFE9A0), 5, .35);
    pen.Stroke(Rgb(0xFFE9A0), 2);
}

/// brush COLOUR: a dot with a soft rim, which the game draws out to lines
void PaintBrush(TPen& pen, const TArea& area, TWords& words) {
    const TColour colour = words.NextColour();
    const double radius = std::min(area.Width, area.Height) / 2;
    pen.Oval(area.Middle().X, area.Middle().Y, radius);
    pen.Fill(RoundRamp(area.Middle(), 0, area.Middle(), radius, {{0, colour}, {.6, colour}, {1, colour, 0}}));
}

/// ring COLOUR [width=4]
void PaintRing(TPen& pen, const TArea& area, TWords& words) {
    const TColour colour = words.NextColour();
    const double width = words.Number("width", 4), inset = (width + 1) / 2;
    pen.Oval(area.Middle().X, area.Middle().Y, area.Width / 2 - inset, area.Height / 2 - inset);
    pen.Stroke(colour, width);
}

/// The words, centred at the place; those that are too long for the width are smaller.
void WriteFitted(TPen& pen, const std::string& words, TPoint place, double width, double lift, const TWriting& how) {
    const double letters = static_cast<double>(words.size());
    const double needed = WidthOf(pen, words, how.Size, how.Face) + how.Space * (letters - 1);
    const auto fitted = pen.At(place.X, place.Y, std::min(1., width / needed));
    Write(pen, words, 0, lift, how);
}

/// logo NAME SUBTITLE: the name in gold
void PaintLogo(TPen& pen, const TArea& area, TWords& words) {
    constexpr double width = 460, middle = width / 2;
    const std::string name = words.Next("the name"), subtitle = words.Next("the subtitle");
    const auto scaled = pen.At(area.X, area.Y, area.Width / width);
    DrawIcon(pen, "crown", middle, 38, 74);
    const auto writeName = [&](TPoint place, const TPaint& paint, double alpha) {
        WriteFitted(pen, name, place, width - 8, 65,
                    {.Size = 176, .Paint = paint, .Face = Face::Map, .Align = .5, .Space = 16, .Alpha = alpha});
    };
    writeName({middle + 3, 161}, Black, .5);
    writeName({middle, 157},
              Ramp({0, -65}, {0, 69}, {{0, Rgb(0xFFF3CC)}, {.5, Gilt}, {.56, Brass}, {1, Rgb(0xD9BC7C)}}), 1);
    DrawFlourish(pen, middle, 254, 220, Brass);
    WriteFitted(pen, subtitle, {middle, 298}, width - 8, 0,
                {.Size = 28, .Paint = Ivory, .Face = Face::Title, .Align = .5, .Space = 14, .Shadow = true});
}

constexpr TPainter Table[] = {
    {"slider", PaintSlider},
    {"trend", PaintTrend},
    {"selection", PaintSelection},
    {"clear", PaintClear},
    {"flat", PaintFlat},
    {"frame", PaintFrame},
    {"panel", PaintPanel},
    {"well", PaintWell},
    {"leaf", PaintLeaf},
    {"table-head", PaintTableHead},
    {"rows", PaintRows},
    {"rule", PaintRule},
    {"flourish", PaintFlourish},
    {"button", PaintButton},
    {"tab", PaintTab},
    {"check", PaintCheckBox},
    {"switch", PaintSwitch},
    {"thumb", PaintThumb},
    {"scroll", PaintScrollArrow},
    {"gauge", PaintGauge},
    {"strip", PaintStrip, PreparePanorama},
    {"veil", PaintVeil},
    {"panorama", PaintPanorama, PreparePanorama},
    {"tint", PaintTint},
    {"shadow", PaintShadow},
    {"stripes", PaintStripes},
    {"numbers", PaintNumbers},
    {"number-plate", PaintNumberPlate},
    {"brush", PaintBrush},
    {"ring", PaintRing},
    {"logo", PaintLogo},
};

} // namespace

std::span<const TPainter> FurniturePainters() {
    return Table;
}

} // namespace paint
