#include "platform/devices/SoundClock.h"

#include <gtest/gtest.h>

namespace {

constexpr std::int64_t second = 10'000'000, millisecond = second / 1'000;
constexpr int rate = 48'000, perBuffer = rate / 100;

// A card that is a little fast, on a computer that is often busy.
TEST(SoundClock, FollowsTheCardForHours) {
    SoundClock clock(rate);
    constexpr double speed = 1.0002;
    for (std::int64_t i = 1; i < 2 * 3600 * 100; ++i) {
        const auto heard = static_cast<std::int64_t>(static_cast<double>(i * second / 100) / speed);
        const std::int64_t delay = i % 100 < 5 ? 0 : i * 7'919 % (80 * millisecond);
        const std::int64_t start = clock.Add(perBuffer, heard + delay);
        ASSERT_NEAR(static_cast<double>(start - (i - 1) * second / 100), 0, millisecond);
        if (i > 100) {
            ASSERT_NEAR(static_cast<double>(clock.FromSystemTime(heard) - i * second / 100), 0, 2 * millisecond);
        }
    }
}

TEST(SoundClock, LeavesOutWhatWasNotHeard) {
    SoundClock clock(rate);
    constexpr int pause = 250; // buffers
    std::int64_t start = 0;
    for (int i = 1; i < 2'000; ++i) {
        if (i < 500 || i >= 500 + pause) {
            start = clock.Add(perBuffer, i * second / 100);
            ASSERT_EQ(clock.FromSystemTime(i * second / 100), i * second / 100) << i;
        }
    }
    EXPECT_EQ(start, 1'998 * second / 100);
}

} // namespace
