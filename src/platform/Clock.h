// The time of day, the counters that measure durations, and waiting.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace platform {

/// Counters that only go forward, from some moment in the past.
std::int64_t Nanoseconds();
std::int64_t Milliseconds();

/// Seconds since 1970.
std::int64_t Now();

struct DateTime {
    int Year = 0, Month = 0, Day = 0, Hour = 0, Minute = 0, Second = 0;
};
DateTime LocalTime(std::int64_t seconds = Now());
/// "1805-12-02" and "14:05:09", in local time.
std::string DateText(std::int64_t seconds = Now());
std::string TimeText(std::int64_t seconds = Now());

void Sleep(int milliseconds);

/// For tests: stops all clocks at these seconds since 1970, in UTC; then only Sleep moves them, and at once.
/// Nothing lets them run again.
void FixClock(std::optional<std::int64_t> seconds);
bool IsClockFixed();

} // namespace platform
