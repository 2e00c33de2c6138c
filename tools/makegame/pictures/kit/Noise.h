// Value noise, and fields of numbers that cover a picture.
#pragma once

#include "makegame/pictures/kit/Colours.h"

#include <cmath>
#include <vector>

namespace paint {

/// Smooth chance from -1 to 1 over the plane. Each seed turns the lattice, so that no axis shows.
class TNoise {
public:
    TNoise(double wave, int seed);

    float At(double x, double y) const {
        const double u = x * AlongX - y * AcrossX + ShiftU, v = x * AcrossX + y * AlongX + ShiftV;
        const double column = std::floor(u), row = std::floor(v);
        const int i = static_cast<int>(column) & Mask, j = static_cast<int>(row) & Mask;
        const int k = (i + 1) & Mask, m = (j + 1) & Mask;
        const float s = Smooth(u - column), t = Smooth(v - row);
        const float top = Lattice[i * Side + j] * (1 - s) + Lattice[k * Side + j] * s;
        return top * (1 - t) + (Lattice[i * Side + m] * (1 - s) + Lattice[k * Side + m] * s) * t;
    }

private:
    static constexpr int Side = 256, Mask = Side - 1;

    static float Smooth(double t) { return static_cast<float>(t * t * (3 - 2 * t)); }

    const float* Lattice;
    double AlongX, AcrossX, ShiftU, ShiftV;
};

/// Several noises, each of half the wave and `keep` of the strength of the one before.
class TFractal {
public:
    explicit TFractal(double wave, int seed, int octaves = 4, double keep = .55);

    float At(double x, double y) const {
        float sum = 0;
        for (const auto& [noise, strength] : Octaves) sum += noise.At(x, y) * strength;
        return sum;
    }

private:
    struct TOctave {
        TNoise Noise;
        float Strength;
    };
    std::vector<TOctave> Octaves;
};

struct TField {
    TField(int width, int height, float value = 0)
        : Width(width), Height(height), Values(std::size_t(width) * height, value) {}

    float& At(int x, int y) { return Values[std::size_t(y) * Width + x]; }
    float At(int x, int y) const { return Values[std::size_t(y) * Width + x]; }

    int Width, Height;
    std::vector<float> Values;
};

/// Three box blurs each way. Beyond the edge the field goes on as it ends.
void Blur(TField& field, int radius);

} // namespace paint
