// Calling the timers that are due.
#include "commands/program/UThreadTimer.h"

#include "foundation/UGuard.h"
#include "platform/Clock.h"

namespace {

constexpr int ShortestPause = 2;
std::vector<TThreadTimer*> Enabled;

} // namespace

void TThreadTimer::SetEnabled(bool enabled) {
    if (enabled == IsEnabled()) return;
    if (enabled)
        Enabled.push_back(this);
    else
        std::erase(Enabled, this);
    NextCall = 0;
}

bool TThreadTimer::IsEnabled() const {
    return Contains(Enabled, this);
}

bool TThreadTimer::RunDue() {
    bool called = false;
    for (TThreadTimer* timer : std::vector(Enabled)) {
        const std::int64_t now = platform::Milliseconds();
        // The call before may have ended it.
        if (!Contains(Enabled, timer) || now < timer->NextCall) continue;
        called = true;
        Guarded("TThreadTimer", [&] {
            if (timer->OnTimer) timer->OnTimer();
        });
        if (Contains(Enabled, timer))
            timer->NextCall = std::max(now + timer->Interval, platform::Milliseconds() + ShortestPause);
    }
    return called;
}

std::int64_t TThreadTimer::GetNextCall() {
    std::int64_t next = std::numeric_limits<std::int64_t>::max();
    for (const TThreadTimer* timer : Enabled) next = std::min(next, timer->NextCall);
    return next;
}
