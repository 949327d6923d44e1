#include "platform/uikit/StatusBar.h"

#include "platform/uikit/MemoryDC.h"
#include "platform/uikit/Util.h"
#include "platform/windows/Look.h"

#include <algorithm>
#include <utility>

IMPLEMENT_DYNAMIC(OUIStatusBar, OUIControlBar)
IMPLEMENT_DYNAMIC(OUICustomStatusBar, OUIStatusBar)

namespace {

constexpr int Gap = 2; // around each pane
constexpr int TextMargin = 4;
constexpr int ProgressWidth = 160;
constexpr int ProgressHeight = 10;

} // namespace

// --- OUIStatusBar ----------------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(OUIStatusBar, OUIControlBar)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_SIZE, OnSize)
ON_MESSAGE(WM_SETTEXT, OnSetText)
ON_MESSAGE(SB_SETMINHEIGHT, OnSetMinHeight)
END_MESSAGE_MAP()

bool OUIStatusBar::Create(CFrameWnd* frame, DWORD style, UINT id) {
    SetFrame(frame);
    m_height = -GetInterfaceFont().lfHeight + 7;
    m_panes = {{0, SBPS_STRETCH, 0, {}}};
    return CWnd::Create(nullptr, u"", style | WS_CHILD | WS_CLIPCHILDREN, CRect(), frame, id);
}

void OUIStatusBar::SetIndicators(std::span<const UINT> ids) {
    const CString text = GetPaneText(std::max(CommandToIndex(0), 0));
    m_panes.clear();
    for (const UINT id : ids) {
        m_panes.push_back({id, id ? 0 : SBPS_STRETCH, 0, id ? CString() : text});
    }
    Invalidate(false);
}

void OUIStatusBar::SetPaneInfo(int index, UINT id, UINT style, int width) {
    Pane& pane = m_panes.at(static_cast<std::size_t>(index));
    pane.id = id;
    pane.style = style;
    pane.width = width;
    Invalidate(false);
}

int OUIStatusBar::CommandToIndex(UINT id) const {
    const auto found = std::ranges::find(m_panes, id, &Pane::id);
    return found == m_panes.end() ? -1 : static_cast<int>(found - m_panes.begin());
}

void OUIStatusBar::SetPaneText(int index, const CString& text) {
    m_panes.at(static_cast<std::size_t>(index)).text = text;
    const CRect rect = GetPaneRect(index);
    InvalidateRect(&rect, false);
}

CRect OUIStatusBar::GetPaneRect(int index) const {
    CRect client;
    GetClientRect(&client);
    int fixed = Gap;
    int stretching = 0;
    for (const Pane& pane : m_panes) {
        fixed += (pane.style & SBPS_STRETCH ? 0 : pane.width) + Gap;
        stretching += pane.style & SBPS_STRETCH ? 1 : 0;
    }
    const int rest = stretching ? std::max(client.Width() - fixed, 0) / stretching : 0;
    int left = Gap;
    const auto widthOf = [=](const Pane& pane) { return pane.style & SBPS_STRETCH ? rest : pane.width; };
    for (int i = 0; i < index; ++i) {
        left += widthOf(m_panes[static_cast<std::size_t>(i)]) + Gap;
    }
    return {left, Gap, left + widthOf(m_panes.at(static_cast<std::size_t>(index))), client.bottom - Gap};
}

CSize OUIStatusBar::GetFixedSize() const {
    return {0, m_height + 2 * Gap};
}

void OUIStatusBar::TakeSpace(CRect& free, bool move) {
    CRect place = free;
    free.bottom = place.top = free.bottom - GetFixedSize().cy;
    if (move) {
        MoveWindow(place);
    }
}

void OUIStatusBar::OnSize(UINT, int, int) {
    Invalidate(false);
}

LRESULT OUIStatusBar::OnSetText(WPARAM, LPARAM text) {
    if (const int index = CommandToIndex(0); index >= 0) {
        SetPaneText(index, reinterpret_cast<const char16_t*>(text));
    }
    return TRUE;
}

