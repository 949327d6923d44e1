#include "ui/controls/AlignButton.h"

#include "platform/uikit/MemoryDC.h"
#include "platform/windows/Look.h"
#include "ui/controls/NotifyControls.h"

#include <utility>

// --- AlignPointGrid --------------------------------------------------------------------------------------------------
void AlignPointGrid::SetLayout(int offset, int size, int cellSize) {
    m_offset = offset;
    m_size = size;
    m_cellSize = cellSize;
}

CRect AlignPointGrid::GetSquare(const O2DDblPoint& at, int reach) const {
    const int x = static_cast<int>(m_offset + at.x * m_size), y = static_cast<int>(m_offset + at.y * m_size);
    return {x - reach, y - reach, x + reach, y + reach};
}

int AlignPointGrid::HitTest(const CPoint& at) const {
    for (int i = 0; i < CellCount; ++i) {
        if (GetCell(i).PtInRect(at)) {
            return i;
        }
    }
    return -1;
}

void AlignPointGrid::Draw(CDC& dc) const {
    const CBrush* const line = GetSysColorBrush(COLOR_3DSHADOW);
    const CRect all = GetCell(0) | GetCell(CellCount - 1);
    dc.FrameRect(&all, line);
    for (int i = 0; i < CellCount; ++i) {
        const CRect cell = GetCell(i);
        if (i == hot) {
            dc.FillSolidRect(&cell, GetSysColor(COLOR_3DHIGHLIGHT));
        }
        dc.FrameRect(&cell, line);
    }
    const CRect mark = GetSquare(point, 3);
    dc.FillSolidRect(&mark, RGB(0, 0, 0));
}

// --- CAlignFlyout ----------------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(CAlignFlyout, OUIFlyout)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_LBUTTONDOWN, OnLButtonDown)
ON_MESSAGE(WM_MOUSEMOVE, OnMouseMove)
ON_MESSAGE(WM_LBUTTONUP, OnLButtonUp)
END_MESSAGE_MAP()

CAlignFlyout::CAlignFlyout(const O2DDblPoint& point) : m_start(point) {
    SetSize({80, 80});
    m_grid.SetLayout(10, 60, 10);
    m_grid.point = point;
}

void CAlignFlyout::OnPaint() {
    CPaintDC window(this);
    const CRect rect(CPoint(), GetSize());
    OUIMemoryDC dc(window, rect);
    dc.FillSolidRect(&rect, GetSysColor(COLOR_3DFACE));
    dc.FrameRect(&rect, GetSysColorBrush(COLOR_3DSHADOW));
    m_grid.Draw(dc);
}

void CAlignFlyout::OnLButtonDown(UINT, CPoint point) {
    m_pressed = m_grid.HitTest(point);
    if (m_pressed >= 0) {
        SetCapture();
        m_grid.SelectCell(m_pressed);
        Invalidate(false);
    }
}

void CAlignFlyout::OnMouseMove(UINT, CPoint point) {
    const int cell = m_grid.HitTest(point), hot = m_pressed < 0 || cell == m_pressed ? cell : -1;
    if (std::exchange(m_grid.hot, hot) != hot) {
        Invalidate(false);
    }
}

void CAlignFlyout::OnLButtonUp(UINT, CPoint point) {
    const int pressed = std::exchange(m_pressed, -1);
    if (pressed < 0) {
        return;
    }
    ReleaseCapture();
    if (m_grid.HitTest(point) == pressed) {
        Close();
    } else {
        m_grid.point = m_start;
        Invalidate(false);
    }
}

// --- CAlignButton ----------------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(CAlignButton, CButton)
ON_CONTROL_REFLECT(BN_CLICKED, OnClicked)
END_MESSAGE_MAP()

bool CAlignButton::Create(CWnd* parent, UINT id) {
    return CButton::Create({}, WS_CHILD | WS_VISIBLE | BS_OWNERDRAW, CRect(), parent, id);
}

void CAlignButton::SetPoint(const O2DDblPoint& point) {
    m_grid.point = point;
    if (m_hWnd) {
        Invalidate(false);
    }
}

void CAlignButton::DrawItem(DRAWITEMSTRUCT* item) {
    CDC& dc = *CDC::FromHandle(item->hDC);
    const CRect rect = item->rcItem;
    dc.DrawFrameControl(&rect, DFC_BUTTON, DFCS_BUTTONPUSH | (item->itemState & ODS_SELECTED ? DFCS_PUSHED : 0));
    m_grid.SetLayout(6, rect.Height() - 12, 6);
    const CPoint origin = dc.OffsetViewportOrg(rect.Width() - rect.Height(), 0);
    m_grid.Draw(dc);
    dc.SetViewportOrg(origin);
}

void CAlignButton::OnClicked() {
    const HWND window = m_hWnd; // which may go while the fly-out is open
    CRect place;
    GetWindowRect(&place);
    CAlignFlyout flyout(GetPoint());
    flyout.TrackFlyout(place.right, place.top, this);
    if (IsWindow(window) && flyout.GetPoint() != GetPoint()) {
        SetPoint(flyout.GetPoint());
        NotifyParentOfChange(*this, CN_ALIGNMENT_CHANGED);
    }
}
