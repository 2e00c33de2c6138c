// Silhouettes of men on foot: hats, legs and arms, and the troops that are put together from them.
#include "makegame/pictures/kit/FigureTable.h"

namespace paint {

namespace {

void DrawHat(TPen& pen, Hat hat) {
    switch (hat) {
    case Hat::Shako: return Solid(pen, {"-4,-86 -3,-98 6.5,-97 6.6,-88.5 11.5,-86", "4,-97! 4,-102 6,-104 7,-101"});
    case Hat::Bicorne:
        return Solid(pen, {"-13,-84! -6,-91 1,-98 8,-92 15,-85! 1,-87", "0,-97! -4,-103 -12,-101! -6,-98"});
    case Hat::Bearskin:
        Solid(pen, {"-6,-84! -8,-96 -5,-106 2,-109 8,-105 10,-94 8.5,-85! 2,-87"});
        return Cuts(pen, 1, {"9,-95 6,-103"});
    case Hat::Kepi: return Solid(pen, {"-4.6,-85.5 -3.6,-94 4,-95.5 7.2,-89 12.5,-86.6 11.5,-85 5,-86.5"});
    case Hat::Pith: return Solid(pen, {"-11,-82.5! -6.5,-88 -4.5,-95 1.5,-98.5 7,-95 9,-88.5 15,-84.5! 4,-86.5"});
    case Hat::Slouch: return Solid(pen, {"-12,-85.5! -5.5,-89 -4,-95.5 1.5,-96.5 6.5,-94.5 7.5,-89 15.5,-88! 3,-84.5"});
    case Hat::Cap: return Solid(pen, {"-6,-86! -8,-91 -2,-94 6,-94.5 10.5,-91.5 8,-88! 12.5,-86.4 5,-86"});
    case Hat::Crest:
        return Solid(pen, {"-5,-83! -5.5,-91 0,-95.5 6,-93 8,-87! 12,-85.5 2,-86.5",
                           "-13,-72! -14,-86 -9,-98 2,-103 9,-98! 0,-97 -7,-89 -7,-78!"});
    case Hat::Feathers:
        return Solid(pen, {"-5,-84 -5,-89 8,-89 8,-86", "-3,-88! -16,-98 -15,-103! -6,-98 0,-88!",
                           "-1,-88! -7,-108 -3,-110! 1,-100 3,-88!", "2,-88! 6,-108 10,-107! 9,-97 6,-88!"});
    case Hat::Sailor:
        return Solid(pen, {"-7,-88! -6,-92.5 1,-94 8,-92.5 9,-88.5! 1,-86.5", "-5,-88 -15,-82 -13,-87 -6,-90"});
    case Hat::TopHat: return Solid(pen, {"-9,-87.5! -4.5,-88! -5.5,-102! 7.5,-102! 6.5,-88! 12,-87! 2,-85.5"});
    case Hat::None: return Solid(pen, {"-5,-80! -6.4,-88 -3,-94 3,-95 7.4,-91 7,-86! 0,-84"});
    }
}

void DrawLegs(TPen& pen, Legs legs) {
    switch (legs) {
    case Legs::Marching:
        Limb(pen, "2,-46,11 11,-26,7.5 13.5,-17,7 17,-5,4.4");
        Limb(pen, "-2,-46,11 -5,-25,7.5 -11,-17,7 -19,-8,4.4");
        return Solid(pen, {"14,-6 20,-6 26.5,-5.5 26,-3 15,0", "-22,-9 -17,-10 -15,-3 -10,-1.5 -10.5,0 -17,0"});
    case Legs::Standing:
        Limb(pen, "2,-46,11 5,-25,7.5 5,-16,7 6,-4,4.6");
        Limb(pen, "-2,-46,11 -5,-25,7.5 -7,-16,7 -9,-4,4.6");
        return Solid(pen, {"3,-5 9,-4 15,-1.5 15,0 3,0", "-12,-5 -6,-4 -1,-1.5 -1,0 -12,0"});
    case Legs::Striding:
        Limb(pen, "2,-46,11 12,-27,7.5 13,-17,7 13,-4,4.6");
        Limb(pen, "-2,-46,11 -9,-26,7.5 -14,-17,7 -20,-4,4.6");
        return Solid(pen, {"10,-5 16,-4 22,-1.5 22,0 10,0", "-23,-5 -17,-4 -12,-1.5 -12,0 -23,0"});
    case Legs::Kneeling:
        Limb(pen, "2,-24,12 18,-26,8.5 18,-12,7 17,-4,4.6");
        Limb(pen, "-2,-24,12 -5,-6,8 -16,-4,6 -25,-4,4.4");
        return Solid(pen, {"14,-5 20,-4 26,-1.5 26,0 14,0", "-24,-7 -29,-8 -30,0 -26,0"});
    }
}

void WhiteCloth(TPen& pen) {
    Solid(pen, {"21,-134! 36,-139 50,-131 66,-135! 63,-120 66,-102! 50,-98 36,-106 20,-101!"});
}

void DrawArms(TPen& pen, Arms arms) {
    switch (arms) {
    case Arms::Shouldered:
        Solid(pen, {"-7,-74! -15,-74! -16.5,-66 -15,-58! -6,-58!", "-12,-53 -6,-53 -7,-45 -13,-46"});
        pen.Oval(-11, -77.5, 4.6, 3.4);
        pen.Fill(Ink);
        Limb(pen, "1,-71,7 5,-58,5.6 16,-60,4");
        Limb(pen, "19,-55,5 13,-67,3 -8,-108,1.8");
        Limb(pen, "-8,-108,1.3 -15,-122,.5");
        return Cuts(pen, .9, {"-7.5,-73 -7,-60"});
    case Arms::Pole:
        Limb(pen, "1,-71,7 9,-61,5.6 19,-66,4");
        Limb(pen, "20,0,1.8 20,-100,1.8");
        return Limb(pen, "20,-100,5 20,-110,5");
    case Arms::Grounded:
        Limb(pen, "1,-71,7 9,-61,5.6 19,-66,4");
        Limb(pen, "20,0,3.4 20,-24,2.6 20,-76,2");
        return Limb(pen, "20,-76,1.3 20,-98,.6");
    case Arms::Firing: Limb(pen, "5,-71,7 17,-64,5.4 28,-73,4"); return Limb(pen, "7,-73,5.5 19,-76,3 58,-79,1.7");
    case Arms::Charging:
        Limb(pen, "1,-71,7 6,-58,5.6 17,-56,4");
        Limb(pen, "-8,-50,5 8,-55,3.2 46,-66,1.8");
        return Limb(pen, "46,-66,1.3 62,-71,.5");
    case Arms::Spear:
        Limb(pen, "1,-71,7 10,-80,5.6 17,-90,4");
        Limb(pen, "-22,-76,1.6 50,-103,1.6");
        Solid(pen, {"48,-105 62,-108 50,-100", "6,-74! 20,-72 24,-56 16,-38 5,-40! 10,-56"});
        return Cuts(pen, 1.2, {"13,-70 17,-56 12,-43"});
    case Arms::Spade:
        Limb(pen, "2,-70,7 12,-56,5.6 22,-46,4");
        Limb(pen, "0,-70,6.5 8,-50,5.2 16,-38,4");
        Limb(pen, "12,-62,2.4 31,-18,2.4");
        return Solid(pen, {"25,-22 35,-26 42,-8 37,0 31,-2"});
    case Arms::Torch:
        Limb(pen, "1,-71,7 12,-78,5.6 20,-92,4");
        Limb(pen, "18,-84,2.6 24,-104,3");
        Solid(pen, {"19,-103! 17,-114 24,-128! 27,-117 32,-119! 32,-108 28,-102!"});
        return Limb(pen, "-4,-56,4 -30,-40,2");
    case Arms::Standard:
        Limb(pen, "1,-71,7 8,-62,5.6 17,-68,4");
        Limb(pen, "14,-44,2 20,-134,2");
        Solid(pen, {"20,-132! 2,-136 -14,-129 -32,-133! -29,-118 -33,-103! -14,-99 2,-106 18,-102!"});
        return Cuts(pen, 1.2, {"-28,-128 -14,-124 4,-131 17,-127", "-28,-108 -14,-104 4,-111 16,-107"});
    case Arms::Telescope: Limb(pen, "2,-71,7 14,-70,5.6 18,-80,4"); return Limb(pen, "8,-82,3 22,-84,3.6 36,-86.5,5");
    case Arms::Sword: Limb(pen, "1,-71,7 14,-72,5.6 27,-79,4"); return Limb(pen, "27,-79,2.2 42,-93,2 50,-106,.8");
    case Arms::Carrying: Limb(pen, "1,-71,7 12,-76,5.6 12,-88,4"); return;
    case Arms::Cheering: Limb(pen, "1,-71,7 16,-80,5.4 23,-101,3.8"); return Limb(pen, "-3,-71,6 -13,-62,5 -12,-50,4");
    case Arms::Scythe:
        Limb(pen, "1,-71,7 9,-61,5.6 19,-66,4");
        Limb(pen, "16,-20,2.4 21,-66,2.2 24,-118,2");
        return Solid(pen, {"23,-118! 4,-122 -18,-112 -30,-98! -14,-108 4,-113 24,-111!"});
    case Arms::Truce:
        Limb(pen, "1,-71,7 9,-61,5.6 19,-66,4");
        Limb(pen, "18,-34,2 21,-134,2");
        WhiteCloth(pen);
        {
            const auto stay = pen.At();
            pen.Erase();
            pen.Curve("23,-131! 36,-136 50,-128 63,-132! 60,-120 63,-104! 50,-101 36,-109 23,-104!");
            return pen.Fill(Ink);
        }
    case Arms::Pointing: Limb(pen, "1,-71,7 14,-76,5.6 28,-84,3.6"); return Limb(pen, "26,-83,1.8 62,-104,1");
    case Arms::None: return Limb(pen, "1,-71,7 5,-57,5.6 6,-45,4");
    }
}

void Row(TPen& pen, const TMan& man, std::initializer_list<double> places) {
    for (const double x : places) DrawMan(pen, man, x);
}

void LineInfantry(TPen& pen) {
    Row(pen, {}, {-38, -2, 34});
}

void RifleInfantry(TPen& pen) {
    Row(pen, {Hat::Kepi}, {-38, -2, 34});
}

void RepeaterInfantry(TPen& pen) {
    DrawMan(pen, {Hat::Cap, Legs::Striding, Arms::Firing}, -28);
    DrawMan(pen, {Hat::Cap, Legs::Kneeling, Arms::Firing}, 8);
}

void Grenadiers(TPen& pen) {
    Row(pen, {Hat::Bearskin}, {-38, -2, 34});
}

void Guards(TPen& pen) {
    DrawMan(pen, {Hat::Bearskin, Legs::Marching, Arms::Standard}, 2);
    Row(pen, {Hat::Bearskin}, {-40, 42});
}

void LightInfantry(TPen& pen) {
    DrawMan(pen, {Hat::Shako, Legs::Striding, Arms::Firing}, -36, .9);
    DrawMan(pen, {Hat::Shako, Legs::Striding, Arms::Firing}, 2);
}

void Marines(TPen& pen) {
    for (const double x : {-34, -4, 26}) {
        const auto stay = pen.At(x, -2, .84);
        DrawTorso(pen, Hat::Sailor);
        DrawArms(pen, Arms::Grounded);
    }
    Solid(pen, {"-66,-40! -40,-34 30,-34 68,-46! 62,-20 44,-4! -46,-4! -62,-20"});
    Cuts(pen, 1.4, {"-60,-30 62,-32", "-58,-20 58,-22"});
    Wires(pen, 2.2, {"-30,-30 -50,-6", "10,-30 -8,-6"});
}

void ColonialInfantry(TPen& pen) {
    Limb(pen, "52,0,6 46,-40,4.6 50,-92,3.4");
    for (const char* leaf :
         {"50,-92,1 34,-106,6 16,-98,.6", "50,-92,1 40,-114,6 26,-120,.6", "50,-92,1 58,-114,6 74,-116,.6",
          "50,-92,1 66,-102,6 80,-90,.6", "50,-92,1 42,-86,6 30,-72,.6"})
        Limb(pen, leaf);
    Row(pen, {Hat::Pith}, {-38, 2});
}

void Militia(TPen& pen) {
    DrawMan(pen, {Hat::TopHat, Legs::Marching, Arms::Pole}, -34);
    DrawMan(pen, {Hat::Slouch, Legs::Marching, Arms::Shouldered}, 0);
    DrawMan(pen, {Hat::Cap, Legs::Marching, Arms::Grounded}, 38, .94);
}

void Skirmishers(TPen& pen) {
    DrawMan(pen, {Hat::Slouch, Legs::Kneeling, Arms::Firing}, -22, 1.12);
    Solid(pen, {"4,0! 0,-14 8,-24 20,-20 28,-32 42,-26 50,-14 56,0!"});
    Cuts(pen, 1, {"12,-12 18,-4", "28,-20 32,-8", "42,-16 44,-6"});
}

void Warriors(TPen& pen) {
    Row(pen, {Hat::Feathers, Legs::Striding, Arms::Spear}, {-36, 6});
}

void Raiders(TPen& pen) {
    DrawMan(pen, {Hat::Slouch, Legs::Marching, Arms::Torch}, -28);
    DrawMan(pen, {Hat::Slouch, Legs::Marching, Arms::Charging}, 10);
}

void Partisans(TPen& pen) {
    for (const double x : {-38, -4}) DrawMan(pen, {x < -10 ? Hat::Slouch : Hat::Cap, Legs::Kneeling, Arms::Firing}, x);
    Solid(pen, {"-60,0! -58,-22 -44,-34 -30,-30 -22,-38 -4,-34 4,-40 22,-30 30,-14 34,0!"});
    Cuts(pen, 1.2, {"-44,-30 -36,-12 -40,0", "-14,-34 -8,-16", "10,-34 16,-14 12,-2"});
}

void Reservists(TPen& pen) {
    Row(pen, {Hat::Cap, Legs::Standing, Arms::Grounded}, {-42, -4, 34});
}

void DivisionStaff(TPen& pen) {
    DrawMan(pen, {Hat::Bicorne, Legs::Standing, Arms::Telescope}, 8);
    DrawMan(pen, {Hat::Kepi, Legs::Standing, Arms::Standard}, -32, .94);
}

void Engineers(TPen& pen) {
    DrawMan(pen, {Hat::Kepi, Legs::Marching, Arms::Carrying}, -34);
    DrawMan(pen, {Hat::Kepi, Legs::Marching, Arms::Carrying}, 26);
    Solid(pen, {"-72,-96 70,-96 70,-88 -72,-88"});
    Cuts(pen, .9, {"-70,-92 68,-92"});
}

void Sappers(TPen& pen) {
    DrawMan(pen, {Hat::Cap, Legs::Striding, Arms::Spade}, -26);
    Solid(pen, {"8,0 10,-26 32,-26 34,0", "36,0 38,-26 60,-26 62,0"});
    Cuts(pen, 1,
         {"10,-18 32,-18", "9,-9 33,-9", "16,-26 15,0", "21,-26 21,0", "27,-26 28,0", "38,-18 60,-18", "37,-9 61,-9",
          "44,-26 43,0", "49,-26 49,0", "55,-26 56,0"});
}

void Shipwrights(TPen& pen) {
    Solid(pen, {"-30,-14! -10,-8 40,-8 66,-20! 70,-14 58,0! -24,0!"});
    Wires(pen, 3.2,
          {"-20,-10 -30,-52", "-6,-8 -12,-56", "8,-8 6,-58", "22,-8 24,-58", "36,-8 42,-56", "50,-12 60,-54"});
    Wires(pen, 2, {"-32,-40 62,-42", "-26,-26 58,-28"});
    DrawMan(pen, {Hat::Cap, Legs::Striding, Arms::Carrying}, -52, .84);
    Solid(pen, {"-48,-84 -34,-84 -34,-76 -48,-76"});
}

void FieldHospital(TPen& pen) {
    Solid(pen, {"-58,0 -46,-44 -6,-78 36,-44 48,0", "-7,-78 -5,-96 -3,-96 -3,-78"});
    Solid(pen, {"-4,-96 18,-92 -4,-86"});
    Cuts(pen, 8, {"-5,-56 -5,-28", "-19,-42 9,-42"});
    Cuts(pen, 1.2, {"-20,0 -12,-20 2,-20 10,0"});
    DrawMan(pen, {Hat::Kepi, Legs::Standing, Arms::None}, 58, .62);
}

void Surveyors(TPen& pen) {
    DrawMan(pen, {Hat::Slouch, Legs::Standing, Arms::Telescope}, -24);
    Wires(pen, 2.6, {"24,-70 8,0", "24,-70 24,0", "24,-70 42,0"});
    Solid(pen, {"16,-72 32,-72 32,-78 16,-78", "12,-90 40,-94 40,-84 12,-82"});
    Wires(pen, 2.2, {"54,0 54,-100"});
    Cuts(pen, 3, {"54,-14 54,-20", "54,-38 54,-44", "54,-62 54,-68"});
}

/// In a wide skirt, with her hair up.
void DrawLady(TPen& pen, double x) {
    const auto place = pen.At(x, 0);
    pen.Oval(0, -84, 6.2, 7.6);
    pen.Fill(Ink);
    pen.Oval(3, -92, 4.6, 4);
    pen.Fill(Ink);
    Solid(pen, {"-3,-79! 3,-79! 8,-73 5,-58! -5,-58! -8,-73",
                "-5,-60! 5,-60! 13,-40 23,-14 27,-1! 0,1 -27,-1! -23,-14 -13,-40"});
    Cuts(pen, 1.2, {"-5,-57 5,-57", "-4,-46 -12,-5", "4,-46 12,-5"});
}

void Dancers(TPen& pen) {
    DrawMan(pen, {Hat::TopHat, Legs::Striding, Arms::None}, -20);
    DrawLady(pen, 18);
    Limb(pen, "-18,-70,6 -4,-61,5 12,-62,4");
    Limb(pen, "-17,-72,5 -6,-80,4 4,-88,3.4");
    Limb(pen, "14,-72,4.6 9,-79,3.6 3,-88,3.2");
}

void Citizens(TPen& pen) {
    DrawMan(pen, {Hat::TopHat, Legs::Standing, Arms::None}, -42);
    DrawLady(pen, 0);
    DrawMan(pen, {Hat::Slouch, Legs::Standing, Arms::None}, 42);
}

/// On their way to the other side, without arms.
void Prisoners(TPen& pen) {
    Row(pen, {Hat::None, Legs::Marching, Arms::None}, {-36, 36});
    DrawMan(pen, {Hat::Cap, Legs::Marching, Arms::None}, 0, .97);
}

void FlagOfTruce(TPen& pen) {
    DrawMan(pen, {Hat::Kepi, Legs::Standing, Arms::Truce});
}

void Conscripts(TPen& pen) {
    DrawMan(pen, {Hat::Slouch, Legs::Marching, Arms::None}, -38, .98);
    DrawMan(pen, {Hat::Cap, Legs::Marching, Arms::None}, -2, 1.01);
    DrawMan(pen, {Hat::None, Legs::Marching, Arms::Cheering}, 36, .97);
}

void Cadets(TPen& pen) {
    Row(pen, {Hat::Kepi, Legs::Standing, Arms::None}, {-34, 0, 34});
}

void Teacher(TPen& pen) {
    DrawMan(pen, {Hat::Bicorne, Legs::Standing, Arms::Pointing});
}

void Schoolmaster(TPen& pen) {
    DrawMan(pen, {Hat::TopHat, Legs::Standing, Arms::Pointing});
}

void Pupils(TPen& pen) {
    constexpr Hat hats[] = {Hat::Cap, Hat::None, Hat::Slouch, Hat::Cap};
    for (int i = 0; i < 4; ++i)
        DrawMan(pen, {hats[i], Legs::Standing, i == 1 ? Arms::Cheering : Arms::None}, i * 27 - 40, .58 + i % 2 * .07);
}

void Villagers(TPen& pen) {
    DrawMan(pen, {Hat::Slouch, Legs::Marching, Arms::Scythe}, -38);
    DrawMan(pen, {Hat::Cap, Legs::Marching, Arms::Torch}, 2, .98);
    DrawMan(pen, {Hat::Slouch, Legs::Marching, Arms::Pole}, 38);
}

void Crowd(TPen& pen) {
    constexpr Hat hats[] = {Hat::TopHat, Hat::Slouch, Hat::Cap, Hat::TopHat, Hat::None};
    for (int i = 0; i < 5; ++i)
        DrawMan(pen, {hats[i], Legs::Standing, i % 2 ? Arms::Cheering : Arms::None}, i * 30 - 62, i % 2 ? .95 : 1);
}

void Peasants(TPen& pen) {
    DrawMan(pen, {Hat::Slouch, Legs::Standing, Arms::None}, -17);
    DrawLady(pen, 17);
}

/// A fisherman's family in their boat.
void Fishers(TPen& pen) {
    {
        const auto stay = pen.At(0, -4, .84);
        DrawMan(pen, {Hat::Slouch, Legs::Standing, Arms::Pole}, -40);
        DrawLady(pen, 0);
        DrawMan(pen, {Hat::None, Legs::Standing, Arms::Cheering}, 34, .94);
    }
    Solid(pen, {"-70,-34! -40,-26 30,-26 72,-40! 64,-18 46,0! -46,0! -62,-16"});
    Cuts(pen, 1.4, {"-62,-25 64,-27"});
}

void Ministers(TPen& pen) {
    DrawMan(pen, {Hat::Bicorne, Legs::Standing, Arms::None}, -20);
    DrawMan(pen, {Hat::TopHat, Legs::Standing, Arms::None}, 20);
}

void Sentry(TPen& pen) {
    DrawMan(pen, {Hat::Bearskin, Legs::Standing, Arms::Grounded});
}

constexpr TFigure Table[] = {
    {"infantry", LineInfantry, 124, 122},
    {"rifle-infantry", RifleInfantry, 124, 122},
    {"repeater-infantry", RepeaterInfantry, 132, 100},
    {"grenadiers", Grenadiers, 124, 122},
    {"guards", Guards, 132, 138},
    {"light-foot", LightInfantry, 124, 108},
    {"marines", Marines, 140, 98, TFigure::Land, 1.2},
    {"colonial-infantry", ColonialInfantry, 150, 124},
    {"militia", Militia, 124, 122},
    {"skirmishers", Skirmishers, 118, 92},
    {"warriors", Warriors, 144, 112},
    {"raiders", Raiders, 140, 130},
    {"partisans", Partisans, 130, 84},
    {"reservists", Reservists, 124, 112},
    {"division-staff", DivisionStaff, 118, 130},
    {"engineers", Engineers, 146, 104},
    {"sappers", Sappers, 128, 98},
    {"shipwrights", Shipwrights, 146, 92},
    {"hospital", FieldHospital, 136, 100, TFigure::Land, 1.6},
    {"surveyors", Surveyors, 124, 104},
    {"dancers", Dancers, 96, 104},
    {"citizens", Citizens, 124, 104},
    {"ministers", Ministers, 80, 104},
    {"sentry", Sentry, 44, 110},
    {"prisoners", Prisoners, 124, 104},
    {"truce", FlagOfTruce, 100, 140, TFigure::Land, 1, WhiteCloth},
    {"conscripts", Conscripts, 124, 104},
    {"cadets", Cadets, 110, 104},
    {"teacher", Teacher, 100, 106},
    {"schoolmaster", Schoolmaster, 100, 106},
    {"pupils", Pupils, 110, 74},
    {"villagers", Villagers, 140, 130},
    {"crowd", Crowd, 160, 108},
    {"peasants", Peasants, 84, 104},
    {"fishers", Fishers, 150, 108, TFigure::Water, 1.2},
};

} // namespace

void DrawTorso(TPen& pen, Hat hat) {
    Solid(pen, {"-2,-88! 6,-88 7,-85 8.3,-82.5! 6.6,-81.5 6,-78.5 3,-77 3,-74! -3,-75! -3.5,-82",
                "-4,-77! 3,-77 7.5,-71 8,-63 5.5,-54 8.5,-41! -9,-39! -5.5,-54 -7,-68"});
    DrawHat(pen, hat);
    Cuts(pen, 1.2, {"-5.5,-54 5.5,-54", "-2,-75 6,-57"});
}

void DrawMan(TPen& pen, const TMan& man, double x, double scale) {
    const auto place = pen.At(x, 0, scale);
    DrawLegs(pen, man.Legs);
    const auto seat = pen.At(0, man.Legs == Legs::Kneeling ? 22 : 0);
    // A marksman leans forward from the hip.
    const bool leans = man.Arms == Arms::Firing || man.Arms == Arms::Spade || man.Arms == Arms::Charging;
    {
        const auto hip = pen.At(0, -44, 1, leans ? .13 : 0);
        const auto back = pen.At(0, 44);
        DrawTorso(pen, man.Hat);
    }
    DrawArms(pen, man.Arms);
}

std::span<const TFigure> FootFigures() {
    return Table;
}

} // namespace paint
