// Silhouettes of soldiers, machines and ships. The ground is at y 0, they face right, and a man is 100 high.
#pragma once

#include "makegame/pictures/kit/Pen.h"

namespace paint {

// The parts that a silhouette is made of; also those of portraits and of our own signs.

/// A limb through "x,y,width ...".
void Limb(TPen& pen, std::string_view joints);
/// Filled shapes; one with a "!" is curved, and the "!" marks its corners.
void Solid(TPen& pen, std::initializer_list<std::string_view> shapes);
void Wires(TPen& pen, double width, std::initializer_list<std::string_view> lines);
/// Highlights, rubbed out of the silhouette.
void Cuts(TPen& pen, double width, std::initializer_list<std::string_view> lines);
void Wheel(TPen& pen, double x, double y, double radius, int spokes = 12);
void Smoke(TPen& pen, double x, double y, double scale = 1);

/// Those on the water, and those in the air.
bool IsAfloat(std::string_view name);
bool IsAirborne(std::string_view name);

/// Fits a silhouette into width by height, standing on x, y. Throws for an unknown name.
void DrawFigure(TPen& pen, std::string_view name, double x, double y, double width, double height, const TPaint& paint,
                double alpha = 1, TPen::Flip flip = TPen::Flip::No);
/// Stands on its place as large as it is beside men who are so high. Throws for an unknown name.
void DrawAmongMen(TPen& pen, std::string_view name, TPoint place, double man, const TPaint& paint, double alpha = 1,
                  TPen::Flip flip = TPen::Flip::No);
/// How wide its shadow is then; buildings have none, as they bring their own ground.
double ShadowAmongMen(std::string_view name, double man);

} // namespace paint
