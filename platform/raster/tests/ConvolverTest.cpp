#include "platform/raster/Convolver.h"
#include "platform/raster/MemoryBitmap.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

TEST(Convolver, SpreadsAPointAsAGaussian) {
    for (const double strength : {1.5, 2.6, 3.0, 5.3, 7.9, 9.0, 20.0}) {
        SCOPED_TRACE(strength);
        CRasterMemoryBitmap mask(200, 200, 8);
        mask.Clear(255, {0, 0, 100, 200}); // an edge: the integral of the Gaussian
        CConvolver convolver;
        ASSERT_TRUE(convolver.SetGaussian(strength));
        ASSERT_TRUE(convolver.Convolve(mask, mask, {0, 0, 200, 200}));
        for (int x = 0; x < 200; ++x) {
            const double expected = 127.5 * std::erfc((x + 0.5 - 100) / strength / std::sqrt(2));
            ASSERT_NEAR(*mask.GetBits(CPoint(x, 77)), expected, 3) << x;
            ASSERT_NEAR(*mask.GetBits(CPoint(x, 0)), *mask.GetBits(CPoint(x, 77)), 1) << x; // the borders go on
        }
    }
}

TEST(Convolver, ReadsAroundThePartThatItWrites) {
    CRasterMemoryBitmap picture(60, 60, 32), all, part;
    picture.Clear(0xFF3060C0, {20, 20, 40, 40});
    CConvolver convolver;
    convolver.SetGaussian(2);
    ASSERT_TRUE(convolver.Convolve(all, picture, {0, 0, 60, 60}));
    ASSERT_TRUE(convolver.Convolve(part, picture, {15, 18, 30, 35}));
    EXPECT_EQ(part.Size(), CSize(15, 17));
    for (int y = 0; y < 17; ++y) {
        for (int x = 0; x < 15; ++x) {
            ASSERT_EQ(std::memcmp(part.GetBits(CPoint(x, y)), all.GetBits(CPoint(x + 15, y + 18)), 4), 0);
        }
    }
    const BYTE* const faint = all.GetBits(CPoint(17, 30)); // colours do not darken where the picture fades
    EXPECT_GT(faint[3], 10);
    EXPECT_LT(faint[3], 100);
    EXPECT_NEAR(faint[0], 0xC0, 8);
}

TEST(Convolver, EachPartIsThatOfTheWhole) { // however strong, wherever it begins, on any number of threads
    CRasterMemoryBitmap picture(700, 400, 24), all(700, 400, 32), part(33, 21, 32);
    for (int i = 0; i < 700 * 400 * 3; ++i) {
        picture.GetBits()[i] = static_cast<BYTE>(i * 7 / 50 + i / 9000 * 40);
    }
    for (const double strength : {0.5, 2.0, 4.0, 30.0}) {
        const GaussianBlur blur{strength, {0, 0, 701, 400}}; // only on the right there is nothing
        BlurPicture(all.GetSurface(), picture.GetPixels(), {}, blur);
        EXPECT_EQ(all.GetBits(CPoint(0, 0))[3], 255);
        EXPECT_LT(all.GetBits(CPoint(699, 200))[3], 230);
        for (const CPoint from : {CPoint(0, 0), CPoint(301, 190), CPoint(666, 379)}) {
            BlurPicture(part.GetSurface(), picture.GetPixels(), from, blur);
            for (int y = 0; y < 21; ++y) {
                const BYTE *const own = part.GetBits(CPoint(0, y)), *const whole = all.GetBits(from + CSize(0, y));
                ASSERT_TRUE(std::equal(own, own + 33 * 4, whole, [](int a, int b) { return std::abs(a - b) <= 1; }))
                    << strength << " at " << from.x << ", row " << y;
            }
        }
    }
}

} // namespace
