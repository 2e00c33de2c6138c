// Pacing the frames.
#include "drawing/UFrameTimer.h"

#include "platform/Clock.h"

#include <algorithm>

void TFrameTimer::Start() {
    Running = true;
    LastFrame = SecondStart = platform::Milliseconds();
    Rate = Counted = 0;
}

std::int64_t TFrameTimer::NextFrame() const {
    const int rate = TargetRate > 0 ? std::min(TargetRate, MaxRate) : MaxRate;
    return LastFrame + 1000 / rate;
}

bool TFrameTimer::IsDue() const {
    return Running && platform::Milliseconds() >= NextFrame();
}

void TFrameTimer::CountFrame() {
    LastFrame = platform::Milliseconds();
    if (LastFrame - SecondStart >= 1000) {
        Rate = Counted;
        Counted = 0;
        SecondStart = LastFrame;
    }
    ++Counted;
}
