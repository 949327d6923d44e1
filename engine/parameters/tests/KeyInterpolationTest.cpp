#include "engine/parameters/KeyInterpolation.h"

#include <gmock/gmock.h>

using namespace OrvanAV;

namespace {

TEST(KeyInterpolation, Curves) {
    struct Row {
        int kind;
        double atQuarter, atEnd;
    };
    constexpr Row Rows[] = {{0, 1, 1},       {1, 0, 0},      {2, 0.25, 1}, {3, 0.0625, 1}, {4, 0.4375, 1},
                            {5, 0.15625, 1}, {6, 0.4375, 1}, {7, 0.25, 1}, {-1, 0.25, 1}};
    for (const Row& row : Rows) {
        const auto kind = static_cast<KeyInterpolation>(row.kind);
        EXPECT_DOUBLE_EQ(EvaluateFunction(kind, 0.25), row.atQuarter) << row.kind;
        EXPECT_DOUBLE_EQ(EvaluateFunction(kind, 1), row.atEnd) << row.kind;
    }
    double coefficients[4] = {9, 9, 9, 9};
    GetCubicCoeffs(static_cast<KeyInterpolation>(7), coefficients);
    EXPECT_THAT(coefficients, testing::Each(0));
}

} // namespace
