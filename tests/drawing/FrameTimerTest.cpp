// The pace of the frames.
#include "drawing/UFrameTimer.h"
#include "platform/Clock.h"

#include <gtest/gtest.h>

TEST(FrameTimer, DrawsAtItsRateAndCountsFullSeconds) {
    const struct {
        const char* Case;
        int Target, Rate;
    } cases[] = {{"the usual rate", 25, 25}, {"while hosting", 100, 100}, {"no target", 0, 100}, {"idle", 10, 10}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Case);
        platform::FixClock(1'000'000);
        TFrameTimer timer;
        EXPECT_FALSE(timer.IsDue());
        timer.SetTargetRate(c.Target);
        timer.Start();
        EXPECT_FALSE(timer.IsDue()) << "the first frame comes after one interval";
        for (int elapsed = 0; elapsed < 2500; ++elapsed) {
            platform::Sleep(1);
            if (!timer.IsDue()) continue;
            EXPECT_EQ(platform::Milliseconds(), timer.NextFrame());
            timer.CountFrame();
            if (elapsed < 900) EXPECT_EQ(timer.GetRate(), 0);
        }
        EXPECT_NEAR(timer.GetRate(), c.Rate, 1);
    }
    platform::FixClock({});
}
