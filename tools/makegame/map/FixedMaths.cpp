// Turning, waves, decay and noise in fixed numbers.
#include "makegame/map/FixedMaths.h"

#include "makegame/pictures/kit/Random.h"

#include <vector>

namespace makegame {

namespace {

constexpr int LatticeSide = 256;

TFixed LatticeAt(int column, int row) {
    static const std::vector<TFixed> lattice = [] {
        std::vector<TFixed> values(LatticeSide * LatticeSide);
        paint::TRandom random = paint::TRandom::Plain(7);
        for (TFixed& value : values) value = TFixed::Of(random.Between(-1, 1));
        return values;
    }();
    constexpr int mask = LatticeSide - 1;
    return lattice[(column & mask) * LatticeSide + (row & mask)];
}

constexpr TFixed Smooth(TFixed share) {
    return share * share * (3 - 2 * share);
}

} // namespace

/// The first terms of the series.
TTurn SmallTurn(TFixed angle) {
    const TFixed square = angle * angle;
    return {1 - square / 2 + square * square / 24, angle - angle * square / 6 + angle * square * square / 120};
}

TFixed Sine(TFixed angle) {
    constexpr TFixed pi = 3.14159265358979, circle = 6.28318530717959;
    TFixed rest = angle - circle * (angle / circle).Floor();
    const bool isBelow = rest > pi;
    if (isBelow) rest -= pi;
    if (rest > pi / 2) rest = pi - rest;
    const TTurn half = SmallTurn(rest / 2);
    return (isBelow ? -2 : 2) * half.Across * half.Along;
}

TFixed Decay(TFixed x) {
    constexpr TFixed perEighth = .882496902584595;
    constexpr int gone = 16;
    if (x >= gone) return 0;
    const int eighths = (x * 8).Floor();
    const TFixed rest = x - TFixed(eighths) / 8;
    TFixed value = 1 - rest + rest * rest / 2 - rest * rest * rest / 6 + rest * rest * rest * rest / 24;
    for (int i = 0; i < eighths; ++i) value *= perEighth;
    return value;
}

TFixedNoise::TFixedNoise(TFixed wave, int seed) : Wave(wave), Shift{seed * TFixed(17.3), seed * TFixed(5.7)} {
    constexpr TTurn perSeed{-.737393715541246, .675463180551151};
    for (int i = 0; i < seed; ++i) Turn = Turn * perSeed;
}

TFixed TFixedNoise::At(TSpot spot) const {
    const TSpot place = Turn(spot) / Wave + Shift;
    const int column = place.X.Floor(), row = place.Y.Floor();
    const TFixed u = Smooth(place.X.Fraction()), v = Smooth(place.Y.Fraction());
    const auto across = [&](int y) { return LatticeAt(column, y) * (1 - u) + LatticeAt(column + 1, y) * u; };
    return across(row) * (1 - v) + across(row + 1) * v;
}

} // namespace makegame
