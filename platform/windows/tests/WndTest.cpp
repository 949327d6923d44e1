#include "platform/windows/Wnd.h"

#include "platform/windows/DC.h"
#include "platform/windows/Input.h"
#include "platform/windows/TestInput.h"

#include <gtest/gtest.h>

namespace {

// Writes down what it is told.
class Listener : public CWnd {
public:
    std::vector<std::string> heard;

    bool Make(CWnd* parent = nullptr, const CRect& rect = {10, 10, 210, 160}, DWORD style = WS_VISIBLE) {
        return CreateEx(0, nullptr, u"Listener", style | (parent ? WS_CHILD : WS_POPUP), rect, parent, 7);
    }
    std::string Heard() {
        std::string all;
        for (const std::string& one : std::exchange(heard, {})) {
            all += (all.empty() ? "" : " ") + one;
        }
        return all;
    }
    void Say(const char* what, int a = -1, int b = -1) {
        std::string text = what;
        text += a < 0 ? "" : " " + std::to_string(a);
        text += b < 0 ? "" : "," + std::to_string(b);
        heard.push_back(text);
    }

protected:
    int OnCreate(CREATESTRUCTW*) { return Say("create"), 0; }
    void OnDestroy() { Say("destroy"); }
    void OnSize(UINT, int width, int height) { Say("size", width, height); }
    void OnPaint() {
        CPaintDC dc(this);
        dc.FillSolidRect(&dc.m_ps.rcPaint, RGB(255, 0, 0));
        Say("paint");
    }
    void OnLButtonDown(UINT, CPoint point) { Say("down", point.x, point.y); }
    void OnLButtonUp(UINT, CPoint point) { Say("up", point.x, point.y); }
    void OnLButtonDblClk(UINT, CPoint point) { Say("double", point.x, point.y); }
    void OnKeyDown(UINT key, UINT, UINT) { Say("key", static_cast<int>(key)); }
    void OnChar(UINT character, UINT, UINT) { Say("char", static_cast<int>(character)); }
    void OnSetFocus(CWnd*) { Say("focus"); }
    void OnKillFocus(CWnd*) { Say("unfocus"); }

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(Listener, CWnd)
ON_MESSAGE(WM_CREATE, OnCreate)
ON_MESSAGE(WM_DESTROY, OnDestroy)
ON_MESSAGE(WM_SIZE, OnSize)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_LBUTTONDOWN, OnLButtonDown)
ON_MESSAGE(WM_LBUTTONUP, OnLButtonUp)
ON_MESSAGE(WM_LBUTTONDBLCLK, OnLButtonDblClk)
ON_MESSAGE(WM_KEYDOWN, OnKeyDown)
ON_MESSAGE(WM_CHAR, OnChar)
ON_MESSAGE(WM_SETFOCUS, OnSetFocus)
ON_MESSAGE(WM_KILLFOCUS, OnKillFocus)
END_MESSAGE_MAP()

class Windows : public testing::Test {
protected:
    Windows() { TestInput::Start(); }
};

TEST_F(Windows, HearWhatAPersonDoes) {
    Listener window;
    ASSERT_TRUE(window.Make());
    TestInput::HandleMessages();
    EXPECT_EQ(window.Heard(), "create size 200,150 focus paint");
    TestInput::Click({30, 40});
    EXPECT_EQ(window.Heard(), "down 20,30 up 20,30");
    TestInput::DoubleClick({30, 40});
    EXPECT_EQ(window.Heard(), "down 20,30 up 20,30 double 20,30 up 20,30");
    TestInput::Type("a");
    EXPECT_EQ(window.Heard(), "key 65 char 97");
    TestInput::Key(VK_LEFT);
    EXPECT_EQ(window.Heard(), "key 37");
    window.DestroyWindow();
    EXPECT_EQ(window.Heard(), "unfocus destroy");
    EXPECT_EQ(window.m_hWnd, nullptr);
}

} // namespace
