#include "platform/kernel/Spline.h"

#include <gtest/gtest.h>

#include <cmath>

namespace Kernel {
namespace {

TEST(Spline, GoesThroughItsKnotsWithoutAKinkAndIsLevelOutside) {
    const CSpline spline({{0.9, 0.8}, {0.1, 0.2}, {0.3, 0.6}, {0.4, 0.5}, {0.8, 0.3}});
    constexpr double Step = 1e-6;
    for (const auto [x, y] : spline.GetKnots()) {
        EXPECT_NEAR(spline.Interpolate(x), y, 1e-12);
        if (x > 0.1 && x < 0.9) {
            EXPECT_NEAR((y - spline.Interpolate(x - Step)) / Step, (spline.Interpolate(x + Step) - y) / Step, 1e-3);
        }
    }
    EXPECT_EQ(spline.Interpolate(0), 0.2);
    EXPECT_EQ(spline.Interpolate(1), 0.8);
    EXPECT_NEAR(spline.LinearInterpolate(0.6), 0.4, 1e-12);
}

TEST(Spline, AnyKnotsMakeACurve) {
    EXPECT_EQ(CSpline(std::vector<CSpline::Knot>()), CSpline());
    EXPECT_EQ(CSpline({{NAN, -3}, {0, 0.5}, {7, 7}}), CSpline());
}

} // namespace
} // namespace Kernel
