// The layers of the sheet, from the sea's colour to the paper's grain. It is drawn in strips, side by side.
#include "makegame/map/sheet/Sheet.h"

#include "makegame/map/sheet/Furnishing.h"
#include "makegame/map/sheet/Scatter.h"
#include "makegame/pictures/kit/Lettering.h"
#include "makegame/pictures/kit/Raster.h"

#include <cmath>
#include <sstream>

namespace paint {

using makegame::GroundKind, makegame::MarkKind;

struct TSheet::TParts {
    const TAtlas& Atlas;
    TWashes Washes{Atlas};
    std::vector<TBrook> Brooks = FindBrooks(Atlas, Washes);
    std::vector<TMark> Marks = ScatterMarks(Atlas, Washes, Brooks);
    std::vector<TPoints> Waves = ScatterWaves(Atlas, Washes);
    std::vector<TRock> Rocks = ScatterRocks(Atlas, Washes);
    TFurnishing Furnishing{Atlas, Washes};
};

namespace {

constexpr TColour RiverWater = Rgb(0xBBD0C4);

/// A strip of the sheet while it is being drawn.
class TStrip {
public:
    TStrip(const TAtlas& atlas, Season season, int top, int height)
        : Atlas(atlas), Season(season), Top(top), Picture(atlas.Width, height), Pen(Picture) {
        cairo_translate(Pen, 0, -top);
    }

    bool Shows(double top, double foot) const { return foot >= Top && top <= Top + Picture.Height(); }
    bool Shows(const TAtlas::TBorder& border, double reach) const {
        return Shows(border.Min.Y - reach, border.Max.Y + reach);
    }

    void DrawSea(const TPicture& sea, TPoint roseMiddle) {
        // The washes have half the size; a little more covers the rim.
        Pen.Put(sea, -1, -1, 2.002);
        const double width = Atlas.Width, height = Atlas.Height;
        constexpr int rays = 32, mesh = 512;
        for (int ray = 0; ray < rays; ++ray) {
            const double turn = ray * 2 * std::acos(-1) / rays;
            Pen.Poly({roseMiddle, roseMiddle + TPoint{std::cos(turn), std::sin(turn)} * width});
        }
        Pen.Stroke(SeaInk, 1, .2);
        for (int at = mesh; at < width; at += mesh) {
            Pen.Poly({{double(at), 0}, {double(at), height}});
            Pen.Poly({{0, double(at)}, {width, double(at)}});
        }
        Pen.Stroke(SeaInk, 1, .28);
    }

    /// A wide stroke of the coast, then a slightly narrower one rubbed out of it, again and again.
    void DrawWaterLines() {
        static constexpr struct {
            double Reach, Alpha;
        } lines[] = {{74, .13}, {58, .2}, {44, .27}, {32, .34}, {22.5, .42}, {15, .5}, {9, .58}, {4.5, .68}};
        constexpr int ruling = 5;
        TPicture mask(Atlas.Width, Picture.Height(), CAIRO_FORMAT_A8);
        TPen pen(mask);
        cairo_translate(pen, 0, -Top);
        cairo_set_operator(pen, CAIRO_OPERATOR_SOURCE);
        for (int y = (Top + ruling - 1) / ruling * ruling; y < Top + Picture.Height(); y += ruling)
            pen.Rectangle(0, y, Atlas.Width, 1);
        pen.Fill(Ink, .07);
        for (const auto& [reach, alpha] : lines) {
            const std::size_t step = 1 + static_cast<std::size_t>(reach / 14);
            for (const TAtlas::TBorder& border : Atlas.Borders) {
                if (!border.IsCoast() || !Shows(border, reach + 1)) continue;
                TPoints line;
                for (std::size_t i = 0; i + 1 < border.Line.size(); i += step) line.push_back(border.Line[i]);
                line.push_back(border.Line.back());
                pen.Poly(line);
            }
            pen.StrokeAndKeep(Ink, reach * 2 + .9, alpha);
            pen.Stroke(Ink, reach * 2 - .9, 0);
        }
        cairo_set_source_rgb(Pen, SeaInk.Red, SeaInk.Green, SeaInk.Blue);
        cairo_mask_surface(Pen, mask.Surface(), 0, Top);
    }

    void DrawBordersAtSea() {
        for (const TAtlas::TBorder& border : Atlas.Borders) {
            if (border.A->IsLand || border.B->IsLand || !Shows(border, 3)) continue;
            Pen.Poly(border.Line);
            Pen.StrokeAndKeep(Paper, 5, .25);
            Pen.Stroke(SeaInk, 1.6, .8, {12, 7});
        }
    }

    void DrawWaves(const std::vector<TPoints>& waves) {
        for (const TPoints& wave : waves)
            if (Shows(wave.front().Y - 6, wave.front().Y + 6)) Pen.Taper(wave, 1.5, .3, SeaInk, .4);
    }

