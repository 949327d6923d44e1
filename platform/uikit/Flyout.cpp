#include "platform/uikit/Flyout.h"

#include "platform/uikit/MemoryDC.h"
#include "platform/uikit/Monitors.h"
#include "platform/uikit/MouseWheel.h"
#include "platform/windows/ControlMessages.h"
#include "platform/windows/Input.h"
#include "platform/windows/Look.h"

#include <algorithm>
#include <utility>

// --- OUIFlyout -------------------------------------------------------------------------------------------------------
namespace {

OUIFlyout* open = nullptr;
MessageHook hookBefore = nullptr;

bool IsPress(UINT message) {
    return message == WM_LBUTTONDOWN || message == WM_RBUTTONDOWN || message == WM_MBUTTONDOWN ||
           message == WM_NCLBUTTONDOWN || message == WM_NCRBUTTONDOWN;
}

} // namespace

BEGIN_MESSAGE_MAP(OUIFlyout, CWnd)
ON_MESSAGE(WM_ERASEBKGND, OnEraseBkgnd)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_SHOWWINDOW, OnShowWindow)
ON_MESSAGE(WM_DESTROY, OnDestroy)
ON_MESSAGE(WM_ACTIVATEAPP, OnActivateApp)
END_MESSAGE_MAP()

OUIFlyout::~OUIFlyout() {
    Closed();
}

void OUIFlyout::Flyout(int x, int y, CWnd* owner) {
    if (open) {
        open->Close();
    }
    const CRect rect = OUIMoveIntoMonitor(CRect(CPoint(x, y), m_size));
    if (m_hWnd) {
        MoveWindow(rect);
    } else if (!CreateEx(WS_EX_TOOLWINDOW | WS_EX_CONTROLPARENT, nullptr, u"", WS_POPUP | WS_CLIPCHILDREN, rect, owner,
                         0)) {
        return;
    }
    open = this;
    m_openedFor = owner ? owner->m_hWnd : nullptr;
    hookBefore = SetMessageHook(OnMessageTaken);
    ShowWindow(SW_SHOW);
}

void OUIFlyout::TrackFlyout(int x, int y, CWnd* owner) {
    Flyout(x, y, owner);
    if (open == this) {
        RunModalLoop(MLF_NOKICKIDLE);
    }
}

bool OUIFlyout::CloseOpenOne() {
    if (open) {
        open->Close();
        return true;
    }
    return false;
}

void OUIFlyout::OnMessageTaken(const MSG& message) {
    if (hookBefore) {
        hookBefore(message);
    }
    if (open && IsPress(message.message) && !open->Contains(message.hwnd)) {
        open->Close();
    }
}

// Also what it has opened itself, such as a menu or a dialog.
bool OUIFlyout::Contains(HWND window) const {
    const CWnd* inside = CWnd::FromHandle(window);
    while (inside && inside != this) {
        inside = inside->GetParent();
    }
    return inside != nullptr;
}

bool OUIFlyout::PreTranslateMessage(MSG* message) {
    if (message->message == WM_KEYDOWN && message->wParam == VK_ESCAPE) {
        Close();
        return true;
    }
    return CWnd::PreTranslateMessage(message);
}

void OUIFlyout::OnShowWindow(bool show, UINT reason) {
    CWnd::OnShowWindow(show, reason);
    if (!show) {
        Closed();
    }
}
void OUIFlyout::OnDestroy() { // perhaps with its owner
    Closed();
    CWnd::OnDestroy();
}
void OUIFlyout::OnActivateApp(bool active, DWORD) {
    if (!active) {
        Close();
    }
}

void OUIFlyout::Closed() {
    if (open != this) {
        return;
    }
    open = nullptr;
    SetMessageHook(std::exchange(hookBefore, nullptr));
    if (ContinueModal()) {
        EndModalLoop(0);
    }
    ::PostMessage(m_openedFor, WM_COMMAND, 1);
}

void OUIFlyout::OnPaint() {
    CPaintDC dc(this);
    CRect rect;
    GetClientRect(&rect);
    dc.FillSolidRect(&rect, GetSysColor(COLOR_3DFACE));
    dc.FrameRect(&rect, GetSysColorBrush(COLOR_3DSHADOW));
}

// --- OUIListFlyout ---------------------------------------------------------------------------------------------------
namespace {

constexpr int Margin = 4;
constexpr int ScrollMarkWidth = 3;

} // namespace

BEGIN_MESSAGE_MAP(OUIListFlyout, OUIFlyout)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_MOUSEMOVE, OnMouseMove)
ON_MESSAGE(WM_LBUTTONUP, OnLButtonUp)
ON_MESSAGE(WM_MOUSEWHEEL, OnMouseWheel)
END_MESSAGE_MAP()

