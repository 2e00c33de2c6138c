// Value noise, and blurring of fields.
#include "makegame/pictures/kit/Noise.h"

#include "makegame/pictures/kit/Parallel.h"
#include "makegame/pictures/kit/Random.h"

#include <algorithm>

namespace paint {

namespace {

std::vector<float> MakeLattice(int side) {
    TRandom random = TRandom::Plain(7);
    std::vector<float> lattice(std::size_t(side) * side);
    for (float& value : lattice) value = static_cast<float>(random.Between(-1, 1));
    return lattice;
}

/// The blurred row goes to a column of `out`: after an even number of calls everything lies as before.
void BlurRow(const float* row, int width, int radius, float* out, std::size_t step) {
    const auto at = [&](int x) { return row[std::clamp(x, 0, width - 1)]; };
    double sum = 0;
    for (int x = -radius; x <= radius; ++x) sum += at(x);
    for (int x = 0; x < width; ++x, out += step) {
        *out = static_cast<float>(sum / (2 * radius + 1));
        sum += at(x + radius + 1) - at(x - radius);
    }
}

} // namespace

TNoise::TNoise(double wave, int seed) {
    static const std::vector<float> lattice = MakeLattice(Side);
    const double turn = seed * 2.4;
    Lattice = lattice.data();
    AlongX = std::cos(turn) / wave;
    AcrossX = std::sin(turn) / wave;
    ShiftU = seed * 17.3;
    ShiftV = seed * 5.7;
}

TFractal::TFractal(double wave, int seed, int octaves, double keep) {
    for (int k = 0; k < octaves; ++k)
        Octaves.push_back({TNoise(wave / (1 << k), seed + k), static_cast<float>(std::pow(keep, k))});
}

void Blur(TField& field, int radius) {
    constexpr int band = 32; // rows that one call handles
    TField turned(field.Height, field.Width);
    for (int pass = 0; pass < 6; ++pass) {
        InParallel((field.Height + band - 1) / band, [&](int part) {
            for (int y = part * band; y < std::min(field.Height, (part + 1) * band); ++y)
                BlurRow(&field.At(0, y), field.Width, radius, &turned.At(y, 0), turned.Width);
        });
        std::swap(field, turned);
    }
}

} // namespace paint
