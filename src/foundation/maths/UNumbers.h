// Rounding, limits and percentages. RandomRound is in UDice.h.
#pragma once

#include <cstdint>
#include <type_traits>

/// To the nearest integer, halves to the even one. What lies beyond an int gives the nearest int; NaN gives 0.
int Round(double value);
std::int64_t Round64(double value);
/// Toward zero, with the same limits.
int Trunc(double value);
/// The nearest int.
int ClampToInt(std::int64_t value);

/// `low` wins when `high` is below it.
template <class T>
constexpr T Clamp(T value, std::type_identity_t<T> low, std::type_identity_t<T> high) {
    if (value > high) value = high;
    return value < low ? low : value;
}

template <class T>
constexpr void ClampVar(T& variable, std::type_identity_t<T> low, std::type_identity_t<T> high) {
    variable = Clamp(variable, low, high);
}

/// For a divisor that a settings file can make 0.
constexpr int NonZero(int divisor) {
    return divisor == 0 ? 1 : divisor;
}

/// value * numerator div denominator, truncated, the product in 64 bits. A denominator of 0 counts as 1.
int MulDiv(int value, int numerator, int denominator);

/// Round(value * percent / 100).
int PercentOf(int value, int percent);
/// The value raised by a percentage: Round(value * (100 + percent) / 100).
int ApplyPercent(int value, int percent);
/// A percentage taken `count` times: 50 twice gives 25.
int CompoundPercent(int percent, int count);
/// A ramp: 0 at the ends of each period, 100 in its middle.
int TrianglePercent(int value, int period);
/// Keeps `share` percent of a percentage's distance from 100: (80, 50) gives 90.
int ScalePercentModifier(int percent, int share);
/// How many steps the amount pays for when the price starts at 1 and rises by 1 every `stepsPerPrice` steps.
int StepsAffordable(int amount, int stepsPerPrice);
