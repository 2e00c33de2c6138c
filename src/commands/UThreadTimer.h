// Timers that call somebody every now and then, between two frames and never while a turn is hosted.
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

    /// The main loop calls this.
    static void RunDue();

private:
    std::int64_t NextCall = 0;
};
