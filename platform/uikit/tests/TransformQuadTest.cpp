#include "platform/uikit/TransformQuad.h"

#include "platform/base/WindowMessages.h"

#include <gtest/gtest.h>

namespace {

// 200 x 100 in a window that shows it twice as large: from 200, 200 to 600, 400.
const O2DDblRect object(100, 100, 300, 200);
const O2DLtGeneral toWindow = O2DLtScale(2, 2);

OUITransformQuad Drag(CPoint from, CPoint to, UINT keys) {
    OUITransformQuad quad(10);
    quad.SetDistanceForRotate(30);
    quad.SetPoints(object, object.CenterPoint());
    quad.OnLButtonDown(toWindow, from, keys);
    quad.OnMouseMove(toWindow, to, keys);
    return quad;
}

TEST(TransformQuad, EachHandleDoesItsWork) {
    const struct {
        const char* name;
        CPoint from, to;
        UINT keys;
        O2DDblPoint topLeft, bottomRight; // afterwards
    } cases[] = {
        {"move", {400, 300}, {420, 340}, 0, {110, 120}, {310, 220}},
        {"move straight", {400, 300}, {420, 340}, MK_SHIFT, {100, 120}, {300, 220}},
        {"a shaky click", {400, 300}, {401, 301}, 0, {100, 100}, {300, 200}},
        {"beside it", {100, 100}, {300, 300}, 0, {100, 100}, {300, 200}},
        {"corner", {600, 400}, {390, 320}, 0, {100, 100}, {200, 150}},
        {"corner, freely", {600, 400}, {400, 400}, MK_SHIFT, {100, 100}, {200, 200}},
        {"corner, about the centre", {200, 200}, {300, 250}, MK_CONTROL, {150, 125}, {250, 175}},
        {"side", {200, 300}, {100, 380}, 0, {50, 100}, {300, 200}},
        {"side, beyond the other", {200, 300}, {900, 300}, 0, {298, 100}, {300, 200}},
        {"knob", {400, 178}, {700, 300}, 0, {250, 50}, {150, 250}},
        {"outside a corner, in steps", {615, 410}, {190, 185}, MK_SHIFT, {300, 200}, {100, 100}},
    };
    for (const auto& test : cases) {
        const O2DLtGeneral change = Drag(test.from, test.to, test.keys).GetPlanarTransform();
        EXPECT_LT(Distance(change.ApplyTo(O2DDblPoint(100, 100)), test.topLeft), 1e-6) << test.name;
        EXPECT_LT(Distance(change.ApplyTo(O2DDblPoint(300, 200)), test.bottomRight), 1e-6) << test.name;
    }
}

TEST(TransformQuad, ASmallObjectAtTheTopIsMovedByItsMiddle) {
    const O2DDblRect small(100, 5, 130, 25);
    OUITransformQuad quad(10);
    quad.SetWindowRect({0, 0, 800, 600});
    quad.SetPoints(small, small.CenterPoint());
    quad.OnLButtonDown(toWindow, {230, 30}, 0);
    quad.OnMouseMove(toWindow, {330, 30}, 0);
    EXPECT_EQ(quad.GetPlanarTransform().ApplyTo(O2DDblPoint(100, 5)), O2DDblPoint(150, 5));
}

TEST(TransformQuad, TheCentreMovesAloneAndComesBackWhenCancelled) {
    OUITransformQuad quad = Drag({400, 300}, {200, 200}, MK_CONTROL);
    EXPECT_EQ(quad.GetCentre(), O2DDblPoint(100, 100));
    EXPECT_TRUE(quad.GetPlanarTransform().IsIdentity());
    quad.OnDragCancel();
    EXPECT_EQ(quad.GetCentre(), object.CenterPoint());
    EXPECT_FALSE(quad.IsDragging() || quad.HasMoved());
}

} // namespace
