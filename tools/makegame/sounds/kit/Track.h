// A piece of sound while it is being made, and the simple sources and filters that all instruments are built from.
#pragma once

#include "makegame/pictures/kit/Random.h"

#include <string>
#include <vector>

namespace sound {

inline constexpr int Rate = 22050; ///< samples a second

class TTrack {
public:
    /// In seconds; the track grows as needed.
    void Add(double start, const std::vector<double>& samples, double level);

    /// As in a hall.
    void Reverberate(double share);
    /// The highest peak is at that level, and neither end clicks.
    void Finish(double peak, double fadeOut = 0.02);

    /// 16 bits, one channel.
    std::string Wav() const;

    std::vector<double> Samples;
};

/// Noise whose high parts are taken away, and then the low ones, by frequencies in Hertz.
std::vector<double> MakeNoise(double seconds, double highest, double lowest, paint::TRandom& random);

/// A tone that a blow leaves: `partials` are multiples of the pitch, each with its level and its time to fall to a
/// third.
struct TPartial {
    double Multiple, Level, Decay;
};
std::vector<double> Strike(double seconds, double pitch, const std::vector<TPartial>& partials);

/// Falls from 1 to a third in that time, after a short attack.
void Fade(std::vector<double>& samples, double decay, double attack = 0.001);
/// Rises, stays and falls.
void Swell(std::vector<double>& samples, double attack, double release);

} // namespace sound
