#include "engine/foundation/TimeBase.h"
#include "engine/foundation/Double128.h"

#include <gtest/gtest.h>
#include <random>

using namespace OrvanAV;

namespace {

TEST(TimeBase, SecondsAndTicks) {
    EXPECT_EQ(CTPos(Seconds(1)), TicksPerSecond);
    EXPECT_EQ(CTPos(1).GetSamples(), 1);
    EXPECT_EQ(CTPos(Seconds(1)).GetSeconds(), 1.0);
    EXPECT_EQ(CTDur(Seconds(0.5 / 8'820'000'000)), 1); // halves go up
    EXPECT_EQ(CTDur(Seconds(-0.5 / 8'820'000'000)), 0);
    EXPECT_EQ(CTDur(-8'819'999).GetMilliseconds(), 0);
    EXPECT_EQ(CTDur(881).Get100Nanoseconds(), 0);
    EXPECT_TRUE(CTPos(5) > CTDur(4) && CTPos(5) > 4 && 4 < CTPos(5));
    EXPECT_EQ(CTPos(7) - CTPos(5) + CTDur(1), CTDur(3));
    EXPECT_EQ(CTPos(7) - 1, CTPos(6));
}

TEST(TimeBase, UsualRatesAreExactOverTheWholeRange) {
    struct Row {
        double rate;
        std::int64_t units, seconds;
    };
    constexpr Row Rows[] = {{23.976, 24'000, 1001}, {25, 25, 1},           {29.97, 30'000, 1001},
                            {1'000, 1'000, 1},      {59.94, 60'000, 1001}, {8'000, 8'000, 1},
                            {11'025, 11'025, 1},    {22'050, 22'050, 1},   {44'100, 44'100, 1},
                            {48'000, 48'000, 1},    {96'000, 96'000, 1},   {10'000'000, 10'000'000, 1}};
    std::mt19937_64 random(1);
    for (const Row& row : Rows) {
        for (int shift = 0; shift < 64; ++shift) {
            const auto ticks = static_cast<std::int64_t>(random()) >> shift;
            const __int128 units = __int128(ticks) * row.units / (__int128(row.seconds) * TicksPerSecond);
            ASSERT_EQ(CTPos(ticks).GetSamplesAtRate(row.rate), std::int64_t(units)) << row.rate << ' ' << ticks;
            CTPos back;
            back.SetSamplesAtRate(std::int64_t(units), row.rate);
            ASSERT_EQ(back, std::int64_t(units * row.seconds * TicksPerSecond / row.units)) << row.rate << ' ' << ticks;
        }
    }
}

TEST(TimeBase, OtherRatesRoundToTheNearestUnit) {
    EXPECT_EQ(CTPos(Seconds(1)).GetSamplesAtRate(29.972), 30);
    EXPECT_EQ(GetScaleToStandard(24), 367'500'000);
    EXPECT_EQ(GetScaleToStandard(29.97), 294'294'000);
    EXPECT_EQ(GetScaleFromStandard(0), 1);
    CTDur samples(Seconds(1));
    samples.SetFromStandardRate(32'000);
    EXPECT_EQ(samples, 32'000);
    samples.SetToStandardRate(32'000);
    EXPECT_EQ(samples, TicksPerSecond);
}

TEST(TimeBase, AFrameHoldsItsOwnStart) {
    for (const double rate : {23.976, 24.0, 25.0, 29.97, 30.0, 50.0, 59.94, 60.0, 12.3456}) {
        for (const std::int64_t frame : {-100'001, -1, 0, 1, 100, 107'892, 1'000'000'007}) {
            const CTPos start = FrameStart(frame, rate);
            EXPECT_EQ(FrameAt(start, rate), frame) << rate;
            EXPECT_EQ(FrameAt(start - 1, rate), frame - 1) << rate;
        }
    }
    EXPECT_EQ(FrameStart(30'000, 29.97), CTPos(Seconds(1001)));
    EXPECT_EQ(FrameStart(60'000, 59.94), CTPos(Seconds(1001)));
    EXPECT_EQ(FrameStart(0, 0), CTPos(0)); // a still picture, or a damaged file
}

TEST(Double128, KeepsWholePartsExact) {
    const std::int64_t large = 8'820'000'000 * 86'400 + 1;
    EXPECT_EQ(CDouble128(large) * CDouble128(3, 0.0), CDouble128(large * 3));
    EXPECT_EQ(double(CDouble128(3, 0.5) * CDouble128(2)), 7);
    EXPECT_EQ(double(CDouble128(7) / CDouble128(2.0)), 3.5);
    EXPECT_EQ(CDouble128(2, -1.5), CDouble128(1, -0.5));
    EXPECT_EQ(CDouble128(5, -0.3).Floor(), 4);
    EXPECT_EQ(CDouble128(5, -0.3).Ceil(), 5);
}

} // namespace
