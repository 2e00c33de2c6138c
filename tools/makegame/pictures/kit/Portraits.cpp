// Portraits: a cut profile with gilt lines in a brass oval.
#include "makegame/pictures/kit/Portraits.h"

#include "makegame/pictures/kit/Figures.h"
#include "makegame/pictures/kit/Random.h"
#include "makegame/pictures/kit/Words.h"

#include <algorithm>

namespace paint {

namespace {

struct THat {
    std::string_view Name, Shape;
    std::vector<std::string_view> Gilt;
};

const THat AllHats[] = {
    {"bicorne",
     "-47,-12! -30,-28 -16,-48 -2,-54 12,-47 24,-30 42,-17! 16,-20 -16,-18",
     {"-40,-16 -27,-28 -14,-45 -2,-50 10,-44 22,-28 35,-20", "2,-44 4,-24"}},
    {"cap",
     "-24,-13! -25,-26! -32,-32 -26,-38 0,-43 24,-46 27,-41 19,-31! 19,-24! 32,-16! 17,-18",
     {"-24,-25 18,-30", "-23,-17 18,-23"}},
    {"kepi",
     "-25,-10! -20,-30 -11,-46! 15,-49! 19,-25! 34,-21! 33,-18! 16,-19",
     {"-22,-17 18,-26", "-21,-21 17,-30", "-19,-25 17,-34", "3,-47 2,-32"}},
    {"helmet",
     "-33,-4! -26,-17 -22,-33 -10,-43! -22,-44 -34,-32 -42,-14! -41,-38 -26,-55 -4,-58 10,-52! 5,-43! 16,-35 20,-23! "
     "30,-15! 14,-17 -10,-14",
     {"-25,-15 -8,-19 19,-23", "-8,-18 2,6 10,21", "-10,-43 5,-43", "-32,-42 -20,-51 -2,-53"}},
    {"crown",
     "-22,-24! -29,-46! -17,-38! -15,-54! -5,-41! 2,-56! 7,-41! 18,-52! 15,-29!",
     {"-22,-26 15,-31", "-23,-31 15,-36"}},
    {"tall", "-33,-17! -23,-23! -27,-56! 12,-60! 15,-28! 29,-27! 14,-21 -12,-17", {"-23,-28 14,-33"}},
    {"bun",
     "16,-27! 6,-39 -12,-40 -21,-35! -30,-39 -38,-30 -35,-18 -26,-16! -24,0 -14,8!",
     {"12,-29 0,-24 -12,-14 -21,-14", "8,-34 -6,-30 -20,-22", "-21,-34 -25,-18"}},
    {"turban",
     "-26,-4! -32,-22 -26,-40 -6,-49 10,-46! 13,-60! 19,-54 16,-42! 22,-32 19,-20! -4,-15",
     {"-27,-12 -4,-24 15,-42", "-29,-24 -10,-34 4,-45", "2,-27 19,-26"}},
    {"feathers",
     "-25,-12! -28,-20! -50,-26 -62,-14 -58,-30! -46,-40 -62,-42! -44,-50 -34,-46 -44,-60! -26,-60 -20,-44! -20,-66 "
     "-8,-70 -6,-44! 6,-64 14,-58 6,-40! 16,-30 20,-20!",
     {"-26,-14 18,-24", "-27,-19 17,-29", "-24,-24 -52,-22", "-20,-30 -50,-42", "-14,-36 -34,-56", "-8,-38 -12,-64",
      "-2,-38 9,-58"}},
    {"bearskin",
     "-25,-8! -30,-30 -26,-58 -8,-68 12,-62 22,-44 21,-24! 14,-18 -10,-15",
     {"-20,-12 17,-22", "12,-28 14,-40 10,-52"}},
    {"pith",
     "-34,-2! -30,-16 -24,-36 -6,-50 12,-46 20,-30! 40,-12! 18,-18 -8,-14",
     {"-27,-18 19,-30", "-26,-23 18,-34", "-7,-49 -6,-55 -2,-55 -1,-50"}},
    {"slouch", "-44,-8! -28,-18 -24,-40 -8,-46 10,-45 17,-26! 42,-20! 20,-16 -14,-11", {"-26,-19 17,-28"}},
};

const THat* Find(std::string_view name) {
    const auto found =
        std::find_if(std::begin(AllHats), std::end(AllHats), [&](const THat& hat) { return hat.Name == name; });
    return found == std::end(AllHats) ? nullptr : found;
}

/// What differs from face to face.
struct TFace {
    explicit TFace(std::uint32_t seed) : Chance(seed), Nose(Chance.Between(-1, 2.2)), Chin(Chance.Between(-1.2, 1.5)) {}

