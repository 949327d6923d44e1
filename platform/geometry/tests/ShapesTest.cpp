#include "platform/geometry/DblQuad.h"
#include "platform/geometry/PolyCurve.h"

#include <gtest/gtest.h>

#include <numbers>

namespace {

TEST(DblRect, BecomesPixels) {
    const O2DDblRect rect(0.5, 1.4, 9.0000001, 12.6);
    EXPECT_EQ(rect.Round(), CRect(1, 1, 9, 13));
    EXPECT_EQ(rect.RoundOut(), CRect(0, 1, 9, 13));
    EXPECT_EQ(O2DDblRect(0.1, 0, 0.5, 1).GetMappedRect(CRect(100, 100, 200, 300)), CRect(110, 100, 150, 300));
    EXPECT_GT(O2DDblRect(-1e300, 0, 1e300, NAN).RoundOut().Width(), 0);
}

TEST(Polygon, ClipsMeet) {
    O2DPolyDblPolygon clip(O2DDblRect(0, 0, 100, 100));
    O2DPolyDblPolygon mirrored(O2DDblRect(-200, 50, -50, 500));
    mirrored.Transform(O2DLtScale(-1, 1));
    clip &= mirrored;
    EXPECT_EQ(clip.GetBBox(), O2DDblRect(50, 50, 100, 100));

    O2DPolyDblPolygon unlimited = clip;
    unlimited &= O2DPolyDblPolygon();
    EXPECT_EQ(unlimited, clip);

    // "No clip" must not come out where nothing is left.
    clip &= O2DPolyDblPolygon(O2DDblRect(200, 200, 300, 300));
    EXPECT_FALSE(clip.IsEmpty());
    EXPECT_TRUE(clip.GetBBox().IsRectEmpty());
}

TEST(DblQuad, KnowsWhatIsInside) {
    O2DDblQuad quad(O2DDblRect(-10, -10, 10, 10));
    quad.Transform(O2DLtRotate(4500) + O2DLtTranslate(100, 0));
    EXPECT_TRUE(quad.PtInQuad({100, 13}));
    EXPECT_FALSE(quad.PtInQuad({109, 9}));
    EXPECT_NEAR(quad.GetMidPoint().x, 100, 1e-9);
    EXPECT_FALSE(O2DDblQuad().PtInQuad({1, 1}));
}

TEST(PolyCurve, FlattensWithinTheTolerance) {
    O2DPolyCurve circle;
    circle.AppendEllipse({-100, -100, 100, 100});
    const O2DDblRect box = circle.GetBBox();
    EXPECT_NEAR(box.left, -100, 1e-9);
    EXPECT_NEAR(box.bottom, 100, 1e-9);

    const O2DPolyDblPolygon lines = circle.Flatten(0.25);
    EXPECT_EQ(lines.GetPoints().front(), lines.GetPoints().back());
    EXPECT_LT(lines.GetPoints().size(), 100u);
    for (std::size_t i = 1; i < lines.GetPoints().size(); ++i) {
        const O2DDblPoint middle = (lines.GetPoints()[i - 1] + lines.GetPoints()[i]) * 0.5;
        EXPECT_NEAR(Distance(middle, {}), 100, 0.25);
    }
}

TEST(PolyCurve, BoxHoldsTheCurveAndNotItsControls) {
    O2DPolyCurve arch;
    arch.MoveTo({0, 0});
    arch.CubicTo({0, -100}, {30, -100}, {30, 0});
    EXPECT_EQ(arch.GetBBox(), O2DDblRect(0, -75, 30, 0));
}

} // namespace
