// The signs for which the font has nothing, or nothing that can be told at 20 pixels.
#include "makegame/pictures/kit/OwnSigns.h"

#include "makegame/pictures/kit/Figures.h"

#include <cmath>
#include <numbers>

namespace paint {

namespace {

constexpr double Pi = std::numbers::pi;

void DrawSabres(TPen& pen) {
    for (const auto flip : {TPen::Flip::No, TPen::Flip::Yes}) {
        const auto side = pen.At(0, 0, 1, 0, flip);
        const auto turned = pen.At(0, 0, 1, Pi / 4);
        Solid(pen,
              {"-5,30 -5,-52 0,-68 5,-52 5,30", "-17,28 17,28 17,36 -17,36", "-4,36 4,36 4,54 7,60 0,66 -7,60 -4,54"});
    }
}

void DrawCoins(TPen& pen) {
    struct TPile {
        double Place, Foot;
        int Count;
    };
    for (const auto& [x, foot, count] : {TPile{-20, 32, 5}, TPile{22, 38, 3}})
        for (int k = 0; k < count; ++k) {
            pen.Oval(x, foot - k * 16, 28, 11);
            {
                const auto stay = pen.At();
                pen.Erase();
                pen.StrokeAndKeep(Ink, 9);
            }
            pen.Fill(Ink);
        }
}

void DrawRecruit(TPen& pen) {
    Solid(pen, {"-44,50! -38,30 -14,18! -12,6 -19,-8! -19,-20! 19,-20! 19,-8! 12,6 14,18! 38,30 44,50!",
                "-21,-23 -18,-50 18,-50 21,-23 28,-16 -28,-16"});
    Cuts(pen, 5, {"-20,-14 20,-14", "-14,20 16,50", "14,20 -16,50"});
}

void DrawWheat(TPen& pen) {
    for (const double turn : {-.5, 0., .5}) {
        const auto stalk = pen.At(0, 30, 1, turn);
        Wires(pen, 4, {"0,22 0,-40"});
        for (int k = 0; k < 4; ++k)
            for (const int side : {-1, 1}) {
                const auto grain = pen.At(side * 6, -30 - k * 12, 1, side * .6);
                pen.Oval(0, 0, 3.8, 8);
            }
        pen.Oval(0, -76, 3.6, 8);
        pen.Fill(Ink);
    }
}

void DrawIngots(TPen& pen) {
    for (const TPoint at : {TPoint{-24, 34}, {24, 34}, {0, 2}}) {
        const auto stay = pen.At(at.X, at.Y);
        Solid(pen, {"-24,0 -16,-26 16,-26 24,0"});
        Cuts(pen, 4, {"-13,-19 13,-19"});
    }
}

void DrawBeam(TPen& pen) {
    const auto turned = pen.At(0, 0, 1, -.5);
    Solid(pen, {"-46,-26 46,-26 46,-14 8,-14 8,14 46,14 46,26 -46,26 -46,14 -8,14 -8,-14 -46,-14"});
}

void DrawCoal(TPen& pen) {
    Solid(pen, {"-44,36 -48,8 -30,-10 -8,-2 0,20 -8,38", "2,38 6,12 26,2 44,14 46,36",
                "-16,-8 -10,-34 12,-42 30,-26 28,-4 8,6"});
    Cuts(pen, 3.5, {"-36,6 -26,14 -30,28", "18,14 30,22", "2,-28 14,-20 12,-6"});
}

void DrawTin(TPen& pen) {
    Solid(pen, {"-28,-34! 0,-46 28,-34! 28,34! 0,46 -28,34!"});
    Cuts(pen, 4, {"-28,-30 -12,-23 0,-21 12,-23 28,-30", "-28,-8 0,0 28,-8", "-28,20 0,28 28,20"});
}

void DrawChair(TPen& pen) {
    Wires(pen, 8, {"-24,46 -24,-44", "24,46 24,2", "-24,4 24,4", "-24,-40 -10,-44"});
    Solid(pen, {"-28,-2 30,-2 30,8 -28,8", "-26,-44! -8,-46 -6,-14! -24,-10!"});
    Wires(pen, 5, {"-24,28 24,28"});
}

void DrawYarn(TPen& pen) {
    pen.Oval(-4, 0, 38);
    pen.Fill(Ink);
    Wires(pen, 5, {"22,26 40,40 48,30"});
    Cuts(pen, 4, {"-36,-12 -10,-32 20,-26", "-40,4 -8,-18 30,-12", "-34,22 0,0 32,4", "-16,34 8,16 28,18"});
}

void DrawCotton(TPen& pen) {
    for (const TPoint at : {TPoint{-18, -8}, {18, -8}, {0, -26}, {0, 4}}) pen.Oval(at.X, at.Y, 19);
    pen.Fill(Ink);
    Cuts(pen, 4, {"0,-12 0,16", "-12,-6 12,-6"});
    Solid(pen, {"-30,6! -14,24 0,20 14,24 30,6! 24,34 4,34! 4,48! -4,48! -4,34! -24,34"});
}

void DrawLogs(TPen& pen) {
    for (const TPoint at : {TPoint{-30, 24}, {0, 24}, {30, 24}, {-15, -2}, {15, -2}, {0, -28}}) {
        pen.Oval(at.X, at.Y, 14);
        pen.Fill(Ink);
        const auto ring = pen.At();
        pen.Erase();
        pen.Oval(at.X, at.Y, 6.5);
        pen.Stroke(Ink, 3);
    }
}

void DrawCannon(TPen& pen) {
    Limb(pen, "-26,4,22 14,-14,18 46,-28,13");
    Limb(pen, "43,-27,17 47,-29,17");
    Solid(pen, {"-10,6 -46,34 -40,42 6,20"});
    Wheel(pen, 0, 20, 22, 8);
}

void DrawCloth(TPen& pen) {
    Solid(pen, {"-36,-30! 12,-40 20,-30! 20,26! 14,34 -36,34!", "20,-20! 44,-14 36,8 46,34! 20,34!"});
    Cuts(pen, 4, {"-30,-18 12,-24", "-30,-4 14,-8", "-30,10 14,8", "-30,24 14,24"});
}

void DrawBarrel(TPen& pen) {
    Solid(pen, {"-24,-42! 24,-42! 34,-14 34,14 24,42! -24,42! -34,14 -34,-14"});
    Cuts(pen, 4, {"-28,-24 28,-24", "-28,24 28,24", "-12,-42 -14,42", "12,-42 14,42"});
}

void DrawTyre(TPen& pen) {
    pen.Oval(0, 0, 33);
    pen.Stroke(Ink, 24);
    const auto tread = pen.At();
    pen.Erase();
    for (int k = 0; k < 16; ++k) {
        const double turn = k * Pi / 8;
        pen.Poly({{std::cos(turn) * 38, std::sin(turn) * 38}, {std::cos(turn) * 46, std::sin(turn) * 46}});
    }
    pen.Stroke(Ink, 3.5);
}

void DrawApple(TPen& pen) {
    Solid(pen, {"0,-16! 14,-26 34,-20 40,4 28,34 10,44 0,38! -10,44 -28,34 -40,4 -34,-20 -14,-26",
                "2,-22! 6,-40 24,-46! 22,-30"});
    Wires(pen, 4.5, {"0,-16 -2,-34"});
    Cuts(pen, 4, {"-26,-6 -24,12"});
}

void DrawBicorne(TPen& pen) {
    Solid(pen, {"-48,28! -36,0 -18,-30 0,-37 18,-30 36,0 48,28! 24,18 0,15 -24,18"});
    Cuts(pen, 5, {"-32,10 -16,-9 0,-14 16,-9 32,10", "10,-32 14,-12"});
}

void DrawCompass(TPen& pen) {
    pen.Oval(0, 0, 42);
    pen.Stroke(Ink, 7);
    Solid(pen, {"0,-32 9,0 0,32 -9,0", "-22,-4 0,-7 22,-4 22,4 0,7 -22,4"});
}

void DrawSailor(TPen& pen) {
    Solid(pen, {"-44,50! -38,30 -14,18! -12,6 -19,-8! -19,-20! 19,-20! 19,-8! 12,6 14,18! 38,30 44,50!",
                "-30,-26! -28,-40 0,-46 28,-40 30,-26! 0,-20"});
    Cuts(pen, 5, {"-20,-18 20,-18", "-16,20 0,40 16,20"});
}

void DrawStrongbox(TPen& pen) {
    Solid(pen, {"-42,-24! -30,-38 30,-38 42,-24! 42,-6! -42,-6!", "-42,0 42,0 42,36 -42,36"});
    Cuts(pen, 4, {"-26,-36 -26,-6", "26,-36 26,-6", "-26,0 -26,36", "26,0 26,36"});
    Solid(pen, {"-9,-12 9,-12 9,12 -9,12"});
    Cuts(pen, 4, {"0,-2 0,5"});
}

void DrawCrate(TPen& pen) {
    Solid(pen, {"-40,-38 40,-38 40,38 -40,38"});
    Cuts(pen, 5, {"-28,-26 28,-26 28,26 -28,26 -28,-26", "-28,-26 28,26"});
}

void DrawRifle(TPen& pen) {
    const auto turned = pen.At(0, 0, 1, -Pi / 4);
    Solid(pen, {"-62,2! -30,-6! 6,-6 62,-5! 62,0! 2,2! -12,4! -24,12! -58,20! -62,18!"});
    Wires(pen, 3, {"-14,4 -10,11 -2,9 -1,2", "-12,-6 -18,-14"});
}

void DrawSack(TPen& pen) {
    Solid(pen, {"-10,-22! -18,-42 0,-36 18,-42! 10,-22! 32,0 38,24 28,42 0,44 -28,42 -38,24 -32,0"});
    Cuts(pen, 4.5, {"-12,-21 12,-21"});
    const auto coin = pen.At();
    pen.Erase();
    pen.Oval(0, 14, 12);
    pen.Stroke(Ink, 4);
}

void DrawCart(TPen& pen) {
    Solid(pen, {"-44,-14 34,-14 28,12 -38,12", "-36,-18! -20,-34 4,-34 24,-18!"});
    Cuts(pen, 3.5, {"-40,-2 32,-2"});
    Wires(pen, 5, {"28,-2 50,-8"});
    Wheel(pen, -14, 20, 21, 8);
}

void DrawPlough(TPen& pen) {
    Wires(pen, 7, {"-46,-30 -22,-4 40,-8", "-40,-8 -22,-4"});
    Solid(pen, {"-20,-6! 4,-6 22,26 8,30 -10,18!"});
    Wires(pen, 5, {"20,-8 18,16"});
    Wheel(pen, 34, 10, 14, 6);
    Wires(pen, 4, {"-46,34 48,34"});
}

void DrawRails(TPen& pen) {
    Wires(pen, 7, {"-14,-44 -34,46", "14,-44 34,46"});
    Wires(pen, 7, {"-20,-28 20,-28", "-26,-6 26,-6", "-33,18 33,18", "-42,42 42,42"});
}

void DrawRoad(TPen& pen) {
    Solid(pen, {"-8,-44! 8,-44! 16,-20 0,4 40,46! -36,46! -26,10 -2,-14"});
    Cuts(pen, 4.5, {"1,-36 3,-28", "0,-16 -7,-8", "-10,4 -8,14", "-3,26 2,38"});
}

void DrawMapSheet(TPen& pen) {
    Solid(pen, {"-44,-30 -16,-38 14,-30 44,-38 44,30 14,38 -16,30 -44,38"});
    Cuts(pen, 3, {"-16,-38 -16,30", "14,-30 14,38"});
    Cuts(pen, 4, {"-34,20 -26,4 -6,8 4,-12 24,-8 34,-22"});
}

void DrawBridge(TPen& pen) {
    Solid(pen, {"-48,-14! -20,-24 20,-24 48,-14! 48,24! 34,24! 32,8 22,2 12,8 10,24! -10,24! -12,8 -22,2 -32,8 -34,24! "
                "-48,24!"});
    Cuts(pen, 3.5, {"-46,-8 -20,-17 20,-17 46,-8"});
    Wires(pen, 4.5, {"-46,36 -34,32 -22,36 -10,32 2,36 14,32 26,36 38,32 46,35"});
}

void DrawWorkman(TPen& pen) {
    Solid(pen, {"-44,50! -38,30 -14,18! -12,6 -19,-8! -19,-20! 19,-20! 19,-8! 12,6 14,18! 38,30 44,50!",
                "-22,-22! -24,-36 -6,-46 16,-44 24,-32 22,-24! 34,-18 20,-18"});
    Cuts(pen, 5, {"-20,-18 20,-18", "-12,22 -12,50", "12,22 12,50"});
}

void DrawPainting(TPen& pen) {
    Solid(pen, {"-44,-36 44,-36 44,36 -44,36"});
    Cuts(pen, 5, {"-33,-25 33,-25 33,25 -33,25 -33,-25"});
    Cuts(pen, 4, {"-28,18 -10,-8 2,8 12,-2 28,18"});
}

/// A region among its six neighbours; those that are meant are filled.
void DrawLands(TPen& pen, bool withNeighbours) {
    constexpr double reach = 32, radius = 17, corner = Pi / 3;
    for (int place = 0; place <= 6; ++place) {
        const double turn = place * corner, distance = place == 0 ? 0 : reach;
        std::vector<TPoint> cell;
        for (int k = 0; k < 6; ++k)
            cell.push_back({distance * std::cos(turn) + radius * std::cos((k + .5) * corner),
                            distance * std::sin(turn) + radius * std::sin((k + .5) * corner)});
        pen.Poly(cell, Close::Yes);
        if (place == 0 || withNeighbours)
            pen.Fill(Ink);
        else
            pen.Stroke(Ink, 3.5);
    }
}

void DrawLand(TPen& pen) {
    DrawLands(pen, false);
}

void DrawLandAndNeighbours(TPen& pen) {
    DrawLands(pen, true);
}

void DrawCopies(TPen& pen) {
    Solid(pen, {"-36,-44 14,-44 14,-30 -22,-30 -22,26 -36,26", "-14,-22 36,-22 36,44 -14,44"});
    Cuts(pen, 5, {"-4,-6 26,-6", "-4,10 26,10", "-4,26 16,26"});
}

void DrawClipboard(TPen& pen) {
    Solid(pen, {"-34,-34 34,-34 34,46 -34,46", "-14,-48 14,-48 14,-34 -14,-34"});
    Cuts(pen, 5, {"-16,-24 16,-24", "-20,-4 20,-4", "-20,12 20,12", "-20,28 8,28"});
}

void DrawFallingFlag(TPen& pen) {
    const auto leaning = pen.At(-2, 2, 1, .5);
    Wires(pen, 10, {"-22,54 -22,-50"});
    Solid(pen, {"-20,-52 42,-52 26,-31 42,-10 -20,-10"});
}

constexpr TOwnSign Table[] = {
    {"bank", DrawStrongbox},
    {"crate", DrawCrate},
    {"rifle", DrawRifle},
    {"money-bag", DrawSack},
    {"cart", DrawCart},
    {"plough", DrawPlough},
    {"railway", DrawRails},
    {"road", DrawRoad},
    {"map", DrawMapSheet},
    {"bridge", DrawBridge},
    {"worker", DrawWorkman},
    {"painting", DrawPainting},
    {"sabres", DrawSabres},
    {"coins", DrawCoins},
    {"recruit", DrawRecruit},
    {"wheat", DrawWheat},
    {"ingots", DrawIngots},
    {"beam", DrawBeam},
    {"coal", DrawCoal},
    {"tin", DrawTin},
    {"chair", DrawChair},
    {"yarn", DrawYarn},
    {"cotton", DrawCotton},
    {"logs", DrawLogs},
    {"cannon", DrawCannon},
    {"cloth", DrawCloth},
    {"cask", DrawBarrel},
    {"tyre", DrawTyre},
    {"apple", DrawApple},
    {"bicorne", DrawBicorne},
    {"compass", DrawCompass},
    {"sailor", DrawSailor},
    {"land", DrawLand},
    {"lands", DrawLandAndNeighbours},
    {"copies", DrawCopies},
    {"clipboard", DrawClipboard},
    {"falling-flag", DrawFallingFlag},
};

} // namespace

std::span<const TOwnSign> OwnSigns() {
    return Table;
}

} // namespace paint
