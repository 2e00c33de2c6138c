// Silhouettes of horsemen, guns, wagons, trains and cars.
#include "makegame/pictures/kit/FigureTable.h"

namespace paint {

namespace {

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

enum class Weapon { Lance, Sabre, Straight };

void Rider(TPen& pen, Hat hat, Weapon weapon) {
    Horse(pen);
    {
        const auto stay = pen.At(1, -26, .92);
        DrawTorso(pen, hat);
        if (weapon == Weapon::Sabre) {
            Limb(pen, "1,-71,7 14,-72,5.6 27,-79,4");
            Limb(pen, "27,-79,2.2 42,-93,2 50,-106,.8");
        } else if (weapon == Weapon::Straight) {
            Limb(pen, "1,-71,7 14,-68,5.6 28,-72,4");
            Limb(pen, "27,-72,2.4 78,-82,.8");
        } else {
            Limb(pen, "1,-71,7 6,-59,5.6 18,-60,4");
            Limb(pen, "12,-20,1.8 27,-128,1.5");
            Solid(pen, {"26,-123 5,-123 13,-117 4,-112 24.5,-111"});
        }
    }
    Limb(pen, "2,-66,10 13,-52,7 9,-34,5 15,-32,3");
    Cuts(pen, 1.1, {"8,-66 17,-53 13,-39", "-3,-62 8,-51 6,-39", "-12,-64 -13,-48 6,-47"});
}

void Lancer(TPen& pen) {
    Rider(pen, Hat::Shako, Weapon::Lance);
}

void Hussar(TPen& pen) {
    Rider(pen, Hat::Bearskin, Weapon::Sabre);
}

void Cuirassier(TPen& pen) {
    Rider(pen, Hat::Crest, Weapon::Straight);
}

void Officer(TPen& pen) {
    Rider(pen, Hat::Bicorne, Weapon::Sabre);
}

void ArmyStaff(TPen& pen) {
    DrawMan(pen, {Hat::Shako, Legs::Standing, Arms::Standard}, -44, .9);
    const auto stay = pen.At(18, 0, .94);
    Officer(pen);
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
    DrawMan(pen, {Hat::Shako, Legs::Standing, Arms::Pole}, -52, .84);
}

void SiegeGun(TPen& pen) {
    Limb(pen, "-14,-34,30 18,-62,26 32,-75,23");
    Limb(pen, "30,-73,27 33,-76,27");
    Solid(pen, {"-46,-4 -40,-26 -20,-30 -6,-46 18,-40 34,-24 40,-4"});
    Cuts(pen, 1.4, {"-36,-14 32,-14", "-2,-40 -8,-16"});
    Wheel(pen, -26, -13, 12, 8);
    Wheel(pen, 22, -13, 12, 8);
    for (const TPoint ball : {TPoint{54, -6}, {66, -6}, {60, -16}}) {
        pen.Oval(ball.X, ball.Y, 6);
        pen.Fill(Ink);
    }
    DrawMan(pen, {Hat::Shako, Legs::Standing, Arms::Pole}, -64, .76);
}

void CoastalGun(TPen& pen) {
    Limb(pen, "-20,-58,17 20,-62,14 66,-67,10");
    Limb(pen, "64,-67,13 67,-67.2,13");
    Solid(pen, {"-34,-34 -20,-56 8,-58 14,-34", "-70,0 -70,-34 24,-34 24,-24 34,-24 34,-34 58,-34 64,0"});
    Cuts(pen, 1.1,
         {"-70,-24 24,-24", "-68,-12 60,-12", "-50,-34 -50,-24", "-24,-34 -24,-24", "2,-34 2,-24", "-38,-24 -38,-12",
          "-10,-24 -10,-12", "18,-24 18,-12", "44,-24 44,-12", "-54,-12 -54,0", "-26,-12 -26,0", "6,-12 6,0",
          "32,-12 32,0"});
}

void Wagon(TPen& pen) {
    Solid(pen, {"-46,-44! -52,-84! -26,-81 0,-80 24,-81 48,-85! 43,-44!", "-48,-44 46,-44 42,-26 -44,-26"});
    Cuts(pen, 1.3, {"-46,-45 44,-45", "-28,-79 -26,-47", "-3,-78 -3,-47", "22,-79 20,-47"});
    Wires(pen, 2.4, {"40,-27 70,-22"});
    Wheel(pen, -26, -21, 20);
    Wheel(pen, 28, -17, 16, 10);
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

void ArmouredTrain(TPen& pen) {
    {
        const auto stay = pen.At(42, 0, .68);
        Engine(pen);
    }
    Solid(pen, {"-92,-12 -92,-38 -84,-46 -8,-46 -2,-38 -2,-12", "-66,-46 -62,-60 -34,-60 -30,-46"});
    Limb(pen, "-38,-54,6 -6,-60,4");
    Cuts(pen, 1.1, {"-90,-36 -4,-36", "-90,-24 -4,-24"});
    Cuts(pen, 2.6, {"-80,-30 -76,-30", "-64,-30 -60,-30", "-48,-30 -44,-30", "-32,-30 -28,-30", "-16,-30 -12,-30"});
    for (const double x : {-78, -60, -34, -16}) Wheel(pen, x, -7, 6.5, 6);
}

void ArmouredCar(TPen& pen) {
    Solid(pen, {"-62,-20 -60,-46 -40,-52 24,-52 34,-42 60,-38 64,-20", "-28,-52 -24,-72 14,-72 18,-52"});
    Limb(pen, "12,-63,5 46,-66,3");
    Cuts(pen, 1.2, {"-60,-38 34,-40 60,-36", "-40,-50 -40,-22", "24,-50 26,-22"});
    Cuts(pen, 3, {"38,-46 46,-44", "-12,-64 -2,-64"});
    Wheel(pen, -36, -16, 15, 8);
    Wheel(pen, 40, -16, 15, 8);
}

void Explorers(TPen& pen) {
    {
        const auto mule = pen.At(-30, 0, .78);
        Horse(pen);
        Solid(pen, {"-34,-64! -30,-88 -4,-92 14,-80 12,-58! -10,-48"});
        Cuts(pen, 1.6, {"-22,-88 -16,-52", "0,-90 2,-52"});
    }
    DrawMan(pen, {Hat::Pith, Legs::Marching, Arms::Pole}, 44, .96);
}

constexpr TFigure Table[] = {
    {"horse", Horse, 146, 108},
    {"cavalry", Lancer, 140, 144},
    {"hussars", Hussar, 140, 128},
    {"cuirassiers", Cuirassier, 150, 126},
    {"staff", Officer, 140, 126},
    {"army-staff", ArmyStaff, 160, 126},
    {"guns", Battery, 150, 96},
    {"siege-guns", SiegeGun, 150, 92},
    {"coastal-guns", CoastalGun, 144, 78},
    {"wagons", Wagon, 132, 88},
    {"train", Engine, 132, 104},
    {"armoured-train", ArmouredTrain, 186, 84},
    {"armoured-cars", ArmouredCar, 134, 76},
    {"explorers", Explorers, 150, 112},
};

} // namespace

std::span<const TFigure> MountedFigures() {
    return Table;
}

} // namespace paint
