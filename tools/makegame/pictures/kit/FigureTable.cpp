// The silhouettes: what each is made of.
#include "makegame/pictures/kit/FigureTable.h"

#include "makegame/pictures/kit/Figures.h"

namespace paint {

namespace {

using Flip = TPen::Flip;

enum class Hat { Shako, Bicorne };
enum class Pose { Marching, Standing };

void Torso(TPen& pen, Hat hat) {
    Solid(pen, {"-2,-88! 6,-88 7,-85 8.3,-82.5! 6.6,-81.5 6,-78.5 3,-77 3,-74! -3,-75! -3.5,-82",
                "-4,-77! 3,-77 7.5,-71 8,-63 5.5,-54 8.5,-41! -9,-39! -5.5,-54 -7,-68"});
    if (hat == Hat::Bicorne)
        Solid(pen, {"-13,-84! -6,-91 1,-98 8,-92 15,-85! 1,-87", "0,-97! -4,-103 -12,-101! -6,-98"});
    else
        Solid(pen, {"-4,-86 -3,-98 6.5,-97 6.6,-88.5 11.5,-86", "4,-97! 4,-102 6,-104 7,-101"});
    Cuts(pen, 1.2, {"-5.5,-54 5.5,-54", "-2,-75 6,-57"});
}

void Soldier(TPen& pen, Pose pose) {
    if (pose == Pose::Marching) {
        Limb(pen, "2,-46,11 11,-26,7.5 13.5,-17,7 17,-5,4.4");
        Limb(pen, "-2,-46,11 -5,-25,7.5 -11,-17,7 -19,-8,4.4");
        Solid(pen, {"14,-6 20,-6 26.5,-5.5 26,-3 15,0", "-22,-9 -17,-10 -15,-3 -10,-1.5 -10.5,0 -17,0"});
    } else {
        Limb(pen, "2,-46,11 5,-25,7.5 5,-16,7 6,-4,4.6");
        Limb(pen, "-2,-46,11 -5,-25,7.5 -7,-16,7 -9,-4,4.6");
        Solid(pen, {"3,-5 9,-4 15,-1.5 15,0 3,0", "-12,-5 -6,-4 -1,-1.5 -1,0 -12,0"});
    }
    Torso(pen, Hat::Shako);
    if (pose == Pose::Marching) {
        Solid(pen, {"-7,-74! -15,-74! -16.5,-66 -15,-58! -6,-58!", "-12,-53 -6,-53 -7,-45 -13,-46"});
        pen.Oval(-11, -77.5, 4.6, 3.4);
        pen.Fill(Ink);
        Limb(pen, "1,-71,7 5,-58,5.6 16,-60,4");
        Limb(pen, "19,-55,5 13,-67,3 -8,-108,1.8");
        Limb(pen, "-8,-108,1.3 -15,-122,.5");
        Cuts(pen, .9, {"-7.5,-73 -7,-60"});
    } else {
        Limb(pen, "1,-71,7 9,-61,5.6 19,-66,4");
        Limb(pen, "20,0,1.8 20,-100,1.8");
        Limb(pen, "20,-100,5 20,-110,5");
    }
}

void Horse(TPen& pen) {
    Solid(pen, {"-40,-62 -28,-69 -10,-65 6,-66 16,-72 26,-86 38,-95 44,-96! 46,-103! 49,-95! 55,-88 64,-75 65,-70 "
                "60,-68 52,-75 44,-79! 39,-69 35,-57 31,-46 20,-39 0,-38 -16,-43 -32,-44 -42,-52",
                "-37,-66! -48,-68 -57,-60 -61,-46 -69,-32! -57,-37 -50,-48 -46,-59 -39,-60!",
                "42,-97! 30,-95 22,-87! 23,-85! 14,-77! 15,-75! 7,-67! 24,-72!"});
    Limb(pen, "25,-50,14 36,-42,8 47,-37,5.2 46,-27,3.2 44,-20,4.2 41,-16,5");
    Limb(pen, "20,-48,14 18,-33,7 16,-23,5 14,-13,3.2 13,-7,4.2 15,-2.5,5");
    Limb(pen, "-31,-55,21 -35,-39,11 -46,-28,5.6 -50,-17,3.4 -53,-8,4.2 -52,-2.5,5");
    Limb(pen, "-26,-53,20 -18,-39,11 -22,-26,5.6 -15,-17,3.4 -10,-11,4.2 -6,-8,5");
    Wires(pen, .8, {"60,-71 42,-72 18,-78"});
}

void Rider(TPen& pen, Hat hat) {
    Horse(pen);
    {
        const auto stay = pen.At(1, -26, .92);
        Torso(pen, hat);
        if (hat == Hat::Bicorne) {
            Limb(pen, "1,-71,7 14,-72,5.6 27,-79,4");
            Limb(pen, "27,-79,2.2 42,-93,2 50,-106,.8");
        } else {
            Limb(pen, "1,-71,7 6,-59,5.6 18,-60,4");
            Limb(pen, "12,-20,1.8 27,-128,1.5");
            Solid(pen, {"26,-123 5,-123 13,-117 4,-112 24.5,-111"});
        }
    }
    Limb(pen, "2,-66,10 13,-52,7 9,-34,5 15,-32,3");
    Cuts(pen, 1.1, {"8,-66 17,-53 13,-39", "-3,-62 8,-51 6,-39", "-12,-64 -13,-48 6,-47"});
}

void Gun(TPen& pen) {
    Limb(pen, "-6,-39,12 24,-45,9.5 56,-51,6.5");
    Limb(pen, "55,-51,8.5 57,-51.4,8.5");
    Limb(pen, "-16,-37,4.5 -10,-38,3");
    Solid(pen, {"14,-38 8,-24 -44,0 -56,0 -56,-4 -46,-6 -4,-36"});
    Cuts(pen, 1, {"30,-48 51,-52"});
    Wheel(pen, 10, -25, 24);
}

void Battery(TPen& pen) {
    {
        const auto stay = pen.At(14, 0, 1.08);
        Gun(pen);
    }
    const auto stay = pen.At(-52, 0, .84);
    Soldier(pen, Pose::Standing);
}

void Wagon(TPen& pen) {
    Solid(pen, {"-46,-44! -52,-84! -26,-81 0,-80 24,-81 48,-85! 43,-44!", "-48,-44 46,-44 42,-26 -44,-26"});
    Cuts(pen, 1.3, {"-46,-45 44,-45", "-28,-79 -26,-47", "-3,-78 -3,-47", "22,-79 20,-47"});
    Wires(pen, 2.4, {"40,-27 70,-22"});
    Wheel(pen, -26, -21, 20);
    Wheel(pen, 28, -17, 16, 10);
}

/// Small round holes along a line, as portholes and gun ports.
void Ports(TPen& pen, double from, double to, double step, double y, double width) {
    const auto stay = pen.At();
    pen.Erase();
    for (double x = from; x < to; x += step) pen.Poly({{x, y}, {x + width, y}});
    pen.Stroke(Ink, width > 0 ? 2.4 : 2, .8);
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

struct TMast {
    double Place, Height;
};

void Sails(TPen& pen, std::initializer_list<TMast> masts) {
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

void Frigate(TPen& pen) {
    Solid(pen, {"-60,-23! -38,-18 10,-16 54,-21! 48,-9 42,0! -52,0!"});
    Wires(pen, 1.6, {"52,-20 80,-33"});
    Sails(pen, {{-33, 80}, {-1, 102}, {31, 90}});
    Solid(pen, {"43,-74! 76,-34! 50,-28! 50,-48", "-47,-54 -63,-60 -69,-29 -48,-26"});
    Ports(pen, -46, 44, 8, -10, 2);
}

void Biplane(TPen& pen) {
    const auto stay = pen.At(0, -42, 1, -.14);
    Solid(pen, {"52,-6! 53,0 50,8! 20,10 -58,2! -58,-2! -4,-8! 4,-4 12,-8! 34,-9",
                "-44,-2! -52,-18 -61,-21 -66,-12 -63,4! -56,2", "-6,-29! 20,-36 46,-36 50,-32! 20,-29",
                "-10,15! 14,8 38,8 42,12! 14,15"});
    pen.Oval(4, -11, 3.8);
    pen.Oval(34, 28, 7);
    pen.Oval(57, 0, 1.6, 22);
    pen.Fill(Ink);
    Wires(pen, 1.8, {"12,-30 7,10", "40,-32 34,10", "24,11 34,28 42,9", "-52,2 -57,9"});
    Wires(pen, .7, {"12,-30 34,10", "40,-32 7,10"});
    Cuts(pen, 1.2, {"44,-7 44,7", "-56,-16 -55,0", "-6,10 14,7 38,7"});
    Cuts(pen, 7, {"-20,-.5 -20,-.5"});
}

void Engine(TPen& pen) {
    Solid(pen, {"-56,-22 -56,-66 -61,-67 -60,-71 -24,-71 -23,-67 -28,-66 -28,-56 44,-56 48,-45 44,-30 52,-26 66,-4 "
                "46,-4 44,-20",
                "29,-56 30,-72 26,-79 42,-79 38,-72 39,-56", "-6,-56! -5,-64 1,-67 7,-64 8,-56!"});
    Cuts(pen, 1.1, {"-12,-55 -12,-36", "14,-55 14,-36", "-27,-33 43,-33"});
    Cuts(pen, 10, {"-45,-57 -39,-57"});
    Wheel(pen, -36, -18, 17);
    Wheel(pen, 2, -18, 17);
    Wheel(pen, 34, -10, 9, 8);
    Wires(pen, 2.6, {"-30,-12 8,-12 34,-24"});
    Smoke(pen, 32, -84);
}

void Infantry(TPen& pen) {
    for (const double x : {-38, -2, 34}) {
        const auto stay = pen.At(x);
        Soldier(pen, Pose::Marching);
    }
}

void Marksman(TPen& pen) {
    Limb(pen, "2,-46,11 12,-27,7.5 13,-17,7 13,-4,4.6");
    Limb(pen, "-2,-46,11 -9,-26,7.5 -14,-17,7 -20,-4,4.6");
    Solid(pen, {"10,-5 16,-4 22,-1.5 22,0 10,0", "-23,-5 -17,-4 -12,-1.5 -12,0 -23,0"});
    {
        const auto hip = pen.At(0, -44, 1, .13);
        const auto back = pen.At(0, 44);
        Torso(pen, Hat::Shako);
    }
    Limb(pen, "5,-71,7 17,-64,5.4 28,-73,4");
    Limb(pen, "7,-73,5.5 19,-76,3 58,-79,1.7");
}

void Skirmishers(TPen& pen) {
    for (const double x : {-36, 2}) {
        const auto stay = pen.At(x, 0, x > 0 ? 1 : .9);
        Marksman(pen);
    }
}

constexpr TFigure Table[] = {
    {"infantry", Infantry, 124, 122},
    {"light-foot", Skirmishers, 124, 108},
    {"cavalry", [](TPen& pen) { Rider(pen, Hat::Shako); }, 140, 144},
    {"staff", [](TPen& pen) { Rider(pen, Hat::Bicorne); }, 140, 126},
    {"guns", Battery, 150, 96},
    {"wagons", Wagon, 132, 88},
    {"train", Engine, 132, 104},
    {"ironclad", Ironclad, 162, 86, TFigure::Water},
    {"frigate", Frigate, 158, 110, TFigure::Water},
    {"aircraft", Biplane, 134, 86, TFigure::Air},
};

} // namespace

std::span<const TFigure> Figures() {
    return Table;
}

} // namespace paint
