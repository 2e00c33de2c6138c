// The stopwatches.
#include "foundation/UProfiler.h"

#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UConvert.h"
#include "platform/Clock.h"

#include <algorithm>
#include <array>

namespace {

std::array<std::int64_t, 1000> Started{};
std::int64_t Overhead = 0;

std::int64_t MicrosecondsSince(std::int64_t start) {
    return Round64(static_cast<double>(std::max<std::int64_t>(platform::Nanoseconds() - start - Overhead, 0)) / 1000);
}

} // namespace

void ProfilerInit() {
    ProfilerStart(0);
    Overhead = platform::Nanoseconds() - Started[0];
}

void ProfilerStart(int slot) {
    Started.at(slot) = platform::Nanoseconds();
}

std::int64_t ProfilerStop(int slot) {
    return MicrosecondsSince(Started.at(slot));
}

std::int64_t ProfilerStop(int slot, std::string_view name) {
    const std::int64_t elapsed = ProfilerStop(slot);
    LogWrite({name, FormatFixed(static_cast<double>(elapsed), 1), "\xB5s"}, Reporting, PadFirst::No, ForceFlush::No,
             MainLog);
    return elapsed;
}

TStopwatch::TStopwatch() : Start(platform::Nanoseconds()) {}

std::int64_t TStopwatch::Microseconds() const {
    return MicrosecondsSince(Start);
}
