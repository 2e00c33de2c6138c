// A window that nobody sees, painted by the processor, and the time that something takes.
#pragma once

#include "platform/Clock.h"
#include "platform/media/Canvas.h"

#include <cstdlib>

inline constexpr int Width = 1920, Height = 1080;

inline double MillisecondsOf(auto body) {
    const std::int64_t start = platform::Nanoseconds();
    body();
    return double(platform::Nanoseconds() - start) / 1e6;
}

inline platform::Window::Options OpenHidden() {
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    setenv("SDL_RENDER_DRIVER", "software", 1);
    return {"Bench", Width, Height};
}
