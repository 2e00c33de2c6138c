// The instruments, in a table by name.
#include "makegame/sounds/kit/Instruments.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace sound {
namespace {

using paint::TRandom;
using TSamples = std::vector<double>;

void Mix(TSamples& samples, const TSamples& other, double level) {
    if (samples.size() < other.size()) samples.resize(other.size());
    for (std::size_t i = 0; i < other.size(); ++i) samples[i] += level * other[i];
}

/// A blow that begins high and sinks, as skins and charges do.
TSamples Thump(double seconds, double from, double to, double decay) {
    TSamples samples(std::size_t(seconds * Rate));
    double angle = 0;
    for (std::size_t i = 0; i < samples.size(); ++i) {
        const double share = std::exp(-double(i) / (0.04 * Rate));
        angle += 2 * std::numbers::pi * (to + (from - to) * share) / Rate;
        samples[i] = std::sin(angle);
    }
    Fade(samples, decay, 0.002);
    return samples;
}

TSamples Burst(double seconds, double highest, double lowest, double decay, TRandom& random) {
    TSamples samples = MakeNoise(seconds, highest, lowest, random);
    Fade(samples, decay);
    return samples;
}

// --- Tools and furniture

TSamples Click(const TTouch& touch, TRandom& random) {
    TSamples samples = Strike(0.08, 1900 * touch.Pitch, {{1, 0.5, 0.008}, {2.7, 0.25, 0.004}});
    Mix(samples, Burst(0.03, 6000, 1500, 0.003, random), 0.5);
    return samples;
}

TSamples Wood(const TTouch& touch, TRandom& random) {
    TSamples samples = Strike(0.25, 210 * touch.Pitch, {{1, 0.8, 0.04}, {2.6, 0.5, 0.025}, {5.2, 0.2, 0.01}});
    Mix(samples, Burst(0.05, 2500, 200, 0.008, random), 0.4);
    return samples;
}

TSamples Metal(const TTouch& touch, TRandom& random) {
    const double ring = 0.16 * touch.Length;
    TSamples samples =
        Strike(6 * ring, 620 * touch.Pitch,
               {{1, 0.5, ring}, {2.76, 0.4, ring * 0.7}, {5.4, 0.25, ring * 0.4}, {8.9, 0.12, ring * 0.2}});
    Mix(samples, Burst(0.03, 8000, 2000, 0.004, random), 0.4);
    return samples;
}

TSamples Bell(const TTouch& touch, TRandom&) {
    const double ring = 0.55 * touch.Length;
    return Strike(5 * ring, 440 * touch.Pitch,
                  {{0.5, 0.25, ring * 1.4},
                   {1, 0.5, ring},
                   {1.19, 0.3, ring * 0.8},
                   {2, 0.3, ring * 0.6},
                   {2.74, 0.15, ring * 0.4},
                   {5.4, 0.06, ring * 0.2}});
}

TSamples Paper(const TTouch& touch, TRandom& random) {
    TSamples samples = MakeNoise(0.22 * touch.Length, 7000, 1800, random);
    double flutter = 0;
    for (double& sample : samples) {
        flutter += 0.004 * (random.Between(0, 2) - flutter);
        sample *= flutter;
    }
    Swell(samples, 0.05, 0.12);
    return samples;
}

// --- Drums and arms

TSamples Drum(const TTouch& touch, TRandom& random) {
    TSamples samples = Thump(0.7, 150 * touch.Pitch, 72 * touch.Pitch, 0.16);
    Mix(samples, Burst(0.04, 1800, 100, 0.008, random), 0.25);
    return samples;
}

TSamples Snare(const TTouch& touch, TRandom& random) {
    TSamples samples = Strike(0.2, 185 * touch.Pitch, {{1, 0.5, 0.03}, {1.6, 0.3, 0.02}});
    Mix(samples, Burst(0.18, 5500, 900, 0.045, random), 0.7);
    return samples;
}

TSamples Shot(const TTouch& touch, TRandom& random) {
    TSamples samples = Burst(0.5 * touch.Length, 3800 * touch.Pitch, 250, 0.05 * touch.Length, random);
    Mix(samples, Thump(0.2, 190 * touch.Pitch, 80, 0.03), 0.7);
    Mix(samples, Burst(0.5 * touch.Length, 900, 80, 0.12 * touch.Length, random), 0.25); // its echo
    return samples;
}

TSamples Gun(const TTouch& touch, TRandom& random) {
    TSamples samples = Thump(1.6 * touch.Length, 120 * touch.Pitch, 42 * touch.Pitch, 0.3 * touch.Length);
    Mix(samples, Burst(1.6 * touch.Length, 900 * touch.Pitch, 40, 0.22 * touch.Length, random), 0.8);
    Mix(samples, Burst(0.1, 3000 * touch.Pitch, 300, 0.02, random), 0.35);
    return samples;
}

// --- Marches

TSamples Step(const TTouch& touch, TRandom& random) {
    TSamples samples = Burst(0.16, 700 * touch.Pitch, 70, 0.03, random);
    Mix(samples, Burst(0.1, 4000 * touch.Pitch, 1200, 0.015, random), 0.15);
    return samples;
}

TSamples Hoof(const TTouch& touch, TRandom& random) {
    TSamples samples = Strike(0.14, 330 * touch.Pitch, {{1, 0.6, 0.018}, {2.3, 0.35, 0.01}});
    Mix(samples, Step(touch, random), 0.6);
    return samples;
}

// --- Engines and water

TSamples Steam(const TTouch& touch, TRandom& random) {
    TSamples samples = MakeNoise(0.3 * touch.Length, 3500 * touch.Pitch, 500, random);
    Swell(samples, 0.04 * touch.Length, 0.22 * touch.Length);
    return samples;
}

TSamples Motor(const TTouch& touch, TRandom& random) {
    const double pitch = 34 * touch.Pitch;
    TSamples samples = MakeNoise(1.2 * touch.Length, 420, 40, random);
    for (std::size_t i = 0; i < samples.size(); ++i) {
        const double turn = std::fmod(double(i) * pitch / Rate, 1.0);
        samples[i] = samples[i] * (0.3 + std::exp(-6 * turn)) + 0.4 * std::exp(-5 * turn) * std::sin(12 * turn);
    }
    Swell(samples, 0.2, 0.4);
    return samples;
}

TSamples Whistle(const TTouch& touch, TRandom& random) {
    TSamples samples = Strike(0.7 * touch.Length, 520 * touch.Pitch, {{1, 0.4, 9}, {1.26, 0.3, 9}, {1.5, 0.3, 9}});
    Mix(samples, MakeNoise(0.7 * touch.Length, 4000, 900, random), 0.12);
    Swell(samples, 0.06, 0.2);
    return samples;
}

TSamples Wave(const TTouch& touch, TRandom& random) {
    TSamples samples = MakeNoise(1.8 * touch.Length, 1400 * touch.Pitch, 120, random);
    Swell(samples, 0.7 * touch.Length, 1.0 * touch.Length);
    return samples;
}

// --- Voices

TSamples Murmur(const TTouch& touch, TRandom& random) {
    TSamples crowd;
    for (int speaker = 0; speaker < 7; ++speaker) {
        const double tone = random.Between(280, 620) * touch.Pitch, pace = random.Between(3, 6);
        TSamples voice = MakeNoise(1.3 * touch.Length, tone * 1.3, tone * 0.7, random);
        const double phase = random.Between(0, 6);
        for (std::size_t i = 0; i < voice.size(); ++i)
            voice[i] *= std::max(std::sin(phase + 2 * std::numbers::pi * pace * double(i) / Rate), 0.0);
        Mix(crowd, voice, 0.35);
    }
    Swell(crowd, 0.15, 0.4);
    return crowd;
}

TSamples Bugle(const TTouch& touch, TRandom& random) {
    return PlayNote(Voice::Horn, 392 * touch.Pitch, 0.22 * touch.Length, random);
}

struct TInstrument {
    std::string_view Name;
    TSamples (*Play)(const TTouch& touch, TRandom& random);
};
constexpr TInstrument Instruments[] = {
    {"click", Click}, {"wood", Wood},       {"metal", Metal}, {"bell", Bell},   {"paper", Paper},  {"drum", Drum},
    {"snare", Snare}, {"shot", Shot},       {"gun", Gun},     {"step", Step},   {"hoof", Hoof},    {"steam", Steam},
    {"motor", Motor}, {"whistle", Whistle}, {"wave", Wave},   {"bugle", Bugle}, {"murmur", Murmur}};

// --- Music

/// A tone of many partials, each weaker than the one before, with a slow tremble.
TSamples Sustain(double pitch, double seconds, int partials, double brightness, double vibrato, TRandom& random) {
    constexpr int Steps = 2048;
    std::vector<double> wave(Steps + 1); // one swing, and its first point again
    double level = 1;
    for (int partial = 1; partial <= partials && pitch * partial < Rate * 0.4; ++partial, level *= brightness)
        for (int step = 0; step <= Steps; ++step)
            wave[step] += level * std::sin(2 * std::numbers::pi * partial * step / Steps);

    TSamples samples(std::size_t(seconds * Rate));
    const double trembleSpeed = 2 * std::numbers::pi * 5.1 / Rate, full = 0.6 * Rate, start = random.Between(0, 6);
    double place = 0, bend = 1;
    for (std::size_t i = 0; i < samples.size(); ++i) {
        constexpr int SamplesPerBend = 64;
        if (i % SamplesPerBend == 0)
            bend = 1 + vibrato * std::min(double(i) / full, 1.0) * std::sin(start + trembleSpeed * double(i));
        const int step = int(place);
        samples[i] = wave[step] + (place - step) * (wave[step + 1] - wave[step]);
        place += Steps * pitch * bend / Rate;
        if (place >= Steps) place -= Steps;
    }
    return samples;
}

} // namespace

