// The light of a painted scene: a clouded sky at some hour, its reflection in the water, and ridges that darken towards
// the eye. All of it is measured as in the panorama, whose skyline is 700 below the top.
#pragma once

#include "makegame/pictures/kit/Pen.h"

#include <array>
#include <functional>
#include <span>

namespace paint {

struct TLight {
    std::string_view Name;
    std::array<TColour, 5> Sky; ///< from the zenith down to the skyline
    TColour Glow;               ///< round the sun
    TColour Cloud, LitCloud;
    TColour Water, Glitter;
    TColour Land; ///< of open fields
    TColour Ink;  ///< of what stands before the light
    enum Disc { None, Sun, Moon } Disc = Sun;
};

extern const TLight DuskLight;

constexpr double SkyLine = 700;

/// What a picture shows of it: the place of its upper left corner, and how much one of its pixels covers.
struct TView {
    double Left = 0, Top = 0, Step = 1;
};
/// Sky and water, without land.
TPicture PaintSky(int width, int height, const TLight& light, TPoint sun, const TView& view = {});

TColour Blend(const TColour& a, const TColour& b, double share);

/// What `draw` draws appears again below the waterline, flatter and upside down; its y is measured from there.
void Reflect(TPen& pen, double waterline, const std::function<void()>& draw);

struct TTurn {
    double At, Value;
};
/// The line through the turns; level before the first and behind the last.
double Along(std::span<const TTurn> turns, double at);

/// The points of a ridge stand this far apart.
constexpr double RidgeStep = 3;
void DrawRidge(TPen& pen, const std::vector<double>& line, double foot, const TColour& top, const TColour& bottom);
/// Three ranges of mountains; `rise` tells how high they are from left to right.
struct TRange {
    double Height;
    TColour Top, Bottom;
};
/// `from` picks other crags.
void DrawMountains(TPen& pen, double width, std::span<const TRange> ranges, std::span<const TTurn> rise,
                   double from = 0);
/// Blades of grass along a ridge.
void DrawGrass(TPen& pen, const std::vector<double>& line, const TColour& colour);

} // namespace paint
