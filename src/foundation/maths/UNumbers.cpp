// Rounding, limits and percentages.
#include "foundation/maths/UNumbers.h"
#include "foundation/maths/URepeats.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

constexpr int LowestInt = std::numeric_limits<int>::min(), HighestInt = std::numeric_limits<int>::max();

} // namespace

int Trunc(double value) {
    return std::isnan(value) ? 0 : static_cast<int>(Clamp(value, LowestInt, HighestInt));
}

int Round(double value) {
    // Beside a number so large, a double has no room for fractions. The library's function would cost a call.
    constexpr double shift = 0x1.8p52;
    return Trunc(value + shift - shift);
}

std::int64_t Round64(double value) {
    constexpr double limit = 9.2e18; // just inside 64 bits
    return std::isnan(value) ? 0 : std::llrint(Clamp(value, -limit, limit));
}

int ClampToInt(std::int64_t value) {
    return static_cast<int>(Clamp(value, LowestInt, HighestInt));
}

int MulDiv(int value, int numerator, int denominator) {
    return ClampToInt(std::int64_t{value} * numerator / NonZero(denominator));
}

int PercentOf(int value, int percent) {
    return Round(static_cast<double>(value) * percent / 100);
}

int ApplyPercent(int value, int percent) {
    return Round(static_cast<double>(value * (std::int64_t{100} + percent)) / 100);
}

int CompoundPercent(int percent, int count) {
    double result = 100;
    for (count = Repeats(count); count > 0; --count) result = result * percent / 100;
    return Round(result);
}

int TrianglePercent(int value, int period) {
    if (period < 2) return 100;
    const int half = period / 2;
    const double fromMiddle = std::abs(static_cast<double>(value % period) - half);
    return Clamp(Trunc(100 - fromMiddle * 100 / half), 0, 100);
}

int ScalePercentModifier(int percent, int share) {
    return ClampToInt(100 - (std::int64_t{100} - percent) * share / 100);
}

int StepsAffordable(int amount, int stepsPerPrice) {
    if (stepsPerPrice <= 0) return 0;
    int steps = 0;
    for (int price = 1; amount >= price; ++price) {
        const int bought = std::min(stepsPerPrice, amount / price);
        steps += bought;
        amount -= bought * price;
    }
    return steps;
}