    void DrawRocks(const std::vector<TRock>& rocks) {
        for (const auto& [middle, size, outline] : rocks) {
            if (!Shows(middle.Y - 25, middle.Y + 25)) continue;
            const TPoint corner{size, size};
            Pen.Poly(outline, Close::Yes);
            Pen.StrokeAndKeep(Shallow, 6, .4);
            Pen.FillAndKeep(Ramp(middle - corner, middle + corner, {{0, Rgb(0xE2D3A6)}, {1, Rgb(0x7A6B50)}}));
            Pen.Stroke(Ink, 1.1, .9);
        }
    }

    void DrawCoastShadow() {
        const auto stay = Pen.At(1.5, 2);
        AddCoasts();
        Pen.Stroke(SeaInk, 3, .45);
    }

    void DrawLand(const TPicture& land, const std::vector<TBrook>& brooks) {
        const auto stay = Pen.At();
        for (const TAtlas::TRegion& region : Atlas.Regions)
            if (region.IsLand && Shows(region.Min.Y, region.Max.Y)) Pen.Poly(region.Outline, Close::Yes);
        Pen.Clip();
        Pen.Put(land, 0, 0, 2);
        for (const auto& [line, width] : brooks) {
            Pen.Taper(line, .6, width + 1.6, Mix(SeaInk, Ink, .25), .85);
            Pen.Taper(line, .1, width - .6, RiverWater);
        }
    }

    void DrawBordersOnLand() {
        for (const TAtlas::TBorder& border : Atlas.Borders) {
            if (!border.A->IsLand || !border.B->IsLand || !Shows(border, 5)) continue;
            Pen.Poly(border.Line);
            if (border.A->Home == border.B->Home) {
                const TColour nation = border.A->Home < 0 ? Sepia : Atlas.Homes[border.A->Home];
                Pen.StrokeAndKeep(Mix(nation, Sepia, .3), 8, .2);
                Pen.Stroke(Ink, 1.6, .8, {5, 4.5});
            } else {
                Pen.Stroke(Ink, 2.3, .9, {11, 5, .1, 5});
            }
        }
    }

    /// And the mouths of the headwaters, which open into their rivers.
    void DrawCoast(const std::vector<TBrook>& brooks) {
        constexpr int mouth = 24;
        AddCoasts();
        Pen.Stroke(Ink, 1.6, .95);
        for (const auto& [line, width] : brooks)
            if (width > 5) Pen.Taper({line.end() - mouth, line.end()}, 9, 11.4, RiverWater);
    }

    void DrawMarks(const std::vector<TMark>& marks) {
        constexpr double tallest = 75, deepest = 26;
        for (const TMark& mark : marks)
            if (Shows(mark.Place.Y - tallest, mark.Place.Y + deepest)) DrawMark(mark);
    }

    void WriteNames() {
        for (const TAtlas::TRegion& region : Atlas.Regions) {
            const double x = region.Place.Middle.X.Real(), y = region.Place.Middle.Y.Real(), size = region.Place.Size;
            if (!region.IsNamed || region.Ground->Kind == GroundKind::River) continue;
            if (region.IsLand)
                WriteOnArc(Pen, region.Name, x, y,
                           {size, Face::Map, Rgb(0x3D2D1E), 3.2, region.Place.Turn, 1. / 900,
                            region.Place.IsBeside ? Shallow : Paper});
            else
                WriteOnArc(Pen, region.Name, x, y,
                           {size, Face::Water, Rgb(0x14333F), size * .26, region.Place.Turn, -1. / 1300, {}});
        }
        for (const TAtlas::TRiver& river : Atlas.Rivers) WriteRiver(river);
    }

    void Furnish(const TFurnishing& furnishing) { furnishing.Draw(Pen); }

    void DrawFrame() {
        static constexpr struct {
            double Inset;
            TColour Colour;
            double Width;
        } lines[] = {{14, Paper, 30}, {13, Ink, 4}, {22, Ink, 1}, {30, Ink, 1.2}};
        const auto stay = Pen.At();
        cairo_set_line_join(Pen, CAIRO_LINE_JOIN_MITER); // the sea would show in round corners of the sheet
        const auto frame = [&](double inset) {
            Pen.Rectangle(inset, inset, Atlas.Width - 2 * inset, Atlas.Height - 2 * inset);
        };
        for (const auto& [inset, colour, width] : lines) {
            frame(inset);
            Pen.Stroke(colour, width);
        }
        cairo_set_line_cap(Pen, CAIRO_LINE_CAP_BUTT);
        frame(26);
        Pen.Stroke(Ink, 8, .85, {64, 64});
    }

    void AddGrain() {
        Pen.Rectangle(0, 0, Atlas.Width, Atlas.Height);
        Grain(Pen);
    }

