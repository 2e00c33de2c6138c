// Timers that call somebody every now and then, between two frames.
#pragma once

#include <cstdint>
#include <functional>

class TThreadTimer {
public:
    TThreadTimer() = default;
    TThreadTimer(const TThreadTimer&) = delete;
    ~TThreadTimer() { SetEnabled(false); }

    int Interval = 1000; ///< milliseconds
    std::function<void()> OnTimer;

    /// The first call comes at once.
    void SetEnabled(bool enabled);
    bool IsEnabled() const;

    /// The main loop calls this. True when somebody was called.
    static bool RunDue();
    /// When the next one is due, in platform::Milliseconds().
    static std::int64_t GetNextCall();

private:
    std::int64_t NextCall = 0;
};
