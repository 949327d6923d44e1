#include "platform/kernel/Colours.h"
#include "platform/kernel/ExpiryCache.h"
#include "platform/kernel/Interval.h"

#include <gtest/gtest.h>

namespace Kernel {
namespace {

using Interval = CInterval<int>;

Interval Closed(int left, int right) {
    return Interval(left, right, true, true);
}
Interval Subtracted(Interval from, const Interval& part) {
    from.Subtract(part);
    return from;
}

TEST(Interval, CombinesEndsAndTheirKinds) {
    EXPECT_EQ(Interval(0, 10) & Interval(10, 20), Interval());
    EXPECT_EQ(Closed(0, 10) & Interval(10, 20), Closed(10, 10));
    EXPECT_FALSE(Closed(10, 10).IsEmpty());
    EXPECT_TRUE(Interval(10, 10).IsEmpty());
    EXPECT_EQ(Interval(0, 10, false, true) & Interval(0, 20), Interval(0, 10, false, true));
    EXPECT_EQ(Interval(0, 10) | Interval(20, 30), Interval(0, 30));
    EXPECT_EQ(Interval(0, 10, false, false) | Closed(0, 5), Interval(0, 10));
    EXPECT_EQ(Interval(5, 5) | Interval(7, 7), Interval(7, 7));

    EXPECT_TRUE(Interval(0, 10) < Interval(10, 20));
    EXPECT_FALSE(Closed(0, 10) < Interval(10, 20));
    EXPECT_TRUE(Closed(0, 10).Contains(10) && !Interval(0, 10).Contains(10) && Interval(0, 10).Contains(0));
    EXPECT_FALSE(Interval(0, 10).Contains(Interval(5, 5)));

    EXPECT_EQ(Subtracted(Interval(0, 100), Interval(40, 60)), Interval(0, 100));
    EXPECT_EQ(Subtracted(Interval(0, 100), Interval(50, 150)), Interval(0, 50));
    EXPECT_EQ(Subtracted(Interval(0, 100), Interval(-10, 50)), Interval(50, 100));
    EXPECT_EQ(Subtracted(Interval(0, 100), Interval(-10, 200)), Interval());

    Interval turned(10, 0, false, true);
    turned.Normalize();
    EXPECT_EQ(turned, Interval(0, 10));
}

struct Cache : CExpiryCache<std::string, int> {
    using CExpiryCache::CExpiryCache;
    std::int64_t GetStamp() const override { return ++now; }
    std::string Keys() {
        std::string keys;
        for (const auto& [key, entry] : m_entries) {
            keys += std::to_string(key) + " ";
        }
        return keys;
    }
    mutable std::int64_t now = 0;
};

TEST(ExpiryCache, DropsWhatWasNotUsedForLong) {
    Cache cache(100, 8);
    for (int key = 0; key < 8; ++key) {
        cache.Insert(key, "item", 0);
    }
    std::string item;
    EXPECT_TRUE(cache.Find(1, item) && !cache.Find(9, item));
    cache.Insert(8, "item", 0);
    EXPECT_EQ(cache.Keys(), "1 4 5 6 7 8 "); // three quarters
    cache.Insert(7, "large", 60);
    cache.Insert(7, "smaller", 50);
    cache.Insert(9, "large", 50);
    EXPECT_TRUE(cache.Find(7, item) && item == "smaller");
    cache.Insert(10, "one byte too many", 1);
    EXPECT_EQ(cache.Keys(), "7 10 ");
    cache.Flush();
    cache.Insert(1, "all", 100);
    EXPECT_EQ(cache.Keys(), "1 ");
}

TEST(Colours, ConvertBothWays) {
    EXPECT_EQ(HSLToRGB(270.0, 0.2, 0.8), RGB(204, 194, 214));
    EXPECT_EQ(HSLToRGB(270.0, 0.2, 0.7), RGB(179, 163, 194));
    EXPECT_EQ(HSLToRGB(210.0, 0.4, 0.9), RGB(219, 230, 240));
    EXPECT_EQ(HSLToRGB(-120, 255, 128), HSLToRGB(240, 255, 128));
    for (COLORREF colour = 0; colour < 0x1000000; colour += 4099) {
        double h = 0, s = 0, l = 0;
        RGBToHSL(colour, h, s, l);
        ASSERT_EQ(HSLToRGB(h, s, l), colour);
    }
}

} // namespace
} // namespace Kernel
