// The system's clocks, or the one that a test has stopped.
#include "platform/Clock.h"

#include <chrono>
#include <thread>
#include <time.h>

namespace platform {
namespace {

constexpr std::int64_t NanosecondsPerMillisecond = 1'000'000, NanosecondsPerSecond = 1'000'000'000;

std::optional<std::int64_t> FixedNanoseconds;

tm LocalParts(time_t seconds) {
    tm parts{};
    (FixedNanoseconds ? gmtime_r : localtime_r)(&seconds, &parts);
    return parts;
}

std::string Formatted(std::int64_t seconds, const char* format) {
    const tm parts = LocalParts(seconds);
    char text[32];
    return {text, strftime(text, sizeof text, format, &parts)};
}

} // namespace

std::int64_t Nanoseconds() {
    if (FixedNanoseconds) return *FixedNanoseconds;
    return std::chrono::nanoseconds(std::chrono::steady_clock::now().time_since_epoch()).count();
}

std::int64_t Milliseconds() {
    return Nanoseconds() / NanosecondsPerMillisecond;
}

std::int64_t Now() {
    return FixedNanoseconds ? *FixedNanoseconds / NanosecondsPerSecond : time(nullptr);
}

DateTime LocalTime(std::int64_t seconds) {
    const tm parts = LocalParts(seconds);
    return {parts.tm_year + 1900, parts.tm_mon + 1, parts.tm_mday, parts.tm_hour, parts.tm_min, parts.tm_sec};
}

std::string DateText(std::int64_t seconds) {
    return Formatted(seconds, "%Y-%m-%d");
}

std::string TimeText(std::int64_t seconds) {
    return Formatted(seconds, "%H:%M:%S");
}

void Sleep(int milliseconds) {
    if (FixedNanoseconds)
        *FixedNanoseconds += milliseconds * NanosecondsPerMillisecond;
    else
        std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
}

void FixClock(std::optional<std::int64_t> seconds) {
    FixedNanoseconds.reset();
    if (seconds) FixedNanoseconds = *seconds * NanosecondsPerSecond;
}

bool IsClockFixed() {
    return FixedNanoseconds.has_value();
}

} // namespace platform
