#include "engine/foundation/TimeTransform.h"
#include "platform/base/File.h"
#include "platform/kernel/PtrMap.h"

#include <gtest/gtest.h>

using namespace OrvanAV;

namespace {

CTRange Range(int left, int right) {
    return CTRange(CTPos(left), CTPos(right));
}

TEST(TimeRange, Proportions) {
    EXPECT_EQ(Range(-3, 0).Centre(), -1);
    CDouble128 exact;
    Range(-3, 0).Centre(exact);
    EXPECT_EQ(double(exact), -1.5);
    EXPECT_EQ(Range(0, 3).Interpolate(0.5), 2);
    EXPECT_EQ(Range(1000, 2000).EvaluatePos(50, Range(0, 100)), 1500);
    CTRange full;
    full.SetFull();
    EXPECT_TRUE(full.IsFull());
    EXPECT_EQ(full.Centre(), 0);
}

TEST(TimeTransform, MapsAndRounds) {
    const CTimeXForm odd(1, CDouble128(5, -0.3));
    constexpr std::int64_t Expected[] = {7, 6, 7, 7, 7, 0};
    for (int mode = 0; mode < 6; ++mode) {
        EXPECT_EQ(odd.ApplyTo(CTPos(2), static_cast<Round_Mode>(mode)), Expected[mode]) << mode;
    }
    EXPECT_EQ(CTimeXForm(2, 10) + CTimeXForm(3, 1), CTimeXForm(6, 31));
    CTimeXForm inverse;
    EXPECT_FALSE(CTimeXForm(1e-21, 4).GetInverse(inverse));
    EXPECT_TRUE(inverse.IsIdentity());

    CTimeXForm map;
    map.SetFromAB(2, 100, 10);
    EXPECT_EQ(map.ApplyTo(CTPos(11), Round_Nearest), 102);
    map.SetFromRanges(Range(100, 200), Range(0, 50));
    EXPECT_EQ(map, CTimeXForm(2, 100));
    map.SetFromRanges(Range(100, 200), Range(7, 7));
    EXPECT_EQ(map, CTimeXForm(2, 100));

    CTRange outside = Range(1, 4), inside = outside;
    CTimeXForm(0.5, 0).ApplyMax(outside);
    CTimeXForm(0.5, 0).ApplyMin(inside);
    EXPECT_EQ(outside, Range(0, 2));
    EXPECT_EQ(inside, Range(1, 2));
}

TEST(TimeTransform, LongFilmsKeepEveryTick) {
    const std::int64_t day = 86'400 * TicksPerSecond;
    CTimeXForm map;
    map.SetFromAB(1, day + 1, 0);
    EXPECT_EQ(map.ApplyTo(CTPos(3), Round_Nearest), day + 4);
    CTRange full;
    full.SetFull();
    CTimeXForm(4, 0).ApplyTo(full, Round_Nearest); // stays at the ends
    EXPECT_TRUE(full.IsFull());
}

TEST(TimeRecords, KnownBytes) {
    CSharedFile file;
    {
        CArchive archive(&file, CArchive::store);
        archive << Range(1, -1) << CTimeXForm(0.5, 3);
    }
    const std::vector<BYTE> expected = {10, 0, 0, 0, 1,   0,   0,   0,   1,   0,   0,    0,    0, 0, 0, 0,
                                        1,  0, 0, 0, 255, 255, 255, 255, 255, 255, 255,  255, // range
                                        10, 0, 0, 0, 0,   0,   0,   0,   0,   0,   0xE0, 0x3F, 1, 0, 0, 0,
                                        3,  0, 0, 0, 0,   0,   0,   0,   0,   0,   0,    0,    0, 0, 0, 0};
    std::vector<BYTE> stored(file.GetLength());
    file.SeekToBegin();
    file.Read(stored.data(), static_cast<UINT>(stored.size()));
    EXPECT_EQ(stored, expected);

    file.SeekToBegin();
    CArchive archive(&file, CArchive::load);
    CTRange range;
    CTimeXForm transform;
    archive >> range >> transform;
    EXPECT_EQ(range, CTRange(CTPos(1), CTPos(-1)));
    EXPECT_EQ(transform, CTimeXForm(0.5, 3));
}

} // namespace
