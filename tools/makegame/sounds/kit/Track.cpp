// Mixing, hall, and the sources of sound.
#include "makegame/sounds/kit/Track.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numbers>

namespace sound {
namespace {

constexpr double FullTurn = 2 * std::numbers::pi;

int ToSamples(double seconds) {
    return int(seconds * Rate);
}

/// Where a filter keeps what is slower than the frequency.
double SmoothingOf(double frequency) {
    return 1 - std::exp(-FullTurn * frequency / Rate);
}

void AppendNumber(std::string& bytes, std::uint32_t number, int size) {
    for (int i = 0; i < size; ++i) bytes += char(number >> 8 * i);
}

} // namespace

void TTrack::Add(double start, const std::vector<double>& samples, double level) {
    const std::size_t first = ToSamples(start);
    if (Samples.size() < first + samples.size()) Samples.resize(first + samples.size());
    for (std::size_t i = 0; i < samples.size(); ++i) Samples[first + i] += level * samples[i];
}

/// Four echoes that run into each other, spread by two more.
void TTrack::Reverberate(double share) {
    constexpr double echoes[] = {0.0297, 0.0371, 0.0411, 0.0437}, spreaders[] = {0.005, 0.0017};
    constexpr double keeps = 0.8, spread = 0.7, tail = 1.2, damping = 0.4;
    Samples.resize(Samples.size() + ToSamples(tail));
    std::vector<double> hall(Samples.size());
    for (const double echo : echoes) {
        const int delay = ToSamples(echo);
        std::vector<double> line(delay);
        double damped = 0;
        for (std::size_t i = 0; i < Samples.size(); ++i) {
            double& cell = line[i % delay];
            hall[i] += cell / std::size(echoes);
            damped += (1 - damping) * (cell - damped);
            cell = Samples[i] + keeps * damped;
        }
    }
    for (const double spreader : spreaders) {
        const int delay = ToSamples(spreader);
        std::vector<double> line(delay);
        for (std::size_t i = 0; i < hall.size(); ++i) {
            double& cell = line[i % delay];
            const double delayed = cell;
            cell = hall[i] + spread * delayed;
            hall[i] = delayed - spread * cell;
        }
    }
    for (std::size_t i = 0; i < Samples.size(); ++i) Samples[i] = (1 - share) * Samples[i] + share * hall[i];
}

void TTrack::Finish(double peak, double fadeOut) {
    double highest = 0;
    for (const double sample : Samples) highest = std::max(highest, std::abs(sample));
    if (highest > 0)
        for (double& sample : Samples) sample *= peak / highest;
    Swell(Samples, 0.002, fadeOut);
}

std::string TTrack::Wav() const {
    constexpr int width = 2, headSize = 36, formatSize = 16, plain = 1, channels = 1;
    const std::uint32_t size = std::uint32_t(Samples.size()) * width;
    std::string bytes = "RIFF";
    AppendNumber(bytes, headSize + size, 4);
    bytes += "WAVEfmt ";
    AppendNumber(bytes, formatSize, 4);
    AppendNumber(bytes, plain, 2);
    AppendNumber(bytes, channels, 2);
    AppendNumber(bytes, Rate, 4);
    AppendNumber(bytes, Rate * width, 4);
    AppendNumber(bytes, width, 2);
    AppendNumber(bytes, 8 * width, 2);
    bytes += "data";
    AppendNumber(bytes, size, 4);
    for (const double sample : Samples)
        AppendNumber(bytes, std::uint16_t(std::int16_t(std::lround(std::clamp(sample, -1.0, 1.0) * 32767))), width);
    return bytes;
}

std::vector<double> MakeNoise(double seconds, double highest, double lowest, paint::TRandom& random) {
    const double low = SmoothingOf(highest), high = SmoothingOf(lowest);
    std::vector<double> noise(ToSamples(seconds));
    double first = 0, second = 0, bass = 0;
    for (double& sample : noise) {
        first += low * (random.Between(-1, 1) - first);
        second += low * (first - second);
        bass += high * (second - bass);
        sample = second - bass;
    }
    // Narrow noise is quiet.
    double power = 1e-9;
    for (const double sample : noise) power += sample * sample / double(noise.size());
    for (double& sample : noise) sample *= 0.3 / std::sqrt(power);
    return noise;
}

std::vector<double> Strike(double seconds, double pitch, const std::vector<TPartial>& partials) {
    std::vector<double> samples(ToSamples(seconds));
    for (const TPartial& partial : partials) {
        const double frequency = pitch * partial.Multiple;
        if (frequency > Rate * 0.45) continue;
        const double step = FullTurn * frequency / Rate, fall = std::exp(-1 / (partial.Decay * Rate));
        double level = partial.Level;
        for (std::size_t i = 0; i < samples.size(); ++i, level *= fall)
            samples[i] += level * std::sin(step * double(i));
    }
    return samples;
}

void Fade(std::vector<double>& samples, double decay, double attack) {
    const double fall = std::exp(-1 / (decay * Rate)), rise = std::max(attack * Rate, 1.0);
    double level = 1;
    for (std::size_t i = 0; i < samples.size(); ++i, level *= fall)
        samples[i] *= level * std::min(double(i) / rise, 1.0);
}

void Swell(std::vector<double>& samples, double attack, double release) {
    const double rise = std::max(attack * Rate, 1.0), drop = std::max(release * Rate, 1.0);
    for (std::size_t i = 0; i < samples.size(); ++i)
        samples[i] *= std::min({double(i) / rise, double(samples.size() - 1 - i) / drop, 1.0});
}

} // namespace sound