bool Play(std::string_view name, const TTouch& touch, TTrack& track, TRandom& random) {
    const auto* found = std::ranges::find(Instruments, name, &TInstrument::Name);
    if (found == std::end(Instruments)) return false;
    track.Add(touch.Start, found->Play(touch, random), touch.Level);
    return true;
}

std::vector<double> PlayNote(Voice voice, double pitch, double seconds, TRandom& random) {
    TSamples samples;
    switch (voice) {
    case Voice::Strings:
        // Three players are never quite together.
        for (const double tune : {0.9985, 1.0, 1.0015})
            Mix(samples, Sustain(pitch * tune, seconds + 0.8, 7, 0.55, 0.002, random), 0.22);
        Swell(samples, 0.9, 1.0);
        return samples;
    case Voice::Flute:
        samples = Sustain(pitch, seconds + 0.15, 3, 0.22, 0.004, random);
        Mix(samples, MakeNoise(seconds, pitch * 2.2, pitch * 0.9, random), 0.05);
        Swell(samples, 0.09, 0.22);
        return samples;
    case Voice::Horn:
        samples = Sustain(pitch, seconds + 0.1, 8, 0.62, 0.001, random);
        Swell(samples, 0.05, 0.12);
        return samples;
    case Voice::Harp: {
        const double ring = 0.7;
        samples =
            Strike(2.6, pitch, {{1, 0.7, ring}, {2, 0.3, ring * 0.6}, {3, 0.16, ring * 0.4}, {4, 0.08, ring * 0.25}});
        Swell(samples, 0.006, 0.2);
        return samples;
    }
    case Voice::Drum: return Drum({.Pitch = pitch / 72}, random);
    }
    return samples;
}

} // namespace sound
