#include "platform/uikit/SwatchWnd.h"

#include "platform/uikit/MemoryDC.h"
#include "platform/uikit/MouseWheel.h"
#include "platform/uikit/Tip.h"
#include "platform/uikit/Util.h"
#include "platform/windows/Look.h"

#include <algorithm>
#include <utility>

BEGIN_MESSAGE_MAP(OUISwatchWnd, CWnd)
ON_MESSAGE(WM_DESTROY, OnDestroy)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_ERASEBKGND, OnEraseBkgnd)
ON_MESSAGE(WM_SIZE, OnSize)
ON_MESSAGE(WM_SETFOCUS, OnFocus)
ON_MESSAGE(WM_KILLFOCUS, OnFocus)
ON_MESSAGE(WM_GETDLGCODE, OnGetDlgCode)
ON_MESSAGE(WM_KEYDOWN, OnKeyDown)
ON_MESSAGE(WM_MOUSEMOVE, OnMouseMove)
ON_MESSAGE(WM_MOUSELEAVE, OnMouseLeave)
ON_MESSAGE(WM_LBUTTONDOWN, OnLButtonDown)
ON_MESSAGE(WM_LBUTTONUP, OnLButtonUp)
ON_MESSAGE(WM_RBUTTONUP, OnRButtonUp)
ON_MESSAGE(WM_MOUSEWHEEL, OnMouseWheel)
ON_MESSAGE(WM_VSCROLL, OnVScroll)
END_MESSAGE_MAP()

bool OUISwatchWnd::Create(CWnd* parent, UINT id, const CSize& cellSize, const CRect& rect) {
    if (!CWnd::Create(AfxRegisterWndClass(0), u"", WS_CHILD | WS_VISIBLE | WS_TABSTOP | WS_CLIPCHILDREN, rect, parent,
                      id) ||
        !m_scrollBar.Create(WS_CHILD | SBS_VERT, CRect(), this, 0)) {
        return false;
    }
    SetCellSize(cellSize);
    return true;
}

void OUISwatchWnd::SetCellSize(const CSize& size) {
    const int first = m_top / m_cellSize.cy * m_columns; // it stays at the top
    m_cellSize = size;
    Arrange();
    ScrollTo(first / m_columns * m_cellSize.cy);
}

// --- Cells -----------------------------------------------------------------------------------------------------------
OUISwatchCell* OUISwatchWnd::GetCell(int index) const {
    return index >= 0 && index < GetCount() ? m_cells[static_cast<std::size_t>(index)].get() : nullptr;
}

int OUISwatchWnd::AddCell(std::unique_ptr<OUISwatchCell> cell) {
    m_cells.push_back(std::move(cell));
    Arrange();
    return GetCount() - 1;
}

void OUISwatchWnd::DelCell(int index) {
    if (GetCell(index)) {
        SetHot(-1); // its tip may be there
        m_cells.erase(m_cells.begin() + index);
        m_selection = m_selection == index ? -1 : m_selection - (m_selection > index);
        m_pressed = -1;
        Arrange();
    }
}

void OUISwatchWnd::DeleteAllCells() {
    SetHot(-1);
    m_cells.clear();
    m_selection = m_pressed = -1;
    Arrange();
}

void OUISwatchWnd::Select(int index) {
    m_selection = GetCell(index) ? index : -1;
    if (m_selection >= 0) {
        const int top = index / m_columns * m_cellSize.cy;
        ScrollTo(std::min(std::max(m_top, top + m_cellSize.cy - m_area.Height()), top));
    }
    Invalidate(false);
}

// --- Places ----------------------------------------------------------------------------------------------------------
void OUISwatchWnd::Arrange() {
    if (!m_scrollBar.m_hWnd) {
        return;
    }
    const auto flow = [this] {
        m_columns = std::max(m_area.Width() / m_cellSize.cx, 1);
        m_height = (GetCount() + m_columns - 1) / m_columns * m_cellSize.cy;
    };
    GetClientRect(&m_area);
    m_area.DeflateRect(1, 1);
    flow();
    const bool scrolls = m_height > m_area.Height();
    if (scrolls) {
        const int right = std::exchange(m_area.right, m_area.right - GetSystemMetrics(SM_CXVSCROLL));
        m_scrollBar.MoveWindow({m_area.right, m_area.top, right, m_area.bottom});
        flow();
    }
    m_scrollBar.ShowWindow(scrolls ? SW_SHOWNA : SW_HIDE);
    ScrollTo(m_top);
}

void OUISwatchWnd::ScrollTo(int top) {
    m_top = std::max(std::min(top, m_height - m_area.Height()), 0);
    const SCROLLINFO info{
        .nMax = m_height - 1, .nPage = static_cast<UINT>(std::max(m_area.Height(), 0)), .nPos = m_top};
    m_scrollBar.SetScrollInfo(&info);
    Invalidate(false);
}

CRect OUISwatchWnd::GetCellRect(int index) const {
    const int spare = std::max(m_area.Width() - m_columns * m_cellSize.cx, 0);
    return {m_area.TopLeft() +
                CSize(spare / 2 + index % m_columns * m_cellSize.cx, index / m_columns * m_cellSize.cy - m_top),
            m_cellSize};
}

