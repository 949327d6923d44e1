#include "ui/canvas/FrameView.h"

#include <gtest/gtest.h>

namespace {

FrameView Show(const CSize& area, const CSize& frame, double pixelAspect = 1) {
    FrameView view;
    view.SetArea(area);
    view.SetFrame(frame, pixelAspect);
    view.Fit();
    return view;
}

TEST(FrameView, FitsByWholeFactorsOrAnyReduction) {
    const struct {
        CSize area;
        double pixelAspect, zoom;
        CRect visible;
    } cases[] = {
        {{370, 370}, 1, 3, {35, 35, 335, 335}},        {{50, 80}, 1, 0.5, {0, 15, 50, 65}},
        {{2000, 2000}, 1, 16, {200, 200, 1800, 1800}}, {{50, 50}, 2, 0.25, {0, 12, 50, 37}},
        {{3, 3}, 1, 1.0 / 16, {0, 0, 3, 3}},
    };
    for (const auto& row : cases) {
        const FrameView view = Show(row.area, {100, 100}, row.pixelAspect);
        EXPECT_EQ(view.GetZoom(), row.zoom);
        EXPECT_EQ(view.GetVisibleRect(), row.visible) << row.zoom;
    }
}

TEST(FrameView, StepsThroughWholeSizesAndFractions) {
    for (const auto& [from, in, out] : {std::array{0.4, 0.5, 0.25},
                                        {1.0, 2.0, 0.5},
                                        {2.0, 3.0, 1.0},
                                        {1.5, 2.0, 0.5},
                                        {16.0, 16.0, 15.0},
                                        {1.0 / 16, 1.0 / 15, 1.0 / 16}}) {
        EXPECT_DOUBLE_EQ(FrameView::GetNextZoom(from), in) << from;
        EXPECT_DOUBLE_EQ(FrameView::GetPreviousZoom(from), out) << from;
    }
}

TEST(FrameView, ZoomsAboutAPointAndStaysOnThePicture) {
    FrameView view = Show({100, 100}, {100, 100});
    view.ZoomTo(4, {25, 50});
    EXPECT_EQ(view.GetTransform().ApplyTo(CPoint(25, 50)), CPoint(25, 50));
    EXPECT_FALSE(view.IsWholeFrameVisible());
    view.SetScroll({-1000, 5});
    EXPECT_EQ(view.GetScroll(), CPoint(-300, 0));
    view.ZoomTo(0.5, {0, 0}); // all of it is seen, and in the middle
    EXPECT_EQ(view.GetTransform().ApplyTo(CPoint(0, 0)), CPoint(25, 25));
}

} // namespace
