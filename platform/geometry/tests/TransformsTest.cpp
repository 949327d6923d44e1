#include "platform/geometry/Transforms.h"

#include <gtest/gtest.h>

#include <numbers>

namespace {

constexpr double Pi = std::numbers::pi;

O2DLtRotate Turn(double degrees) {
    return {degrees * Pi / 180, OCAngle::Radians};
}

const O2DLtGeneral Samples[] = {
    O2DLtGeneral(),
    O2DLtGeneral(Turn(30)),
    O2DLtScale(2, 0.5) + Turn(100) + O2DLtTranslate(10, -20),
    O2DLtScale(-1, 1) + Turn(130),
    O2DLtScale(1, -1),
    O2DLtGeneral(1, 0.7, 0, 0, 1, 5),
    O2DLtGeneral(-1, 0.7, 0, 0.2, 1, 5),
    O2DLtScale(0, 3) + Turn(40),
    O2DLtScale(0, 0),
};

TEST(Transforms, TurnAnticlockwiseOnTheScreen) {
    const O2DDblPoint up = Turn(90).ApplyTo(O2DDblPoint(1, 0));
    EXPECT_NEAR(up.x, 0, 1e-9);
    EXPECT_NEAR(up.y, -1, 1e-9);
    EXPECT_EQ(O2DLtRotate(45 * 0.01745329238474369, OCAngle::Radians).GetDeg(), 4500);
    EXPECT_EQ((O2DLtRotate(30000) + O2DLtRotate(30000)).GetDeg(), 60000);
}

TEST(Transforms, ApplyTheFirstFirst) {
    const O2DLtGeneral both = O2DLtTranslate(1, 2) + O2DLtScale(10, 100);
    EXPECT_EQ(both.ApplyTo(O2DDblPoint(0, 0)), O2DDblPoint(10, 200));
    const O2DLtBase &first = O2DLtTranslate(1, 2), &second = O2DLtScale(10, 100);
    EXPECT_TRUE((first + second).IsAlmostEqual(both, 1e-9));
}

TEST(Transforms, TakenApartAndPutTogetherAreTheSame) {
    for (const O2DLtGeneral& whole : Samples) {
        SCOPED_TRACE(&whole - Samples);
        O2DLtTranslate translation;
        O2DLtScale scale, secondScale, stretch;
        O2DLtRotate rotation, secondRotation, angle;
        O2DLtGeneral rest;
        whole.PolarDecompose(translation, scale, rotation, rest);
        EXPECT_TRUE((rest + scale + rotation + translation).IsAlmostEqual(whole, 1e-9));
        whole.PolarDecompose(translation, scale, rotation, secondRotation, secondScale);
        EXPECT_TRUE((secondScale + secondRotation + scale + rotation + translation).IsAlmostEqual(whole, 1e-9));

        const O2DLtGeneral symmetric(whole.GetM11(), whole.GetM12(), 0, whole.GetM12(), whole.GetM22(), 0);
        symmetric.DecomposeStretch(angle, stretch);
        EXPECT_TRUE((angle.GetInverse() + stretch + angle).IsAlmostEqual(symmetric, 1e-9));
    }
}

TEST(Transforms, AnglesOfMirroredPicturesStayNearTheLastOne) {
    O2DLtTranslate translation;
    O2DLtScale scale;
    O2DLtRotate rotation;
    O2DLtGeneral rest;
    (O2DLtScale(1, -1)).PolarDecompose(translation, scale, rotation, rest);
    EXPECT_EQ(rotation.GetDeg(), 0);
    EXPECT_TRUE(rest.IsAlmostEqual(O2DLtScale(1, -1), 1e-9));
    (O2DLtScale(-1, 1) + Turn(100)).PolarDecompose(translation, scale, rotation, rest, 95 * Pi / 180);
    EXPECT_EQ(rotation.GetDeg(), 10000);
    EXPECT_TRUE(rest.IsAlmostEqual(O2DLtScale(-1, 1), 1e-9));
}

TEST(Transforms, StretchWithoutShearHasNoAngle) {
    O2DLtRotate angle;
    O2DLtScale scale;
    O2DLtGeneral(O2DLtScale(0.5, -3)).DecomposeStretch(angle, scale);
    EXPECT_EQ(angle.GetDeg(), 0);
    EXPECT_DOUBLE_EQ(scale.GetRx(), 0.5);
    EXPECT_DOUBLE_EQ(scale.GetRy(), -3);
}

TEST(Transforms, Inverses) {
    const O2DLtPlanar tilted = O2DLtPlanar(Kernel::CMatrix{1, 0.2, 3, 0, 2, 4, 1e-3, 2e-3, 1}) + Turn(20);
    O2DLtPlanar back;
    ASSERT_TRUE(tilted.GetInverse(back));
    EXPECT_TRUE((tilted + back).IsIdentity());
    EXPECT_TRUE((O2DLtPlanar(O2DLtScale(1e-6, 1e6) + Turn(20)).GetInverse() + O2DLtScale(2, 2)).IsAffine());
    for (const double flat : {0.0, 30.0, 45.0}) {
        O2DLtGeneral untouched(O2DLtScale(7, 7));
        EXPECT_FALSE((O2DLtScale(0, 3) + Turn(flat)).GetInverse(untouched)) << flat;
        EXPECT_EQ(untouched.GetM11(), 7);
    }
}

TEST(Transforms, KnowTheirKind) {
    EXPECT_TRUE((Turn(90) + Turn(90) + O2DLtTranslate(3, 4)).IsScaleOrTranslate());
    EXPECT_TRUE((O2DLtScale(3, 3) + O2DLtTranslate(3, 4) + O2DLtScale(1 / 3.0, 1 / 3.0)).IsTranslate());
    EXPECT_TRUE(Turn(90).IsRotateOrShear());
    EXPECT_FALSE(O2DLtPlanar(Kernel::CMatrix{1, 0, 0, 0, 1, 0, 1e-5, 0, 1}).IsAffine());
}

TEST(Transforms, MapRectangles) {
    const O2DLtGeneral map = O2DLtGeneral::FromTo(CRect(0, 0, 96, 96), CRect(10, 20, 106, 212));
    EXPECT_EQ(map.ApplyTo(CRect(0, 0, 48, 48)), CRect(10, 20, 58, 116));
    EXPECT_EQ(Turn(90).ApplyTo(CRect(0, 0, 10, 20)), CRect(0, 0, 20, -10));
    EXPECT_EQ(Turn(90).ApplyToMaxRect(CRect(0, 0, 10, 20)), CRect(0, -10, 20, 0));
    EXPECT_EQ(Turn(45).ApplyToMaxRect(CRect(0, 0, 10, 10)), CRect(0, -8, 15, 8));
    // Half of it lies behind the viewer: large, but no nonsense.
    const CRect image =
        O2DLtPlanar(Kernel::CMatrix{1, 0, 0, 0, 1, 0, -0.02, 0, 1}).ApplyToMaxRect(CRect(0, 0, 100, 10));
    EXPECT_EQ(image.TopLeft(), CPoint(0, 0));
    EXPECT_GT(image.Width(), 10000);
}

} // namespace