int OUISwatchWnd::CellFromPoint(const CPoint& point) const {
    const CSize from = point - GetCellRect(0).TopLeft();
    const int index = from.cy / m_cellSize.cy * m_columns + from.cx / m_cellSize.cx;
    return m_area.PtInRect(point) && GetCell(index) && GetCellRect(index).PtInRect(point) ? index : -1;
}

// --- Painting --------------------------------------------------------------------------------------------------------
void OUISwatchWnd::OnPaint() {
    CPaintDC window(this);
    CRect client;
    GetClientRect(&client);
    OUIMemoryDC dc(window, client);
    dc.FillSolidRect(&client, GetSysColor(COLOR_WINDOW));
    for (int i = 0; i < GetCount(); ++i) {
        if (!(GetCellRect(i) & window.m_ps.rcPaint).IsRectEmpty()) {
            PaintCell(dc, i);
        }
    }
    if (m_cells.empty()) {
        CRect line = m_area;
        dc.SelectStockObject(DEFAULT_GUI_FONT);
        dc.SetBkMode(TRANSPARENT);
        dc.SetTextColor(GetSysColor(COLOR_GRAYTEXT));
        dc.DrawText(GetWindowText(), &line, DT_SINGLELINE | DT_CENTER | DT_VCENTER | DT_END_ELLIPSIS);
    }
    dc.FrameRect(&client, GetSysColorBrush(GetFocus() == this ? COLOR_HIGHLIGHT : COLOR_3DSHADOW));
}

void OUISwatchWnd::PaintCell(CDC& dc, int index) const {
    CRect rect = GetCellRect(index);
    if (index == m_selection || index == m_hot) {
        const double pale = index == m_selection ? 0.5 : index == m_pressed ? 0.7 : 0.9;
        dc.FillSolidRect(&rect, OUIUtil::GetColourBlend(GetSysColor(COLOR_WINDOW), GetSysColor(COLOR_HIGHLIGHT), pale));
        dc.FrameRect(&rect, GetSysColorBrush(COLOR_HIGHLIGHT));
    }
    rect.DeflateRect(3, 3);
    GetCell(index)->Paint(dc, rect);
    rect.InflateRect(1, 1);
    dc.FrameRect(&rect, GetSysColorBrush(COLOR_3DSHADOW));
}

// --- The user --------------------------------------------------------------------------------------------------------
void OUISwatchWnd::SendCmd(Notification what) {
    GetParent()->SendMessage(WM_COMMAND, MakeLong(GetDlgCtrlID(), what), reinterpret_cast<LPARAM>(m_hWnd));
}

void OUISwatchWnd::SetHot(int index) {
    const int before = std::exchange(m_hot, index);
    if (before == index) {
        return;
    }
    for (const int changed : {before, index}) {
        if (changed >= 0) {
            const CRect rect = GetCellRect(changed);
            InvalidateRect(&rect, false);
        }
    }
    ShowTipSoon(index < 0 ? CString() : GetCell(index)->ToolTip());
}

void OUISwatchWnd::OnDestroy() {
    if (m_hot >= 0) {
        HideTip(); // it would stay on the screen
    }
    CWnd::OnDestroy();
}

void OUISwatchWnd::OnMouseMove(UINT, CPoint point) {
    TrackMouseLeave();
    SetHot(CellFromPoint(point));
}

void OUISwatchWnd::OnLButtonDown(UINT, CPoint point) {
    m_pressed = CellFromPoint(point);
    Invalidate(false);
}

void OUISwatchWnd::OnLButtonUp(UINT, CPoint point) {
    const int pressed = std::exchange(m_pressed, -1);
    if (pressed >= 0 && pressed == CellFromPoint(point)) {
        SetFocus(); // not for a click beside the cells, or typing ends
        Select(pressed);
        SendCmd(Chosen);
    }
}

void OUISwatchWnd::OnRButtonUp(UINT, CPoint point) {
    Select(CellFromPoint(point));
    SendCmd(RightClicked);
}

void OUISwatchWnd::OnKeyDown(UINT key, UINT repeats, UINT flags) {
    const int step = key == VK_LEFT    ? -1
                     : key == VK_RIGHT ? 1
                     : key == VK_UP    ? -m_columns
                     : key == VK_DOWN  ? m_columns
                                       : 0;
    const int next = m_selection < 0 ? 0 : m_selection + step;
    if (!step) {
        CWnd::OnKeyDown(key, repeats, flags);
    } else if (GetCell(next)) {
        Select(next);
        SendCmd(Chosen);
    }
}

bool OUISwatchWnd::OnMouseWheel(UINT, SHORT delta, CPoint) {
    SetHot(-1);
    ScrollTo(m_top - GetWheelSteps(delta, m_cellSize.cy));
    return m_height > m_area.Height();
}

void OUISwatchWnd::OnVScroll(UINT code, UINT position, CScrollBar*) {
    switch (code) {
    case SB_LINEUP:
    case SB_LINEDOWN:
        return ScrollTo(m_top + (code == SB_LINEUP ? -1 : 1) * m_cellSize.cy);
    case SB_PAGEUP:
    case SB_PAGEDOWN:
        return ScrollTo(m_top + (code == SB_PAGEUP ? -1 : 1) * m_area.Height());
    case SB_THUMBTRACK:
        return ScrollTo(static_cast<int>(position));
    }
}
