#include "platform/uikit/BoxWnd.h"

#include "platform/uikit/MouseWheel.h"
#include "platform/windows/DC.h"
#include "platform/windows/Input.h"
#include "platform/windows/TestInput.h"

#include <gtest/gtest.h>

#include <functional>

// Makes failures readable.
void PrintTo(const CPoint& point, std::ostream* out) {
    *out << point.x << "," << point.y;
}

namespace {

std::string heard; // by all boxes of a test

std::string Heard() {
    return std::exchange(heard, {});
}

class TestBox : public OUI::Box {
public:
    TestBox(const char* name, COLORREF colour) : m_name(name), m_colour(colour) {}

    std::function<void()> onDown;

    void OnLButtonDown(UINT, CPoint point) override {
        Say("down", point);
        if (onDown) {
            onDown();
        }
    }
    void OnLButtonUp(UINT, CPoint point) override { Say("up", point); }
    void OnMouseMove(UINT, CPoint point) override {
        if (IsCaptured()) {
            Say("drag", point);
        }
    }
    void OnMouseEnter() override { Say("enter"); }
    void OnMouseLeave() override { Say("leave"); }
    void OnCaptureLost() override { Say("lost"); }
    void OnFocusChanged() override { Say(HasFocus() ? "focus" : "unfocus"); }
    bool OnKeyDown(UINT key, UINT, UINT) override { return Say("key" + std::to_string(key)), key == VK_LEFT; }
    bool OnMouseWheel(UINT, int delta, CPoint) override { return Say("wheel" + std::to_string(delta)), true; }
    bool CanHaveFocus() const override { return true; }
    void OnDraw(CDC& dc) override {
        const CRect rect = GetLocalRect();
        dc.FillSolidRect(&rect, m_colour);
        Box::OnDraw(dc);
    }

private:
    void Say(const std::string& what) { heard += m_name + " " + what + "; "; }
    void Say(const char* what, CPoint at) { Say(what + (" " + std::to_string(at.x)) + "," + std::to_string(at.y)); }

    const std::string m_name;
    const COLORREF m_colour;
};

class TestWnd : public OUI::BoxWnd {
public:
    using BoxWnd::BoxWnd;

private:
    bool OnMouseWheel(UINT keys, SHORT delta, CPoint screen) { // as the frame of a program does
        return BoxWnd::OnMouseWheel(keys, delta, screen) ||
               OUIMouseWheel::Instance().HandleMessage(keys, delta, screen.x, screen.y);
    }
    DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(TestWnd, BoxWnd)
ON_MESSAGE(WM_MOUSEWHEEL, OnMouseWheel)
END_MESSAGE_MAP()

// A window at (10, 10) with a scrolled list of two rows, the second of which is cut off by the list.
class BoxTest : public testing::Test {
protected:
    BoxTest() {
        TestInput::Start();
        list->Create(&root);
        first->Create(list);
        second->Create(list);
        window.CreateEx(0, nullptr, u"", WS_POPUP | WS_VISIBLE, {10, 10, 110, 110}, nullptr, 0);
        list->SetRect({20, 20, 80, 60});
        list->SetChildOffset(0, -10);
        first->SetRect({0, 0, 60, 30});
        second->SetRect({0, 30, 60, 60});
        TestInput::Move({105, 105});
        TestInput::Move({11, 11});
        Heard();
    }

    TestBox root{"root", RGB(255, 255, 255)};
    TestBox* list = new TestBox("list", RGB(200, 200, 200));
    TestBox* first = new TestBox("first", RGB(255, 0, 0));
    TestBox* second = new TestBox("second", RGB(0, 0, 255));
    TestWnd window{&root};
};

TEST_F(BoxTest, PlacesCountThroughScrolledParents) {
    EXPECT_EQ(second->GetAncestorOffset(), CPoint(20, 40));
    EXPECT_EQ(second->GetAncestorOffset(list), CPoint(0, 20));
    EXPECT_EQ(second->LocalToScreen({1, 2}), CPoint(31, 52));
    EXPECT_EQ(root.LocalToDescendant({21, 42}, *second), CPoint(1, 2));
    EXPECT_EQ(second->GetVisibleRect(), CRect(20, 40, 80, 60));
}

TEST_F(BoxTest, PaintsEachInsideItsParent) {
    CClientDC dc(&window);
    EXPECT_EQ(dc.GetPixel(10, 10), RGB(255, 255, 255));
    EXPECT_EQ(dc.GetPixel(30, 20), RGB(255, 0, 0));
    EXPECT_EQ(dc.GetPixel(30, 59), RGB(0, 0, 255));
    EXPECT_EQ(dc.GetPixel(30, 60), RGB(255, 255, 255));

    // What is drawn outside painting stays, and goes when it is drawn again.
    for (const COLORREF there : {RGB(255, 255, 0), RGB(0, 0, 255)}) {
        CDC* direct = second->GetDC();
        direct->PatBlt(0, 0, 100, 100, DSTINVERT);
        second->ReleaseDC(direct);
        EXPECT_EQ(dc.GetPixel(30, 59), there);
        EXPECT_EQ(dc.GetPixel(30, 60), RGB(255, 255, 255));
    }
}

TEST_F(BoxTest, TheMouseFindsTheDeepestBox) {
    TestInput::Click({35, 32});
    EXPECT_EQ(Heard(), "root leave; first enter; first down 5,12; first up 5,12; ");
    TestInput::Move({35, 85});
    EXPECT_EQ(Heard(), "first leave; root enter; ");
    TestInput::Move({35, 55});
    Heard();
    TestInput::Wheel(1);
    EXPECT_EQ(Heard(), "second wheel120; ");
}

TEST_F(BoxTest, CaptureIsLostOnlyToOthers) {
    first->onDown = [this] { first->SetCapture(); };
    TestInput::Move({35, 32});
    Heard();
    TestInput::Press();
    TestInput::Move({35, 85});
    EXPECT_EQ(Heard(), "first down 5,12; first leave; root enter; first drag 5,65; ");
    first->ReleaseCapture();
    TestInput::Release();
    EXPECT_EQ(Heard(), "root up 25,75; ");

    first->SetCapture();
    ReleaseCapture();
    TestInput::HandleMessages();
    EXPECT_EQ(Heard(), "first lost; ");
}

TEST_F(BoxTest, KeysGoToTheFocusAndUpwards) {
    first->SetFocus();
    EXPECT_EQ(Heard(), "first focus; ");
    TestInput::Key(VK_LEFT);
    EXPECT_EQ(Heard(), "first key37; ");
    TestInput::Key(VK_RIGHT);
    EXPECT_EQ(Heard(), "first key39; list key39; root key39; ");
}

TEST_F(BoxTest, ABoxMayDieInItsOwnHandler) {
    first->onDown = [this] {
        first->SetCapture();
        first->SetFocus();
        delete std::exchange(first, nullptr);
    };
    TestInput::Click({35, 32});
    EXPECT_EQ(CWnd::GetCapture(), nullptr);
    TestInput::Key(VK_LEFT);
    EXPECT_EQ(Heard(), "root leave; first enter; first down 5,12; first focus; list up 5,2; root key37; ");
}

} // namespace