LRESULT OUIStatusBar::OnSetMinHeight(WPARAM height, LPARAM) {
    m_height = std::max(m_height, static_cast<int>(height));
    FrameLayout();
    return 0;
}

void OUIStatusBar::OnPaint() {
    CPaintDC paint(this);
    OUIMemoryDC dc(paint, paint.m_ps.rcPaint);
    const COLORREF face = GetSysColor(COLOR_3DFACE);
    const COLORREF line = OUIUtil::GetColourShade(face, 0.8);
    CRect client;
    GetClientRect(&client);
    dc.FillSolidRect(&client, face);
    dc.FillSolidRect(0, 0, client.Width(), 1, line);
    dc.SelectStockObject(DEFAULT_GUI_FONT);
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(GetSysColor(COLOR_BTNTEXT));
    for (int index = 0; index < GetPaneCount(); ++index) {
        const CRect rect = GetPaneRect(index);
        if (index) {
            dc.FillSolidRect(rect.left - Gap, rect.top + 2, 1, rect.Height() - 4, line);
        }
        DrawPane(dc, index, rect);
    }
}

void OUIStatusBar::DrawPane(CDC& dc, int index, CRect rect) const {
    rect.DeflateRect(TextMargin, 0);
    dc.DrawText(GetPaneText(index), &rect, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
}

// --- OUICustomStatusBar ----------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(OUICustomStatusBar, OUIStatusBar)
ON_MESSAGE(WM_SIZE, OnSize)
END_MESSAGE_MAP()

void OUICustomStatusBar::RegisterWndToPane(int index, CWnd* window) {
    std::erase_if(m_windows, [=](const Registered& one) { return one.pane == index || one.window == window; });
    if (window) {
        m_windows.push_back({index, window});
    }
    ResizeAllRegWnd();
}

void OUICustomStatusBar::ResizeAllRegWnd() {
    for (const Registered& one : m_windows) {
        if (one.pane < GetPaneCount() && one.window->m_hWnd) {
            one.window->MoveWindow(GetPaneRect(one.pane));
        }
    }
}

void OUICustomStatusBar::OnSize(UINT type, int width, int height) {
    OUIStatusBar::OnSize(type, width, height);
    ResizeAllRegWnd();
}

void OUICustomStatusBar::StartProgress(const CString& text, int minimum, int maximum) {
    m_progress = true;
    m_progressText = text;
    m_minimum = minimum;
    m_maximum = std::max(maximum, minimum + 1);
    m_position = minimum;
    Invalidate(false);
}

void OUICustomStatusBar::SetProgress(int position) {
    position = std::clamp(position, m_minimum, m_maximum);
    if (m_progress && std::exchange(m_position, position) != position) {
        Invalidate(false);
    }
}

void OUICustomStatusBar::EndProgress() {
    m_progress = false;
    Invalidate(false);
}

void OUICustomStatusBar::DrawPane(CDC& dc, int index, CRect rect) const {
    if (m_progress && index == CommandToIndex(0)) {
        CRect text = rect;
        text.DeflateRect(TextMargin, 0);
        dc.DrawText(m_progressText, &text, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
        rect.left = text.left + dc.GetTextExtent(m_progressText).cx + 2 * TextMargin;
        CRect track(CPoint(rect.left, rect.CenterPoint().y - ProgressHeight / 2), CSize(ProgressWidth, ProgressHeight));
        rect.left = track.right + TextMargin;
        dc.FrameRect(&track, GetSysColorBrush(COLOR_3DSHADOW));
        track.DeflateRect(1, 1);
        dc.FillSolidRect(&track, GetSysColor(COLOR_WINDOW));
        track.right = track.left + track.Width() * (m_position - m_minimum) / (m_maximum - m_minimum);
        dc.FillSolidRect(&track, GetSysColor(COLOR_HIGHLIGHT));
    }
    OUIStatusBar::DrawPane(dc, index, rect);
}
