// What fills the open sea: the compass rose, the title and two ships.
#include "makegame/map/sheet/Furnishing.h"

#include "makegame/pictures/kit/Figures.h"
#include "makegame/pictures/kit/Furniture.h"
#include "makegame/pictures/kit/Lettering.h"

#include <cmath>
#include <numbers>

namespace paint {

namespace {

constexpr double Pi = std::numbers::pi;
constexpr double RoseRadius = 150, ShipWidth = 170, ShipHeight = 130;
constexpr TPoint TitleHalf{400, 135};
constexpr double TitleScale = .68; ///< it fits into one sea, so that fog covers all of it or nothing

} // namespace

TFurnishing::TFurnishing(const TAtlas& atlas, const TWashes& washes) : Atlas(atlas) {
    Title = FindRoom({.3455, .837}, {TitleHalf.X * TitleScale, TitleHalf.Y * TitleScale}, washes);
    Rose = FindRoom({.875, .545}, {RoseRadius, RoseRadius * 1.3}, washes);
    const TPoint ship{ShipWidth / 2, ShipHeight / 2};
    Frigate = FindRoom({.595, .865}, ship, washes);
    Ironclad = FindRoom({.665, .505}, ship, washes);
}

/// The place nearest to the wanted one, which is told in shares of the sheet.
std::optional<TPoint> TFurnishing::FindRoom(TPoint wanted, TPoint half, const TWashes& washes) {
    constexpr double step = 32, offshore = 60, rim = 60;
    const TPoint aim{wanted.X * Atlas.Width, wanted.Y * Atlas.Height}, margin = half + TPoint{offshore, offshore};
    const auto isFree = [&](TPoint middle) {
        const TPoint min = middle - half, max = middle + half;
        if (min.X < rim || min.Y < rim || max.X > Atlas.Width - rim || max.Y > Atlas.Height - rim) return false;
        for (const TBox& box : Taken)
            if (min.X < box.Max.X && max.X > box.Min.X && min.Y < box.Max.Y && max.Y > box.Min.Y) return false;
        const auto covers = [&](TPoint place, double reach) {
            return std::abs(place.X - middle.X) < half.X + reach && std::abs(place.Y - middle.Y) < half.Y + reach;
        };
        for (const TAtlas::TRegion& region : Atlas.Regions)
            if (covers(region.Hazard, 40) ||
                std::ranges::any_of(region.NameLine, [&](TPoint letter) { return covers(letter, 25); }))
                return false;
        for (double x = -margin.X; x <= margin.X; x += step)
            for (double y = -margin.Y; y <= margin.Y; y += step)
                if (washes.Shore(middle + TPoint{x, y}) > .01) return false;
        return true;
    };
    std::optional<TPoint> best;
    const auto consider = [&](TPoint place) {
        if ((!best || Length(place - aim) < Length(*best - aim)) && isFree(place)) best = place;
    };
    consider(aim);
    for (double y = step; y < Atlas.Height; y += step)
        for (double x = step; x < Atlas.Width; x += step) consider({x, y});
    if (best) Taken.push_back({*best - half, *best + half});
    return best;
}

TPoint TFurnishing::RoseMiddle() const {
    return Rose.value_or(TPoint{Atlas.Width / 2., Atlas.Height / 2.});
}

void TFurnishing::Draw(TPen& pen) const {
    const auto drawShip = [&](const char* name, const std::optional<TPoint>& place) {
        if (place) DrawFigure(pen, name, place->X, place->Y + ShipHeight / 2, ShipWidth, ShipHeight, SeaInk, .55);
    };
    drawShip("frigate", Frigate);
    drawShip("ironclad", Ironclad);
    if (Rose) DrawRose(pen, *Rose);
    if (Title && !Atlas.Title.empty()) DrawTitle(pen, *Title);
}

void TFurnishing::DrawRose(TPen& pen, TPoint middle) const {
    constexpr double r = RoseRadius;
    const auto stay = pen.At(middle.X, middle.Y);
    const auto ring = [&](double share, double width) {
        pen.Oval(0, 0, r * share);
        pen.Stroke(SeaInk, width);
    };
    ring(.80, 2);
    for (const double share : {.76, .68, .34}) ring(share, .8);
    for (int k = 0; k < 64; ++k) {
        const TPoint way{std::cos(k * Pi / 32) * r, std::sin(k * Pi / 32) * r};
        pen.Poly({way * .68, way * .76});
    }
    pen.Stroke(SeaInk, .8);

    static constexpr struct {
        int Count;
        double Start, Length;
    } stars[] = {{8, Pi / 8, .5}, {4, Pi / 4, .68}, {4, 0, 1}};
    for (const auto& [count, start, length] : stars)
        for (int k = 0; k < count; ++k) {
            const auto turned = pen.At(0, 0, 1, start + k * 2 * Pi / count);
            for (const int side : {1, -1}) {
                pen.Poly({{0, 0}, {side * r * .12 * length, -r * .12 * length}, {0, -r * length}}, Close::Yes);
                pen.FillAndKeep(side > 0 ? SeaInk : Paper);
                pen.Stroke(SeaInk, .9);
            }
        }
    AddSign(pen, U'⚜', 0, -r * 1.15, r * .26);
    pen.Fill(SeaInk);
}

void TFurnishing::DrawTitle(TPen& pen, TPoint middle) const {
    const auto stay = pen.At(middle.X, middle.Y, TitleScale);
    const auto box = [&](double inset, double cut) {
        pen.Box(inset - TitleHalf.X, inset - TitleHalf.Y, 2 * (TitleHalf.X - inset), 2 * (TitleHalf.Y - inset), cut);
    };
    box(0, 30);
    pen.FillAndKeep(Paper);
    pen.Stroke(Ink, 4);
    box(12, 25);
    pen.Stroke(Ink, 1.3);

    // Long titles are written smaller.
    const auto write = [&](const std::string& words, double y, TWriting how) {
        const double room = 2 * TitleHalf.X - 90;
        const double width = WidthOf(pen, words, how.Size, how.Face) + how.Space * words.size();
        if (width > room) {
            how.Size *= room / width;
            how.Space *= room / width;
        }
        Write(pen, words, 0, y, how);
    };
    if (Atlas.Title.size() == 1) return write(Atlas.Title[0], 33, {92, Ink, Face::Map, .5, 8});
    write(Atlas.Title[0], -72, {25, Sepia, Face::Map, .5, 7});
    write(Atlas.Title[1], 16, {84, Ink, Face::Map, .5, 12});
    DrawFlourish(pen, 0, 46, 300, Atlas.Homes.empty() ? Sepia : Atlas.Homes.front());
    write(Atlas.Title[2], 92, {32, Sepia, Face::Water, .5, 1});
}

} // namespace paint
