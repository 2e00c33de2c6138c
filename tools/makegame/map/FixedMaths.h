// Turning, waves, decay and noise in fixed numbers: what floating point would reckon a little differently elsewhere.
#pragma once

#include "makegame/map/Fixed.h"

namespace makegame {

/// The cosine and the sine of an angle.
struct TTurn {
    TFixed Along = 1, Across = 0;

    friend constexpr TTurn operator*(TTurn a, TTurn b) {
        return {a.Along * b.Along - a.Across * b.Across, a.Along * b.Across + a.Across * b.Along};
    }
    constexpr TSpot operator()(TSpot way) const {
        return {way.X * Along - way.Y * Across, way.X * Across + way.Y * Along};
    }
};

/// Of an angle in radians, up to a quarter of a turn.
TTurn SmallTurn(TFixed angle);

/// A wave that begins at 0 and repeats after 2 pi.
TFixed Sine(TFixed angle);

/// e to the power of -x, for x from 0 on.
TFixed Decay(TFixed x);

/// Smooth chance from -1 to 1. Each seed turns the lattice, so that no axis shows.
class TFixedNoise {
public:
    TFixedNoise(TFixed wave, int seed);
    TFixed At(TSpot spot) const;

private:
    TFixed Wave;
    TTurn Turn;
    TSpot Shift;
};

} // namespace makegame