void OUIListFlyout::Init(UINT command, const CSize& size, const CString& title) {
    m_command = command;
    m_title = title;
    SetSize(size);
}

void OUIListFlyout::Flyout(int x, int y, CWnd* owner) {
    Mark(1);
    OUIFlyout::Flyout(x, y, owner);
}

int OUIListFlyout::RowHeight() const {
    return -GetInterfaceFont().lfHeight + 5;
}
int OUIListFlyout::VisibleRows() const {
    return (GetSize().cy - 2) / RowHeight() - 1; // the last row is the title's
}

void OUIListFlyout::Mark(int count) {
    m_marked = std::clamp(count, 1, std::max(1, static_cast<int>(m_entries.size())));
    m_top = std::clamp(m_top, std::max(0, m_marked - VisibleRows()), m_marked - 1);
    if (m_hWnd) {
        Invalidate(false);
    }
}

void OUIListFlyout::Pick() {
    m_picked = m_marked;
    Close();
    ReflectOnCmdMsg(m_command, Picked, nullptr, nullptr); // may end this list
}

bool OUIListFlyout::PreTranslateMessage(MSG* message) {
    if (message->message == WM_KEYDOWN) {
        switch (message->wParam) {
        case VK_UP:
            return Mark(m_marked - 1), true;
        case VK_DOWN:
            return Mark(m_marked + 1), true;
        case VK_PRIOR:
            return Mark(m_marked - VisibleRows()), true;
        case VK_NEXT:
            return Mark(m_marked + VisibleRows()), true;
        case VK_RETURN:
            return Pick(), true;
        }
    }
    return OUIFlyout::PreTranslateMessage(message);
}

void OUIListFlyout::OnMouseMove(UINT, CPoint point) {
    const int row = (point.y - 1) / RowHeight();
    if (row >= 0 && row < VisibleRows()) {
        Mark(m_top + row + 1);
    }
}

void OUIListFlyout::OnLButtonUp(UINT, CPoint point) {
    const int row = (point.y - 1) / RowHeight();
    if (row >= 0 && m_top + row < static_cast<int>(m_entries.size()) && row < VisibleRows()) {
        Pick();
    }
}

bool OUIListFlyout::OnMouseWheel(UINT, SHORT delta, CPoint) {
    Mark(m_marked - GetWheelSteps(delta, 3));
    return true;
}

void OUIListFlyout::OnPaint() {
    CPaintDC paint(this);
    CRect rect;
    GetClientRect(&rect);
    OUIMemoryDC dc(paint, rect);
    dc.FillSolidRect(&rect, GetSysColor(COLOR_WINDOW));
    dc.SelectStockObject(DEFAULT_GUI_FONT);
    dc.SetBkMode(TRANSPARENT);
    const int count = static_cast<int>(m_entries.size());
    const int height = RowHeight();
    const int rows = VisibleRows();
    for (int row = 0; row < rows && m_top + row < count; ++row) {
        CRect line(1, 1 + row * height, rect.right - 1, 1 + (row + 1) * height);
        const bool marked = m_top + row < m_marked;
        if (marked) {
            dc.FillSolidRect(&line, GetSysColor(COLOR_HIGHLIGHT));
        }
        dc.SetTextColor(GetSysColor(marked ? COLOR_HIGHLIGHTTEXT : COLOR_WINDOWTEXT));
        line.DeflateRect(Margin, 0);
        dc.DrawText(m_entries[static_cast<std::size_t>(m_top + row)], &line,
                    DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
    }
    if (count > rows) { // where in the list this is
        const int track = rows * height;
        dc.FillSolidRect(rect.right - 1 - ScrollMarkWidth, 1 + track * m_top / count, ScrollMarkWidth,
                         std::max(track * rows / count, ScrollMarkWidth), GetSysColor(COLOR_3DSHADOW));
    }
    CRect title(1, rect.bottom - 1 - height, rect.right - 1, rect.bottom - 1);
    dc.FillSolidRect(&title, GetSysColor(COLOR_3DFACE));
    dc.SetTextColor(GetSysColor(COLOR_BTNTEXT));
    CString text;
    text.Format(u"%s %d", m_title, m_marked);
    dc.DrawText(text, &title, DT_SINGLELINE | DT_VCENTER | DT_CENTER | DT_NOPREFIX);
    dc.FrameRect(&rect, GetSysColorBrush(COLOR_3DSHADOW));
}

// --- OUISliderCtrlFlyout ---------------------------------------------------------------------------------------------
namespace {

constexpr int ThumbWidth = 9;
constexpr int ThumbHeight = 15;
constexpr int SliderMargin = 5;

} // namespace

BEGIN_MESSAGE_MAP(OUISliderCtrlFlyout, OUIFlyout)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_LBUTTONDOWN, OnLButtonDown)
ON_MESSAGE(WM_MOUSEMOVE, OnMouseMove)
ON_MESSAGE(WM_LBUTTONUP, OnLButtonUp)
END_MESSAGE_MAP()

