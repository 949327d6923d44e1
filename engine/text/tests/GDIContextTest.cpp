#include "engine/text/GDIContext.h"
#include "engine/text/tests/Pictures.h"

namespace OrvanAV {
namespace {

using DrawingContext = WithFonts;

const CBrush Red(RGB(255, 0, 0));

TEST_F(DrawingContext, FillsWithTheBrushAndFollowsWithThePen) {
    OrvanGDI::CFillLinear gradient;
    gradient.SetColourIntPairs({{OrvanGDI::CRGBColour(0), 0}, {OrvanGDI::CRGBColour(RGB(0, 0, 250)), 10000}});
    CBrush brush(gradient, OrvanGDI::CTransparencyFlat(128));
    brush.Transform({1000, 1000, 9000, 5000}, gradient.GetDefaultControlRect());
    CPen pen(400, RGB(0, 255, 0));
    for (const bool behind : {false, true}) {
        pen.GetLineStyle()->SetBehindFill(behind);
        const auto bitmap = MakeBitmap(100, 60);
        const CRect clip(0, 0, 100, 40);
        CGDIContext context;
        context.SetDevice(bitmap, &clip);
        context.PushWorldTransform(O2DLtScale(0.01, 0.01));
        context.PushBrush(&brush);
        context.PushPen(&pen);
        context.Rectangle({1000, 1000, 9000, 5000});
        EXPECT_EQ(GetPainted(*bitmap), CRect(8, 8, 92, 40));
        EXPECT_EQ(GetPixel(*bitmap, 9, 30), 0xFF00FF00);
        EXPECT_EQ(GetPixel(*bitmap, 11, 30) == 0xFF00FF00, !behind);
        EXPECT_EQ(GetPixel(*bitmap, 50, 30), 0x8000007Fu);
    }
}

TEST_F(DrawingContext, ShadowsGrowAndTurnWithWhatCastsThem) {
    const CLayerEffects shadow = MakeShadow(10, 0);
    const std::pair<O2DLtGeneral, CPoint> cases[] = {{O2DLtGeneral(), {60, 50}},
                                                     {O2DLtScale(3, 3), {80, 50}},
                                                     {O2DLtScale(-1, 1), {40, 50}},
                                                     {O2DLtScale(2, 2) + O2DLtRotate(9000), {50, 30}}};
    for (const auto& [transform, falls] : cases) {
        const auto draw = [&](CGDIContext& context) {
            context.SetUPI(9600);
            context.PushWorldTransform(transform + O2DLtTranslate(50, 50));
            context.PushWorldTransform(O2DLtScale(0.01, 0.01));
            context.PushBrush(&Red);
            context.PushEffects(&shadow);
            context.Rectangle({-300, -300, 300, 300});
            context.PopEffects();
        };
        const auto bitmap = MakeBitmap(100, 100);
        CGDIContext context;
        context.SetDevice(bitmap);
        draw(context);
        EXPECT_EQ(GetPixel(*bitmap, 50, 50), 0xFFFF0000);
        EXPECT_EQ(GetPixel(*bitmap, falls.x, falls.y), 0xFF000000);

        CBBoxContext with(true), without(false);
        draw(with);
        draw(without);
        EXPECT_EQ(with.GetBBox() | GetPainted(*bitmap), with.GetBBox());
        EXPECT_FALSE(without.GetBBox().PtInRect(falls));
    }
}

TEST_F(DrawingContext, WhatLiesBesideTheBitmapCastsItsShadowIntoIt) {
    const CLayerEffects shadow = MakeShadow(30, 0);
    CScreenContext context({100, 200, 120, 220});
    context.PushBrush(&Red);
    context.PushEffects(&shadow);
    context.Rectangle({75, 205, 85, 215});
    context.CommitOverlays();
    EXPECT_EQ(GetPixel(*context.GetBitmap(), 10, 10), 0xFF000000);
}

TEST_F(DrawingContext, AlignsTextAtItsPoint) {
    const auto measure = [](int alignment) {
        CBBoxContext context(false);
        context.PushBrush(&Red);
        context.PushFont(u"Liberation Sans", 100);
        context.PushAlignment(alignment);
        context.TextOutW({0, 0}, u"HH");
        return context.GetBBox();
    };
    EXPECT_EQ(measure(TextAlign_Baseline).bottom, 0);
    EXPECT_NEAR(measure(TextAlign_Baseline).left, 8, 2);
    EXPECT_NEAR(measure(TextAlign_Baseline).Height(), 70, 3);
    EXPECT_NEAR(measure(TextAlign_Right).right, -8, 2);
    EXPECT_GT(measure(TextAlign_Top).top, 0);
    EXPECT_LT(measure(TextAlign_Bottom).bottom, -10);
    const CPoint middle = measure(TextAlign_Centre | TextAlign_Middle).CenterPoint();
    EXPECT_NEAR(std::hypot(middle.x, middle.y), 0, 3);
}

} // namespace
} // namespace OrvanAV
