// When the next frame is due, and how many were drawn in the last second.
#pragma once

#include <cstdint>

/// The main loop waits for events until NextFrame(), and draws when IsDue().
class TFrameTimer {
public:
    /// The first frame is due one interval later.
    void Start();
    void Stop() { Running = false; }

    /// Frames a second; 0 draws as fast as MaxRate allows.
    void SetTargetRate(int rate) { TargetRate = rate; }
    static constexpr int MaxRate = 100;

    /// In platform::Milliseconds().
    std::int64_t NextFrame() const;
    bool IsDue() const;
    /// To be called as a frame begins.
    void CountFrame();
    /// Frames of the last full second.
    int GetRate() const { return Rate; }

private:
    bool Running = false;
    int TargetRate = 25, Rate = 0, Counted = 0;
    std::int64_t LastFrame = 0, SecondStart = 0;
};