    /// The grain hides that the colours have only six bits, and the files shrink by a third.
    void CopyTo(TPicture& sheet) {
        for (int y = 0; y < Picture.Height(); ++y) {
            const unsigned char* const from = Picture.Row(y);
            unsigned char* const to = sheet.Row(Top + y);
            for (int i = 0; i < Atlas.Width * 4; ++i) to[i] = i % 4 == 3 ? 255 : (from[i] & 0xFC) | 2;
        }
    }

private:
    void AddCoasts() {
        for (const TAtlas::TBorder& border : Atlas.Borders)
            if (border.IsCoast() && Shows(border, 5)) Pen.Poly(border.Line);
    }

    void DrawMark(const TMark& mark) {
        TRandom random(mark.Seed);
        const auto& [x, y] = mark.Place;
        constexpr double snowLine = 34;
        switch (mark.Kind) {
        case MarkKind::Peak: return DrawPeak(Pen, x, y, random, mark.Size, false, Season);
        case MarkKind::SnowPeak: return DrawPeak(Pen, x, y, random, mark.Size, mark.Size > snowLine, Season);
        case MarkKind::Hill: return DrawHill(Pen, x, y, random, Season == Season::Winter ? Rgb(0xECEDE8) : mark.Ground);
        case MarkKind::Field: return DrawField(Pen, x, y, random, mark.Turn, Season);
        case MarkKind::Tree: return DrawTree(Pen, x, y, random, TreeKind::Broadleaf, Season);
        case MarkKind::Fir: return DrawTree(Pen, x, y, random, TreeKind::Fir, Season);
        case MarkKind::Palm: return DrawTree(Pen, x, y, random, TreeKind::Palm, Season);
        case MarkKind::Grass: return DrawTuft(Pen, x, y, random, TuftKind::Grass);
        case MarkKind::Reed: return DrawTuft(Pen, x, y, random, TuftKind::Reed);
        case MarkKind::Dune: return DrawTuft(Pen, x, y, random, TuftKind::Dune);
        }
    }

    /// Word by word along the river, so that it can be read from the left or from below.
    void WriteRiver(const TAtlas::TRiver& river) {
        TPoints line = river.Line;
        const TPoint way = line.back() - line.front();
        if (std::abs(way.X) > std::abs(way.Y) ? way.X < 0 : way.Y > 0) std::reverse(line.begin(), line.end());
        std::vector<std::string> words;
        std::istringstream name(river.Region->Name);
        for (std::string word; name >> word;) words.push_back(word);
        constexpr double gap = .18;
        for (std::size_t i = 0; i < words.size(); ++i) {
            const double share = .49 + gap * (i - (words.size() - 1) / 2.);
            const auto place = static_cast<std::size_t>(std::clamp(share, .05, .95) * (line.size() - 1));
            const TPoint from = line[place > 3 ? place - 3 : 0], to = line[std::min(place + 3, line.size() - 1)];
            const TPoint middle = (from + to) * .5, along = to - from;
            WriteOnArc(Pen, words[i], middle.X, middle.Y,
                       {20, Face::Water, Rgb(0x1F4452), 2, std::atan2(along.Y, along.X), 0, Shallow});
        }
    }

    const TAtlas& Atlas;
    paint::Season Season;
    int Top;
    TPicture Picture;
    TPen Pen;
};

} // namespace

TSheet::TSheet(const TAtlas& atlas) : Parts(new TParts{atlas}) {}

TSheet::~TSheet() = default;

TPicture TSheet::Paint(Season season) const {
    const TAtlas& atlas = Parts->Atlas;
    const TPicture sea = Parts->Washes.Sea(season), land = Parts->Washes.Land(season);
    TPicture sheet(atlas.Width, atlas.Height);
    sheet.Row(0);
    constexpr int stripHeight = 128;
    InParallel((atlas.Height + stripHeight - 1) / stripHeight, [&](int number) {
        const int top = number * stripHeight;
        TStrip strip(atlas, season, top, std::min(stripHeight, atlas.Height - top));
        strip.DrawSea(sea, Parts->Furnishing.RoseMiddle());
        strip.DrawWaterLines();
        strip.DrawBordersAtSea();
        strip.DrawWaves(Parts->Waves);
        strip.DrawRocks(Parts->Rocks);
        strip.DrawCoastShadow();
        strip.DrawLand(land, Parts->Brooks);
        strip.DrawBordersOnLand();
        strip.DrawCoast(Parts->Brooks);
        strip.DrawMarks(Parts->Marks);
        strip.WriteNames();
        strip.Furnish(Parts->Furnishing);
        strip.DrawFrame();
        strip.AddGrain();
        strip.CopyTo(sheet);
    });
    sheet.Changed();
    return sheet;
}

} // namespace paint
