#include "platform/windows/TestInput.h"
#include "ui/controls/AlignButton.h"
#include "ui/controls/ColourControls.h"
#include "ui/controls/QuickShapeCtrl.h"

#include <gtest/gtest.h>

using namespace TestInput;

namespace {

class ChoosingControls : public testing::Test {
protected:
    ChoosingControls() {
        Start();
        window.CreateEx(0, nullptr, u"", WS_POPUP | WS_VISIBLE, CRect(0, 0, 300, 200), nullptr, 0);
    }
    static void Drag(const CPoint& from, const CPoint& to) {
        Move(from);
        Press();
        Move(to);
        Release();
    }

    struct Parent : CWnd {
        bool OnCommand(WPARAM, LPARAM) override { return ++commands; }
        int commands = 0;
    } window;
};

TEST_F(ChoosingControls, AShapesHandleIsDraggedAndReset) {
    const O2DQuickShapesLibrary& library = O2DQuickShapesLibrary::Instance();
    CQuickShapeCtrl control;
    control.Create(&window, 1);
    control.MoveWindow(0, 0, 200, 150);
    for (int type = 0; type < library.GetNumQuickShapes(); ++type) {
        const O2DQuickShape& shape = *library.GetQuickShape(type);
        for (int i = 0; i < shape.GetNumParameters(); ++i) {
            SCOPED_TRACE((shape.GetName() + u": " + shape.GetParameter(i).GetName()).ToUtf8());
            const O2DQuickShapeParam& usual = shape.GetParameter(i);
            const bool rises = usual.GetValue() < usual.GetMax();
            control.SetShape(&shape, 1, 1, 1);
            window.commands = 0;
            Drag(control.GetHandle(i).CenterPoint(), rises ? CPoint(290, 190) : CPoint(0, 0));
            EXPECT_EQ(control.GetShape()->GetParameter(i).GetValue(), rises ? usual.GetMax() : usual.GetMin());
            DoubleClick(control.GetHandle(i).CenterPoint());
            EXPECT_EQ(control.GetShape()->GetParameter(i), usual);
            EXPECT_EQ(window.commands, 2);
        }
    }
}

TEST_F(ChoosingControls, AnAnchorCountsWhereTheButtonIsLetGo) {
    CAlignFlyout flyout({0.5, 0.5});
    flyout.Flyout(100, 100, &window);
    Drag({110, 110}, {170, 110});
    EXPECT_TRUE(flyout.IsWindowVisible());
    EXPECT_EQ(flyout.GetPoint(), O2DDblPoint(0.5, 0.5));
    Click({170, 140});
    EXPECT_FALSE(flyout.IsWindowVisible());
    EXPECT_EQ(flyout.GetPoint(), O2DDblPoint(1, 0.5));
}

TEST_F(ChoosingControls, TheEyedropperIsDraggedOrClickedTwice) {
    CEyedropperCtrl eyedropper;
    eyedropper.Create({0, 0, 20, 20}, &window, 1);
    Drag({10, 10}, {100, 100});
    EXPECT_NE(CWnd::GetCapture(), &eyedropper);
    Click({10, 10});
    EXPECT_EQ(CWnd::GetCapture(), &eyedropper);
    window.commands = 0;
    Click({100, 100});
    EXPECT_NE(CWnd::GetCapture(), &eyedropper);
    EXPECT_GE(window.commands, 2) << "another colour, and that it stays";
    Click({10, 10});
    Click({10, 10});
    EXPECT_NE(CWnd::GetCapture(), &eyedropper);
}

} // namespace