void OUISliderCtrlFlyout::SetRange(int minimum, int maximum) {
    m_minimum = minimum;
    m_maximum = std::max(maximum, minimum + 1);
}

CRect OUISliderCtrlFlyout::GetCreateDim() const {
    return {0, 0, m_length + ThumbWidth + 2 * SliderMargin, ThumbHeight + 2 * SliderMargin};
}

void OUISliderCtrlFlyout::SetStart(int position) {
    m_position = std::clamp(position, m_minimum, m_maximum);
}

void OUISliderCtrlFlyout::Flyout(int x, int y, CWnd* owner) {
    m_listener = owner->m_hWnd;
    SetSize(GetCreateDim().Size());
    OUIFlyout::Flyout(x, y, owner);
}

void OUISliderCtrlFlyout::StartDrag(CPoint screen) {
    ScreenToClient(&screen);
    SetCapture();
    MoveTo(screen.x);
}

void OUISliderCtrlFlyout::MoveTo(int x) {
    const int place = std::clamp(x - SliderMargin - ThumbWidth / 2, 0, m_length);
    SetPos(m_minimum + (place * (m_maximum - m_minimum) + m_length / 2) / m_length);
}

void OUISliderCtrlFlyout::SetPos(int position) {
    position = std::clamp(position, m_minimum, m_maximum);
    if (std::exchange(m_position, position) != position) {
        Invalidate(false);
        UpdateWindow();
        Tell(SB_THUMBTRACK);
    }
}

void OUISliderCtrlFlyout::Tell(UINT code) {
    ::SendMessage(m_listener, WM_HSCROLL, MakeLong(static_cast<int>(code), m_position),
                  reinterpret_cast<LPARAM>(m_hWnd));
}

bool OUISliderCtrlFlyout::PreTranslateMessage(MSG* message) {
    const int page = std::max((m_maximum - m_minimum) / 10, 1);
    if (message->message == WM_KEYDOWN) {
        switch (message->wParam) {
        case VK_LEFT:
        case VK_DOWN:
            return SetPos(m_position - 1), true;
        case VK_RIGHT:
        case VK_UP:
            return SetPos(m_position + 1), true;
        case VK_NEXT:
            return SetPos(m_position - page), true;
        case VK_PRIOR:
            return SetPos(m_position + page), true;
        case VK_HOME:
            return SetPos(m_minimum), true;
        case VK_END:
            return SetPos(m_maximum), true;
        case VK_RETURN:
            return Tell(SB_THUMBPOSITION), true;
        }
    }
    return OUIFlyout::PreTranslateMessage(message);
}

void OUISliderCtrlFlyout::OnLButtonDown(UINT, CPoint point) {
    SetCapture();
    MoveTo(point.x);
}
void OUISliderCtrlFlyout::OnMouseMove(UINT, CPoint point) {
    if (GetCapture() == this) {
        MoveTo(point.x);
    }
}
void OUISliderCtrlFlyout::OnLButtonUp(UINT, CPoint) {
    if (GetCapture() == this) {
        ReleaseCapture();
        Tell(SB_THUMBPOSITION);
    }
}

void OUISliderCtrlFlyout::OnPaint() {
    CPaintDC paint(this);
    CRect rect;
    GetClientRect(&rect);
    OUIMemoryDC dc(paint, rect);
    dc.FillSolidRect(&rect, GetSysColor(COLOR_3DFACE));
    dc.FrameRect(&rect, GetSysColorBrush(COLOR_3DSHADOW));
    CRect track(SliderMargin + ThumbWidth / 2, rect.Height() / 2 - 1, rect.right - SliderMargin - ThumbWidth / 2,
                rect.Height() / 2 + 2);
    dc.DrawEdge(&track, BDR_SUNKENOUTER, BF_RECT);
    const int place = (m_position - m_minimum) * m_length / (m_maximum - m_minimum);
    CRect thumb(CPoint(SliderMargin + place, (rect.Height() - ThumbHeight) / 2), CSize(ThumbWidth, ThumbHeight));
    dc.DrawFrameControl(&thumb, DFC_BUTTON, DFCS_BUTTONPUSH);
}
