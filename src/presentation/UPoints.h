// Reckoning with places.
#pragma once

#include "foundation/maths/UGeometry.h"

constexpr TPoint operator+(TPoint a, TPoint b) {
    return {a.X + b.X, a.Y + b.Y};
}
constexpr TPoint operator*(int times, TPoint step) {
    return {times * step.X, times * step.Y};
}
