// Silhouettes of ships and boats; the waterline is at y 0.
#include "makegame/pictures/kit/FigureTable.h"

namespace paint {

namespace {

/// Small round holes along a line, as portholes and gun ports.
void Ports(TPen& pen, double from, double to, double step, double y, double width) {
    const auto stay = pen.At();
    pen.Erase();
    for (double x = from; x < to; x += step) pen.Poly({{x, y}, {x + width, y}});
    pen.Stroke(Ink, width > 0 ? 2.4 : 2, .8);
}

struct TMast {
    double Place, Height;
};

/// Three square sails on each mast.
void Masts(TPen& pen, std::initializer_list<TMast> masts) {
    struct TSail {
        double Foot, Head, Width;
    };
    for (const auto& [x, tall] : masts) {
        pen.Poly({{x, -16}, {x, -tall - 7}});
        pen.Stroke(Ink, 1.5);
        pen.Poly({{x, -tall - 7}, {x + 13, -tall - 5}, {x, -tall - 3}}, Close::Yes);
        pen.Fill(Ink);
        for (const auto& [foot, head, w] : {TSail{.24, .50, 14}, TSail{.53, .77, 11.5}, TSail{.80, .97, 8}}) {
            const double a = -foot * tall, b = -head * tall, middle = (a + b) / 2;
            pen.Curve({{{x - w * .85, b}, true},
                       {{x + w * .85, b - 1}, true},
                       {{x + w + 2, middle}},
                       {{x + w, a}, true},
                       {{x + 1, a - 3}},
                       {{x - w, a}, true},
                       {{x - w + 2, middle}}});
            pen.Fill(Ink);
        }
    }
}

void Ironclad(TPen& pen) {
    Solid(pen, {"-78,-15 76,-17 75,-9 81,0 -72,0", "-34,-15 -34,-25 36,-25 36,-15", "20,-25 20,-36 33,-36 33,-25",
                "42,-16 44,-25 55,-25 58,-16", "-57,-15 -55,-23 -43,-23 -41,-15", "3,-25 2,-51 11,-51 12,-25",
                "-15,-25 -16,-51 -7,-51 -6,-25", "20,-56 31,-56 29,-51 22,-51", "-33,-50 -24,-50 -26,-46 -31,-46",
                "-29,-76 -43,-74 -29,-68"});
    Wires(pen, 2, {"55,-21 72,-24", "-55,-19 -72,-22", "25.5,-36 25.5,-84", "-28.5,-25 -28.5,-76"});
    Wires(pen, .7, {"76,-17 25.5,-80 -28.5,-72 -77,-15", "16,-68 35,-68", "-37,-62 -20,-62"});
    Cuts(pen, 1, {"-72,-5 75,-5", "2,-45 11,-45", "-16,-45 -7,-45", "23,-32 31,-32"});
    Ports(pen, -60, 66, 9, -11, 0);
    Smoke(pen, 5, -55, .9);
}

void Frigate(TPen& pen) {
    Solid(pen, {"-60,-23! -38,-18 10,-16 54,-21! 48,-9 42,0! -52,0!"});
    Wires(pen, 1.6, {"52,-20 80,-33"});
    Masts(pen, {{-33, 80}, {-1, 102}, {31, 90}});
    Solid(pen, {"43,-74! 76,-34! 50,-28! 50,-48", "-47,-54 -63,-60 -69,-29 -48,-26"});
    Ports(pen, -46, 44, 8, -10, 2);
}

void ShipOfTheLine(TPen& pen) {
    Solid(pen, {"-70,-40! -46,-30 8,-27 62,-34! 56,-14 48,0! -60,0! -66,-18"});
    Wires(pen, 1.8, {"60,-33 88,-48"});
    Masts(pen, {{-38, 92}, {-2, 116}, {34, 104}});
    Solid(pen, {"48,-88! 84,-50! 58,-40! 58,-60", "-53,-64 -72,-70 -78,-42 -54,-36"});
    Ports(pen, -54, 52, 8, -18, 2.4);
    Ports(pen, -50, 50, 8, -9, 2.4);
    Cuts(pen, .9, {"-64,-24 57,-23", "-62,-13.5 54,-13.5"});
}

void Privateer(TPen& pen) {
    Solid(pen, {"-58,-18! -30,-13 14,-12 58,-19! 50,-8 42,0! -50,0!"});
    Wires(pen, 1.6, {"56,-18 84,-26", "-20,-12 -26,-92", "18,-12 14,-96"});
    Solid(pen, {"-24,-20! -28,-74! -62,-62! -66,-22!", "17,-20! 13,-78! -14,-66! -19,-24!", "20,-88! 78,-28! 28,-22!",
                "-27,-80 -48,-68 -28,-76", "14,-96 26,-93 14,-90"});
    Ports(pen, -38, 36, 12, -8, 2);
}

void PaddleSteamer(TPen& pen) {
    Solid(pen, {"-76,-14 -20,-12 40,-13 80,-19 74,-8 66,0 -66,0", "-44,-13 -44,-21 34,-21 36,-13",
                "8,-21 6,-48 16,-48 16,-21", "-10,-21 -12,-48 -2,-48 -2,-21",
                "-26,-12! -24,-26 -14,-32 2,-32 12,-26 14,-12!"});
    Wires(pen, 1.4, {"48,-14 44,-66", "-54,-14 -58,-62"});
    Wires(pen, .7, {"78,-18 44,-62 -58,-58 -76,-14"});
    Cuts(pen, 1, {"-6,-30 -6,-14", "-18,-28 -8,-14", "6,-28 -4,-14", "-70,-5 72,-6"});
    Smoke(pen, 10, -52, .9);
}

void TransportShip(TPen& pen) {
    Solid(pen, {"-78,-24 74,-26 78,-28 70,-10 62,0 -66,0 -74,-10", "-36,-24 -36,-36 38,-36 38,-24",
                "-4,-36 -6,-64 8,-64 8,-36"});
    Wires(pen, 1.6, {"50,-26 50,-84", "-52,-24 -52,-80"});
    Wires(pen, 1.2, {"50,-70 28,-40", "50,-70 70,-36", "-52,-66 -74,-34", "-52,-66 -32,-40"});
    Wires(pen, .7, {"77,-27 50,-80 -52,-76 -78,-24"});
    Ports(pen, -62, 64, 9, -17, 0);
    Ports(pen, -30, 34, 8, -30, 0);
    Cuts(pen, 1, {"-72,-9 68,-9", "-6,-57 8,-57"});
    Smoke(pen, 0, -68, .9);
}

void Merchantman(TPen& pen) {
    Solid(pen, {"-62,-30! -40,-23 10,-21 58,-29! 56,-12 44,0! -50,0! -60,-14"});
    Wires(pen, 1.6, {"56,-28 80,-40"});
    Masts(pen, {{-2, 92}, {32, 84}});
    Solid(pen, {"-34,-26! -38,-78! -64,-66! -68,-32!", "46,-70! 76,-42! 54,-34! 54,-50"});
    Wires(pen, 1.5, {"-34,-22 -40,-88"});
    Cuts(pen, 1.2, {"-58,-15 54,-14"});
}

void Gunboat(TPen& pen) {
    Solid(pen, {"-56,-13 54,-15 58,-17 50,-5 46,0 -50,0", "-22,-13 -22,-28 8,-28 10,-13",
                "-12,-28 -13,-52 -4,-52 -4,-28", "24,-15 26,-24 38,-24 40,-15"});
    Limb(pen, "32,-21,5 62,-28,3");
    Wires(pen, 1.6, {"2,-28 2,-66"});
    Solid(pen, {"2,-66 -14,-62 2,-58"});
    Cuts(pen, 1, {"-50,-5 50,-6", "-18,-22 -14,-22", "-8,-22 -4,-22"});
    Smoke(pen, -9, -56, .8);
}

void Submarine(TPen& pen) {
    Solid(pen, {"-78,-4! -60,-13 -10,-17 44,-16 76,-8 82,-2! 60,0! -70,0!", "-12,-15 -8,-36 14,-36 18,-15",
                "-78,-4 -84,-16 -72,-14 -66,-6"});
    Wires(pen, 1.8, {"4,-36 4,-54 10,-54"});
    Wires(pen, .7, {"80,-4 8,-42 -76,-12"});
    Cuts(pen, 1, {"-10,-28 16,-28", "-60,-7 70,-6"});
    Limb(pen, "34,-18,3 54,-22,2");
}

void Barge(TPen& pen) {
    Solid(pen, {"-78,-18! -60,-10 60,-10 78,-20! 66,0! -66,0!", "-44,-10 -44,-26 -20,-26 -20,-10",
                "-16,-10 -16,-30 8,-30 8,-10", "12,-10 12,-24 36,-24 36,-10"});
    Wires(pen, 2, {"52,-10 56,-74"});
    Solid(pen, {"56,-70! 22,-60 20,-34 54,-30!"});
    Cuts(pen, 1, {"-44,-18 -20,-18", "-4,-30 -4,-10", "12,-17 36,-17"});
}

/// Half under water, and leaning over.
void Wreck(TPen& pen) {
    const auto over = pen.At(0, 6, 1, -.3);
    Solid(pen, {"-60,-24! -38,-18 10,-16 54,-21! 48,-4 40,20! -52,20!"});
    Wires(pen, 2,
          {"-30,-16 -32,-62", "2,-16 0,-92", "32,-16 32,-44", "-48,-46 -14,-50", "-20,-50 20,-54", "-14,-76 14,-78"});
    Wires(pen, .8, {"0,-90 54,-21", "0,-90 -60,-24", "-32,-60 -58,-24"});
    Solid(pen, {"-18,-52! 18,-55! 12,-42 16,-30! 2,-36 -14,-28!"});
}

/// With furled sails.
void Anchored(TPen& pen) {
    Solid(pen, {"-62,-28! -40,-21 10,-19 58,-27! 54,-10 44,0! -50,0! -60,-12"});
    Wires(pen, 1.6, {"56,-26 84,-40", "-34,-20 -35,-88", "-2,-20 -2,-104", "32,-20 32,-94"});
    for (const double x : {-34.5, -2., 32.}) {
        const double top = x == -2 ? 1 : .88;
        for (const auto& [height, reach] : {TPoint{42, 17}, {66, 14}, {86, 10}}) {
            pen.Poly({{x - reach, -height * top}, {x + reach, -height * top - 1}});
            pen.Stroke(Ink, 3.4);
        }
    }
    Wires(pen, .7,
          {"84,-40 32,-92 -2,-102 -35,-86 -62,-28", "-2,-102 18,-22", "-2,-102 -20,-22", "32,-92 50,-25",
           "32,-92 16,-22", "-35,-86 -20,-22", "-35,-86 -50,-24"});
    Cuts(pen, 1.2, {"-58,-13 54,-12"});
}

constexpr TFigure Table[] = {
    {"ironclad", Ironclad, 162, 86, TFigure::Water, 3},
    {"frigate", Frigate, 158, 110, TFigure::Water, 3},
    {"ship-of-the-line", ShipOfTheLine, 176, 124, TFigure::Water, 3},
    {"privateer", Privateer, 156, 98, TFigure::Water, 3},
    {"paddle-steamer", PaddleSteamer, 162, 70, TFigure::Water, 3},
    {"transport-ship", TransportShip, 160, 86, TFigure::Water, 3},
    {"merchantman", Merchantman, 154, 100, TFigure::Water, 3},
    {"gunboat", Gunboat, 122, 68, TFigure::Water, 3},
    {"submarine", Submarine, 170, 56, TFigure::Water, 3},
    {"barge", Barge, 160, 76, TFigure::Water, 3},
    {"wreck", Wreck, 150, 100, TFigure::Water, 3},
    {"anchored", Anchored, 160, 108, TFigure::Water, 3},
};

} // namespace

std::span<const TFigure> ShipFigures() {
    return Table;
}

} // namespace paint
