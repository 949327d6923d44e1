#include "engine/foundation/StreamInfo.h"
#include "engine/parameters/CropParams.h"
#include "engine/parameters/MotionParams.h"
#include "platform/base/File.h"

#include <gtest/gtest.h>

#include <numbers>
#include <random>

namespace OrvanAV {
namespace {

constexpr double Wide = 16.0 / 9;

void ExpectNear(const O2DDblRect& a, const O2DDblRect& b) {
    EXPECT_NEAR(a.left, b.left, 1e-9);
    EXPECT_NEAR(a.top, b.top, 1e-9);
    EXPECT_NEAR(a.right, b.right, 1e-9);
    EXPECT_NEAR(a.bottom, b.bottom, 1e-9);
}

template<class T>
T Reread(T params) {
    CSharedFile file;
    CArchive writer(&file, CArchive::store);
    params.Serialize(writer);
    writer.Close();
    file.SeekToBegin();
    CArchive reader(&file, CArchive::load);
    T read;
    read.Serialize(reader);
    return read;
}

TEST(CropParams, AddsBarsOnlyWhereMuchWouldBeLost) {
    const CCropParams crop;
    ExpectNear(crop.GetSrcRect(4.0 / 3, Wide), {0, 0, 1, 1});
    ExpectNear(crop.GetDstRect(4.0 / 3, Wide), {0.125, 0, 0.875, 1});
    EXPECT_EQ(crop.ResolveMode(1.8, Wide), CCropParams::CropNormal);
    const double kept = Wide / 1.8;
    ExpectNear(crop.GetSrcRect(1.8, Wide), {(1 - kept) / 2, 0, (1 + kept) / 2, 1});
    ExpectNear(crop.GetDstRect(Wide, Wide), {0, 0, 1, 1});
    ExpectNear(crop.GetDstRect(1.74, Wide), {0, 0, 1, 1});
}

TEST(CropParams, GivesBackTheRectangleThatWasSet) {
    const O2DDblRect part(0.2, 0.1, 0.7, 0.4);
    for (const auto mode : {CCropParams::CropLetterbox, CCropParams::CropStretch}) {
        CCropParams crop;
        crop.SetMode(mode);
        crop.SetSrcRect(part, 1.5, Wide);
        ExpectNear(Reread(crop).GetSrcRect(1.5, Wide), part);
        crop.SetSrcRect({0.3, 0.3, 0.3, 0.9}, 1.5, Wide); // nothing can be shown of it
        ExpectNear(crop.GetSrcRect(1.5, Wide), part);
        EXPECT_TRUE(Reread(crop) == crop);
    }
}

TEST(CropParams, KeepsItsShapeOnceItWasAsked) {
    CCropParams crop;
    crop.SetMode(CCropParams::CropLetterbox);
    crop.GetSrcRect(4.0 / 3, Wide);
    ExpectNear(crop.GetDstRect(Wide, Wide), {0.125, 0, 0.875, 1});
}

TEST(MotionParams, AreTheTransformTheyWereMadeFrom) {
    CDIBFormat format(CSize(720, 576));
    format.SetPixelAspectRatio(59.0 / 54);
    O2DLtPlanar composed;
    CMotionParams().GetComposed(composed, format);
    EXPECT_TRUE(composed.IsIdentity());

    std::mt19937 random(1);
    std::uniform_real_distribution<double> any(-1, 1);
    for (int i = 0; i < 200; ++i) {
        const Kernel::CMatrix matrix = {any(random),       any(random),       any(random) * 500,
                                        any(random),       any(random),       any(random) * 500,
                                        any(random) / 2e3, any(random) / 2e3, 1};
        CMotionParams motion;
        motion.SetComposed(matrix, {300, 200}, format, 40);
        EXPECT_LE(std::fabs(motion.GetRotation() - 40), std::numbers::pi + 1e-9);
        Reread(motion).GetComposed(composed, format);
        composed.Normalize();
        EXPECT_TRUE(composed.IsAlmostEqual(O2DLtPlanar(matrix), 1e-6)) << i;
    }
}

TEST(MotionParams, BlendForTheEye) {
    double numerator = 0, denominator = 0;
    CMotionParams::Rationalize(-0.25, numerator, denominator);
    EXPECT_TRUE(numerator == -1 && denominator == 4);

    CMotionParams from, to;
    to.SetS(O2DLtScale(0.5, 2));
    to.SetRotation(4 * std::numbers::pi);
    to.SetClip(true);
    const auto at = [&](double progress) {
        const Kernel::CPtr<CParams> between = from.TweenParams(progress, &to);
        return dynamic_cast<const CMotionParams&>(*between);
    };
    EXPECT_NEAR(at(0.5).GetS().GetM11(), 2.0 / 3, 1e-12);
    EXPECT_NEAR(at(0.5).GetS().GetM22(), 1.5, 1e-12);
    EXPECT_NEAR(at(0.25).GetRotation(), std::numbers::pi, 1e-12);
    EXPECT_FALSE(at(0.999).IsClip());
    EXPECT_TRUE(at(1) == to && at(0) == from);
}

} // namespace
} // namespace OrvanAV