    TRandom Chance;
    double Nose, Chin;
};

void DrawHead(TPen& pen, const TFace& face) {
    const double nose = face.Nose, chin = face.Chin;
    const auto corner = [](double x, double y) { return TKnot{{x, y}, true}; };
    const auto bend = [](double x, double y) { return TKnot{{x, y}}; };
    pen.Curve({bend(-2, -36),    bend(10, -34),      bend(17, -26),        bend(19, -17),       bend(18, -13),
               bend(20.5, -8),   bend(25 + nose, 1), bend(23 + nose, 3.6), corner(19.3, 4.5),   bend(20.6, 8.3),
               corner(18, 10.5), bend(19.8, 12.5),   bend(17.8, 15.5),     bend(19 + chin, 20), bend(15.5 + chin, 24),
               bend(8, 24),      bend(4, 28),        corner(5, 38),        corner(-15, 36),     bend(-13, 20),
               bend(-16, 10),    bend(-22, 0),       bend(-24, -14),       bend(-18, -29)});
    pen.Fill(Ink);
}

void DrawBeard(TPen& pen, TFace& face) {
    Solid(pen, {"18,4.5! 22.5,7 23,11! 17,10 11,12!"});
    if (face.Chance.Share() >= .5) return;
    pen.Curve({{{19, 13}, true},
               {{22, 21}},
               {{19 + face.Chin * 2, face.Chance.Between(31, 37)}, true},
               {{8, 28}},
               {{0, 18}}});
    pen.Fill(Ink);
}

void DrawSash(TPen& pen, const TColour& colour) {
    pen.Poly("-24,40 -14,37 22,72 8,78", Close::Yes);
    pen.Fill(colour);
    pen.Curve("-34,50! -28,43 -17,43 -11,50! -22,52");
    pen.Fill(Brass);
}

void DrawGiltLines(TPen& pen, const THat& hat, bool isLady) {
    for (const std::string_view line : hat.Gilt) pen.Poly(line);
    for (const char* line : {"-3,-6 -7,-8 -9,-3 -7,3 -4,5", "10,-14 16,-15"}) pen.Poly(line);
    if (isLady) {
        pen.Poly("-24,50 -6,58 17,56");
    } else {
        for (const char* line : {"-16,24 7,31", "-17,32 7,38", "-13,-10 -19,-3", "-12,-3 -16,4"}) pen.Poly(line);
        for (double x = -33; x < -10; x += 3) pen.Poly({{x, 53}, {x - .5, 61}});
    }
    pen.Stroke(Brass, 1.2);
    // Pearls, or buttons.
    for (int k = 0; k < (isLady ? 6 : 3); ++k) {
        if (isLady)
            pen.Oval(-12 + k * 3.4, 35 + k * 1.3, 1.4);
        else
            pen.Oval(12 + k * 4.6, 46 + k * 7, 1.4);
    }
    pen.Fill(Gilt);
}

} // namespace

std::vector<std::string_view> Hats() {
    std::vector<std::string_view> names;
    for (const THat& hat : AllHats) names.push_back(hat.Name);
    return names;
}

void DrawPortrait(TPen& pen, const TArea& area, const TNation& nation, std::string_view hatName, std::uint32_t seed) {
    NeedOneOf(hatName, Hats(), "nobody wears");
    const THat* const hat = Find(hatName);
    const bool isLady = hatName == "bun";
    TFace face(seed);
    constexpr double width = 114, height = 143; // with the rim and its shadow
    const auto stay = pen.At(area.Middle().X, area.Middle().Y, std::min(area.Width / width, area.Height / height));

    pen.Oval(1, 2.5, 56, 69);
    pen.Fill(Black, .35);
    pen.Oval(0, 0, 53, 67);
    pen.FillAndKeep(RoundRamp({8, -14}, 4, {0, 0}, 72,
                              {{0, Rgb(0xF8EFD6)}, {.6, Rgb(0xE2D0A4)}, {1, Mix(Rgb(0xB59C6C), nation.First, .2)}}));
    {
        const auto bust = pen.At(1, 3, .94);
        pen.Clip();
        DrawHead(pen, face);
        Solid(pen, {isLady ? "4,36! 12,46 22,60 25,76! -40,76! -35,54 -22,43 -14,32!"
                           : "8,28! 9,37 19,47 27,62 29,76! -42,76! -38,52 -27,40 -18,33 -17,21!",
                    hat->Shape});
        if (!isLady) {
            DrawBeard(pen, face);
            DrawSash(pen, nation.First);
        }
        DrawGiltLines(pen, *hat, isLady);
    }
    pen.Oval(0, 0, 53, 67);
    pen.StrokeAndKeep(Night, 7.5);
    pen.StrokeAndKeep(Ramp({-40, -60}, {40, 60}, {{0, Gilt}, {.45, Brass}, {1, Bronze}}), 5);
    pen.Stroke(Bronze, 1.6, .8, {.1, 3.6});
}

std::uint32_t SeedOf(std::string_view text) {
    std::uint32_t seed = 2166136261u;
    for (const char character : text) seed = (seed ^ static_cast<unsigned char>(character)) * 16777619u;
    return seed;
}

} // namespace paint
