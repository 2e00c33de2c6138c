// Silhouettes of buildings and of what stands in them. Each is drawn as large as a few men, and tells how much larger
// it is. Their windows are rubbed out, so that the light behind them shines through.
#include "makegame/pictures/kit/FigureTable.h"

#include <cmath>

namespace paint {

namespace {

void Banner(TPen& pen, double x, double foot, double top) {
    pen.Poly({{x, foot}, {x, top}});
    pen.Stroke(Ink, 1.4);
    const auto flag = pen.At(x, top);
    Solid(pen, {"0,0! 9,-2 16,1 24,-1! 22,5 24,11! 16,13 9,10 0,12!"});
}

void Windows(TPen& pen, double from, double to, double step, double y, double width, double height) {
    const auto stay = pen.At();
    pen.Erase();
    for (double x = from; x < to; x += step) pen.Rectangle(x, y, width, height);
    pen.Fill(Ink, .85);
}

/// The ground that a building stands on, with a soft edge before it.
void Mound(TPen& pen, double from, double to) {
    const double reach = to - from;
    pen.Curve({{{from, 2}, true},
               {{from + reach * .2, -3}},
               {{to - reach * .2, -3}},
               {{to, 2}, true},
               {{to - reach * .3, 5}},
               {{from + reach * .3, 5.5}}});
    pen.Fill(Ink);
}

void Town(TPen& pen) {
    Mound(pen, -100, 100);
    Solid(pen,
          {"-100,3 -98,-12 -92,-20 -85,-12 -85,-18 -76,-28 -67,-18 -67,-14 -58,-24 -49,-14 -48,-30 -39,-40 -30,-30 "
           "-30,-44 -24,-46 -19,-96 -14,-46 -8,-44 -8,-32 4,-32 8,-42 18,-42 24,-30 24,-18 33,-29 42,-18 42,-26 "
           "47,-28 50,-58 53,-28 58,-26 58,-15 66,-24 75,-15 78,-12 86,-20 94,-11 100,3"});
    Solid(pen, {"-60,-12 -60,-27 -57,-27 -57,-12", "8,-36 8,-49 11,-49 11,-36", "68,-12 68,-27 71,-27 71,-12"});
    Windows(pen, -94, 92, 13, -8, 2.6, 4);
    Windows(pen, -44, -32, 6, -24, 2.6, 4);
    Windows(pen, -1, 20, 7, -26, 2.6, 5);
    Windows(pen, -20.5, -18, 6, -40, 3, 8);
}

void Fort(TPen& pen) {
    Solid(pen, {"-100,6 -100,0 -80,-30 -74,-30 -74,-36 -64,-36 -64,-30 -54,-30 -54,-36 -44,-36 -44,-30 -36,-30 -36,-66 "
                "-39,-66 -39,-76 -32,-76 -32,-72 -26,-72 -26,-76 -19,-76 -19,-72 -13,-72 -13,-76 -6,-76 -6,-66 -9,-66 "
                "-9,-30 2,-30 2,-36 12,-36 12,-30 22,-30 22,-36 32,-36 32,-30 42,-30 42,-36 52,-36 52,-30 60,-30 82,2 "
                "100,6"});
    Banner(pen, -22, -72, -108);
    Limb(pen, "46,-34,4 64,-38,3");
    Limb(pen, "16,-34,4 34,-38,3");
    Windows(pen, -26, -18, 8, -56, 4, 7);
    Windows(pen, -60, 56, 18, -18, 4, 3);
}

void Minster(TPen& pen) {
    Mound(pen, -98, 100);
    Solid(pen,
          {"-40,2 -40,-58 -43,-60 -31,-124 -19,-60 -22,-58 -22,-46 0,-66 22,-46 22,-58 19,-60 31,-124 43,-60 40,-58 "
           "40,2",
           "-92,2 -92,-22 -40,-22 -40,2", "-92,-22 -84,-40 -40,-40 -40,-22", "40,-14 50,-24 60,-14 60,2 40,2",
           "60,-16 70,-28 80,-16 90,-24 100,-14 100,2 60,2", "-31.8,-122 -31.8,-134 -30.2,-134 -30.2,-122",
           "30.2,-122 30.2,-134 31.8,-134 31.8,-122", "-34.5,-130 -34.5,-128 -27.5,-128 -27.5,-130",
           "27.5,-130 27.5,-128 34.5,-128 34.5,-130"});
    const auto stay = pen.At();
    pen.Erase();
    pen.Oval(0, -40, 8);
    for (const double x : {-31., 31.}) pen.Rectangle(x - 3, -54, 6, 13);
    pen.Curve("-7,2! -7,-14 0,-22! 7,-14 7,2!");
    for (double x = -84; x < -46; x += 10) pen.Rectangle(x, -17, 4, 11);
    pen.Fill(Ink, .85);
}

void Palace(TPen& pen) {
    Mound(pen, -100, 100);
    Solid(pen, {"-100,3 -100,-36 -96,-42 -40,-42 -40,-50 0,-66 40,-50 40,-42 96,-42 100,-36 100,3",
                "-16,-58! -16,-76 0,-90 16,-76 16,-58!", "-100,-40 -100,-52 -82,-52 -82,-40",
                "82,-40 82,-52 100,-52 100,-40"});
    Banner(pen, 0, -88, -116);
    Windows(pen, -92, -46, 11, -32, 5, 11);
    Windows(pen, 47, 96, 11, -32, 5, 11);
    Windows(pen, -92, -46, 11, -14, 5, 10);
    Windows(pen, 47, 96, 11, -14, 5, 10);
    Windows(pen, -32, 34, 12, -42, 6, 38);
}

void Factory(TPen& pen) {
    Mound(pen, -96, 100);
    Solid(pen, {"-44,3 -44,-34 -22,-50 -22,-34 0,-50 0,-34 22,-50 22,-34 44,-50 44,-34 66,-50 66,3",
                "66,3 66,-22 98,-22 "
                "98,3",
                "-80,3 -76,-104 -66,-104 -62,3", "-58,3 -55,-84 -46,-84 -43,3",
                "-77.5,-104 -77.5,-108 -64.5,-108 "
                "-64.5,-104",
                "-56,-84 -56,-88 -45,-88 -45,-84"});
    Windows(pen, -36, 62, 11, -24, 6, 12);
    Windows(pen, 72, 94, 9, -14, 5, 7);
    Smoke(pen, -71, -114, 1.5);
    Smoke(pen, -50, -92, 1.1);
}

void Farm(TPen& pen) {
    Mound(pen, -84, 100);
    Solid(pen, {"-60,3 -60,-26 -64,-25 -50,-50 -6,-50 8,-25 4,-26 4,3", "-44,-48 -44,-60 -37,-60 -37,-48",
                "14,3 14,-18 10,-17 20,-34 50,-34 60,-17 56,-18 56,3"});
    Windows(pen, -52, -4, 15, -18, 6, 8);
    Windows(pen, 30, 36, 9, -14, 10, 17);
    for (double x = 62; x < 100; x += 9) pen.Rectangle(x - 1, -10, 2, 13);
    pen.Fill(Ink);
    Wires(pen, 1.4, {"58,-7 100,-6"});
}

void BareTree(TPen& pen) {
    Solid(pen, {"-16,5! -5,-4 -4,-16! 4,-16! 5,-4 17,5!"});
    Limb(pen, "0,2,9 -2,-34,6.5 3,-66,4.4 -4,-98,2.4 -8,-124,.8");
    Limb(pen, "-2,-40,4.4 -22,-66,2.8 -42,-78,1.6 -58,-96,.6");
    Limb(pen, "2,-58,4 24,-82,2.4 34,-104,1.2 50,-118,.5");
    Limb(pen, "-22,-66,2.2 -28,-92,1.2 -22,-112,.5");
    Limb(pen, "24,-82,1.8 46,-88,1 60,-84,.5");
    Limb(pen, "-1,-84,2.2 14,-108,1 16,-128,.5");
    Limb(pen, "-34,-74,1.4 -54,-72,.5");
}

void Palm(TPen& pen) {
    Limb(pen, "0,2,7 -5,-44,5 2,-92,3.6");
    for (const char* leaf :
         {"2,-92,1 -18,-108,6 -40,-96,.6", "2,-92,1 -8,-118,6 -26,-124,.6", "2,-92,1 14,-118,6 32,-120,.6",
          "2,-92,1 24,-106,6 42,-90,.6", "2,-92,1 -12,-86,6 -24,-70,.6", "2,-92,1 16,-88,6 24,-70,.6"})
        Limb(pen, leaf);
}

void Tents(TPen& pen) {
    Mound(pen, -100, 100);
    Solid(pen, {"-92,3 -64,-44 -60,-44 -34,3", "-30,3 4,-58 8,-58 42,3", "48,3 70,-38 74,-38 97,3"});
    Cuts(pen, 1.6, {"-62,-42 -70,3", "6,-56 -4,3", "72,-36 66,3"});
    Banner(pen, 6, -56, -84);
}

void Rocks(TPen& pen) {
    Solid(pen, {"-100,6 -90,-14 -76,-20 -66,-50 -54,-62 -44,-44 -34,-40 -24,-18 -8,-14 4,-28 14,-24 22,-8 40,6"});
    Cuts(pen, 1, {"-56,-58 -58,-30 -66,-12", "-40,-38 -40,-14", "8,-24 8,-8"});
}

void Telegraph(TPen& pen) {
    Wires(pen, 3.4, {"0,2 0,-120"});
    Wires(pen, 2.6, {"-18,-108 18,-108", "-14,-96 14,-96"});
    Wires(pen, 1.2, {"-16,-108 -16,-113", "-8,-108 -8,-113", "8,-108 8,-113", "16,-108 16,-113"});
}

void Bridge(TPen& pen) {
    Solid(pen, {"-100,10 -100,-24! -40,-33 0,-36 40,-33 100,-24! 100,10"});
    const auto stay = pen.At();
    pen.Erase();
    for (const double x : {-60., 0., 60.})
        pen.Curve(x == 0  ? "-26,12! -24,-10 0,-25 24,-10 26,12!"
                  : x < 0 ? "-84,12! "
                            "-80,-6 -60,-17 "
                            "-38,-8 -34,12!"
                          : "34,12! 38,-8 "
                            "60,-17 80,-6 "
                            "84,12!");
    pen.Fill(Ink);
}

// --- In halls

/// A clerk at his counter, with coins and a pair of scales.
void Counter(TPen& pen) {
    {
        const auto clerk = pen.At(34, -2, 1, 0, TPen::Flip::Yes);
        DrawTorso(pen, Hat::None);
        Limb(pen, "1,-71,7 9,-60,5.6 22,-52,4");
    }
    Solid(pen, {"-34,2 -34,-46 -40,-46 -40,-51 66,-51 66,-46 60,-46 60,2"});
    for (int stack = 0; stack < 4; ++stack)
        for (int coin = 0; coin < 5 - stack; ++coin) pen.Rectangle(-34 + stack * 11, -54.4 - coin * 3.4, 9, 2.6);
    pen.Fill(Ink);
    Solid(pen, {"46,-51! 42,-60 48,-66! 54,-66! 61,-60 58,-51!"});
    Cuts(pen, 1.4, {"-28,-40 54,-40 54,-6 -28,-6 -28,-40", "0,-40 0,-6", "27,-40 27,-6"});
}

/// A hand press, and the man who pulls its bar.
void PrintingPress(TPen& pen) {
    Solid(pen, {"-34,2 -34,-112 -42,-112 -42,-122 42,-122 42,-112 34,-112 34,2 24,2 24,-112 -24,-112 -24,2",
                "-70,-46 52,-46 52,-38 -70,-38", "-66,-38 -66,2 -60,2 -60,-38", "-22,-66 22,-66 22,-56 -22,-56",
                "-5,-112 5,-112 5,-66 -5,-66", "-72,-48 -98,-76 -95,-79 -66,-50"});
    Wires(pen, 4, {"2,-86 58,-80"});
    DrawMan(pen, {Hat::Cap, Legs::Striding, Arms::Carrying}, 70, .98);
}

void MapFrame(TPen& pen) {
    Wires(pen, 3.4, {"-80,-150 80,-150 80,-60 -80,-60 -80,-151.7"});
    Solid(pen, {"-86,-153 86,-153 86,-148 -86,-148", "-86,-62 86,-62 86,-57 -86,-57"});
}

/// A map on the wall: the coast, two armies, and the way round the enemy's flank.
void PlanOfBattle(TPen& pen) {
    MapFrame(pen);
    Solid(pen, {"-78,-62! -78,-92 -66,-84 -54,-88 -46,-74 -30,-72 -24,-62!", "-44,-118 -24,-118 -24,-109 -44,-109",
                "-44,-104 -24,-104 -24,-95 -44,-95", "38,-114 58,-114 58,-105 38,-105", "38,-100 58,-100 58,-91 38,-91",
                "36,-127 50,-118 49,-133"});
    Wires(pen, 3, {"-20,-115 -8,-130 12,-138 32,-134 44,-126"});
    Wires(pen, 1.2, {"4,-146 0,-128 10,-112 4,-96 14,-80 10,-62"});
}

/// The two halves of the world.
void WorldMap(TPen& pen) {
    MapFrame(pen);
    for (const double x : {-38., 38.}) pen.Oval(x, -105, 35);
    pen.Stroke(Ink, 2);
    for (const double x : {-38., 38.}) {
        pen.Oval(x, -105, 14, 35);
        pen.Poly({{x - 35, -105}, {x + 35, -105}});
    }
    pen.Stroke(Ink, .8);
    Solid(pen, {"-62,-122! -48,-130 -34,-126 -30,-114 -42,-108 -40,-96 -50,-88 -58,-104!",
                "-24,-100! -14,-104 -10,-94 -20,-84!",
                "18,-126! 36,-134 56,-124 60,-110 46,-106 42,-92 32,-90 26,-108!", "48,-92! 58,-94 56,-84 48,-82!"});
}

void Sheet(TPen& pen) {
    Solid(pen, {"-80,-150 80,-150 80,-60 -80,-60"});
}

/// A duke on his balcony, before the light of his hall.
void Balcony(TPen& pen) {
    Solid(pen, {"-70,4 -70,-128 -76,-128 -76,-138 76,-138 76,-128 70,-128 70,4"});
    {
        const auto stay = pen.At();
        pen.Erase();
        pen.Curve("-20,-54! -20,-104 0,-118 20,-104 20,-54!");
        for (const double x : {-58., 38.})
            for (const double y : {-110., -38.}) pen.Rectangle(x, y, 20, 34);
        pen.Fill(Ink, .95);
    }
    {
        const auto duke = pen.At(-2, -54, .46);
        DrawMan(pen, {Hat::Bicorne, Legs::Standing, Arms::Cheering});
    }
    Solid(pen, {"-34,-52 34,-52 34,-46 26,-46 22,-36 -22,-36 -26,-46 -34,-46", "-34,-70 34,-70 34,-67 -34,-67"});
    for (double x = -32; x <= 32; x += 8) pen.Rectangle(x - .8, -68, 1.6, 18);
    pen.Fill(Ink);
    Banner(pen, 0, -136, -158);
}

/// What the blight has left of the corn.
void Blight(TPen& pen) {
    for (double x = -96; x < 98; x += 7) {
        const double lean = std::sin(x * 3.7) * 7, tall = 26 + std::sin(x * 1.9) * 7;
        pen.Taper({{x, 4},
                   {x + lean * .4, -tall * .6},
                   {x + lean, -tall},
                   {x + lean + 6, -tall + 3},
                   {x + lean + 9, -tall + 10}},
                  2, 1, Ink);
        pen.Oval(x + lean + 9, -tall + 12, 2, 4.4);
        pen.Fill(Ink);
        pen.Taper({{x + lean * .3, -tall * .45}, {x - 6, -tall * .5}, {x - 10, -tall * .25}}, 1.6, .3, Ink);
    }
}

constexpr auto House = TFigure::House;

constexpr TFigure Table[] = {
    {"skyline", Town, 200, 100, House, 6},
    {"fort", Fort, 200, 112, House, 5},
    {"minster", Minster, 200, 136, House, 6},
    {"palace", Palace, 200, 120, House, 5},
    {"factory", Factory, 200, 130, House, 5},
    {"farm", Farm, 200, 64, House, 4.5},
    {"bare-tree", BareTree, 130, 130, House, 3},
    {"palm", Palm, 90, 128, House, 3.4},
    {"tents", Tents, 200, 90, House, 2.6},
    {"rocks", Rocks, 150, 66, House, 3},
    {"telegraph", Telegraph, 40, 122, House, 3},
    {"bridge", Bridge, 200, 46, House, 3},
    {"counter", Counter, 120, 104},
    {"printing-press", PrintingPress, 190, 126},
    {"plan-of-battle", PlanOfBattle, 172, 154, TFigure::Land, 3.2, Sheet},
    {"world-map", WorldMap, 172, 154, TFigure::Land, 3.2, Sheet},
    {"balcony", Balcony, 152, 158, House, 3},
    {"blight", Blight, 200, 40},
};

} // namespace

std::span<const TFigure> PlaceFigures() {
    return Table;
}

} // namespace paint
