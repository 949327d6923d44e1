#include "platform/uikit/Tip.h"

#include "platform/uikit/MemoryDC.h"
#include "platform/uikit/Monitors.h"
#include "platform/windows/FrameWnd.h"
#include "platform/windows/Input.h"
#include "platform/windows/Look.h"

#include <utility>

namespace {

constexpr int Border = 4;
constexpr int BelowPointer = 20;
constexpr UINT Delay = 500;

class TipWnd : public CWnd {
public:
    void Show(const CString& text) {
        CRect rect;
        CClientDC screen(nullptr);
        screen.SelectStockObject(DEFAULT_GUI_FONT);
        screen.DrawText(text, &rect, DT_CALCRECT | DT_NOPREFIX);
        rect.InflateRect(0, 0, 2 * Border, 2 * Border);
        rect = OUIMoveIntoMonitor(rect + GetCursorPos() + CPoint(0, BelowPointer));
        if (!m_hWnd) {
            CreateEx(WS_EX_TOPMOST | WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE | WS_EX_TRANSPARENT, nullptr, u"", WS_POPUP,
                     rect, nullptr, 0);
        }
        m_text = text;
        SetWindowPos(nullptr, rect.left, rect.top, rect.Width(), rect.Height(), SWP_NOACTIVATE | SWP_NOZORDER);
        ShowWindow(SW_SHOWNOACTIVATE);
        Invalidate(false);
    }

private:
    bool OnEraseBkgnd(CDC*) { return true; }
    void OnPaint() {
        CPaintDC paint(this);
        CRect rect;
        GetClientRect(&rect);
        OUIMemoryDC dc(paint, rect);
        dc.FillSolidRect(&rect, GetSysColor(COLOR_INFOBK));
        dc.SelectStockObject(DEFAULT_GUI_FONT);
        dc.SetTextColor(GetSysColor(COLOR_INFOTEXT));
        dc.SetBkMode(TRANSPARENT);
        rect.DeflateRect(Border, Border);
        dc.DrawText(m_text, &rect, DT_NOPREFIX);
    }
    DECLARE_MESSAGE_MAP()

    CString m_text;
};

BEGIN_MESSAGE_MAP(TipWnd, CWnd)
ON_MESSAGE(WM_ERASEBKGND, OnEraseBkgnd)
ON_MESSAGE(WM_PAINT, OnPaint)
END_MESSAGE_MAP()

TipWnd& TheTip() {
    static auto* tip = new TipWnd; // its window goes with the desktop's connection
    return *tip;
}

CString next; // what ShowTipSoon waits with
UINT_PTR nextTimer = 0;

void StopWaiting() {
    if (nextTimer) {
        KillTimer(nullptr, std::exchange(nextTimer, 0));
    }
}

} // namespace

void ShowTip(const CString& text) {
    if (text.IsEmpty()) {
        HideTip();
    } else {
        TheTip().Show(text);
    }
}

void ShowTipSoon(const CString& text) {
    const bool another = TheTip().m_hWnd && TheTip().IsWindowVisible();
    HideTip();
    if (another) {
        ShowTip(text);
    } else if (!text.IsEmpty()) {
        next = text;
        nextTimer = SetTimer(nullptr, 0, Delay, [](HWND, UINT, UINT_PTR, DWORD) {
            StopWaiting();
            ShowTip(next);
        });
    }
}

void HideTip() {
    StopWaiting();
    if (TheTip().m_hWnd) {
        TheTip().ShowWindow(SW_HIDE);
    }
}

void ShowPrompt(const CWnd& window, const CString& text) {
    if (auto* frame = dynamic_cast<CFrameWnd*>(window.GetTopLevelParent())) {
        frame->SetPrompt(text);
    }
}

CString PromptOf(const CString& text) {
    return text.SpanExcluding(u"\n");
}
CString TipOf(const CString& text) {
    const int end = text.Find(u'\n');
    return end < 0 ? text : text.Mid(end + 1);
}
