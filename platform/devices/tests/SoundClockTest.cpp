#include "platform/devices/SoundClock.h"

#include <gtest/gtest.h>

namespace {

constexpr std::int64_t Second = 10'000'000, Millisecond = Second / 1'000;
constexpr int Rate = 48'000, PerBuffer = Rate / 100;

// A card that is a little fast, on a computer that is often busy.
TEST(SoundClock, FollowsTheCardForHours) {
    SoundClock clock(Rate);
    constexpr double Speed = 1.0002;
    for (std::int64_t i = 1; i < 2 * 3600 * 100; ++i) {
        const auto heard = static_cast<std::int64_t>(static_cast<double>(i * Second / 100) / Speed);
        const std::int64_t delay = i % 100 < 5 ? 0 : i * 7'919 % (80 * Millisecond);
        const std::int64_t start = clock.Add(PerBuffer, heard + delay);
        ASSERT_NEAR(static_cast<double>(start - (i - 1) * Second / 100), 0, Millisecond);
        if (i > 100) {
            ASSERT_NEAR(static_cast<double>(clock.FromSystemTime(heard) - i * Second / 100), 0, 2 * Millisecond);
        }
    }
}

TEST(SoundClock, LeavesOutWhatWasNotHeard) {
    SoundClock clock(Rate);
    constexpr int Pause = 250; // buffers
    std::int64_t start = 0;
    for (int i = 1; i < 2'000; ++i) {
        if (i < 500 || i >= 500 + Pause) {
            start = clock.Add(PerBuffer, i * Second / 100);
            ASSERT_EQ(clock.FromSystemTime(i * Second / 100), i * Second / 100) << i;
        }
    }
    EXPECT_EQ(start, 1'998 * Second / 100);
}

} // namespace
