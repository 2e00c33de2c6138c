// Angles, bearings and distances.
#include "foundation/maths/UTrigo.h"

#include <cmath>
#include <numbers>

namespace {

constexpr long double Pi = std::numbers::pi_v<long double>;
constexpr int FullCircle = 360, Directions = 8, DegreesPerDirection = FullCircle / Directions;

} // namespace

float DegToRad(float degrees) {
    return static_cast<float>(degrees * 2 * Pi / FullCircle);
}

float RadToDeg(float radians) {
    return static_cast<float>(radians * static_cast<long double>(FullCircle) / (2 * Pi));
}

float NormalizeAngle(float degrees) {
    const float rest = std::fmod(degrees, static_cast<float>(FullCircle));
    return rest < 0 ? rest + FullCircle : rest;
}

int AngleToDirection(int degrees) {
    if (degrees < 0 || degrees >= FullCircle) return 0;
    return (degrees + DegreesPerDirection / 2) / DegreesPerDirection % Directions;
}

int DirectionToAngle(int direction) {
    return direction >= 0 && direction < Directions ? direction * DegreesPerDirection : 0;
}

void MovePoint(float& x, float& y, float degrees, float distance) {
    const double radians = DegToRad(degrees);
    x = static_cast<float>(x + std::cos(radians) * distance);
    y = static_cast<float>(y - std::sin(radians) * distance);
}

double Distance(double x1, double y1, double x2, double y2) {
    return std::sqrt((y2 - y1) * (y2 - y1) + (x2 - x1) * (x2 - x1));
}

float Bearing(int x1, int y1, int x2, int y2) {
    if (y1 == y2) return x1 < x2 ? 180 : 0;
    if (x1 == x2) return y1 < y2 ? 90 : 270;
    const long double radians = std::atan2(static_cast<long double>(y2) - y1, static_cast<long double>(x1) - x2);
    return NormalizeAngle(RadToDeg(static_cast<float>(radians < 0 ? radians + 2 * Pi : radians)));
}

float BearingReverse(int x1, int y1, int x2, int y2) {
    return NormalizeAngle(Bearing(x1, y1, x2, y2) + FullCircle / 2);
}
