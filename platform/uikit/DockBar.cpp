#include "platform/uikit/DockBar.h"

#include "platform/windows/DC.h"
#include "platform/windows/Look.h"

#include <algorithm>

IMPLEMENT_DYNAMIC(OUIDockBar, CWnd)

BEGIN_MESSAGE_MAP(OUIDockBar, CWnd)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_ERASEBKGND, OnEraseBkgnd)
END_MESSAGE_MAP()

namespace {

constexpr int Margin = 2; // around each row

CSize SizeOf(const OUIToolBar& bar) {
    return bar.IsShown() ? bar.GetFixedSize() : CSize();
}

} // namespace

bool OUIDockBar::Create(CFrameWnd* frame, DWORD side, UINT id) {
    m_side = side;
    return CWnd::Create(nullptr, u"", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, CRect(), frame, id);
}

void OUIDockBar::Dock(OUIToolBar& bar, int row, int offset) {
    const bool wasHere = Take(bar); // leaves its row standing, so that the numbers still hold
    const bool isNew = row < 0 || row >= static_cast<int>(m_rows.size());
    const auto place = isNew ? m_rows.emplace(row < 0 ? m_rows.begin() : m_rows.end()) : m_rows.begin() + row;
    place->push_back({&bar, std::max(offset, 0)});
    std::ranges::stable_sort(*place, {}, &Docked::offset);
    std::erase_if(m_rows, [](const Row& one) { return one.empty(); });
    if (!wasHere) {
        bar.SetDocked(true, IsVertical());
        bar.SetWindowPos(nullptr, 0, 0, 0, 0,
                         SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE | (bar.IsShown() ? SWP_SHOWWINDOW : 0));
    }
}

void OUIDockBar::Remove(const OUIToolBar& bar) {
    Take(bar);
    std::erase_if(m_rows, [](const Row& row) { return row.empty(); });
}

bool OUIDockBar::Take(const OUIToolBar& bar) {
    return std::ranges::any_of(m_rows, [&](Row& row) {
        return std::erase_if(row, [&](const Docked& docked) { return docked.bar == &bar; }) != 0;
    });
}

bool OUIDockBar::Holds(const OUIToolBar& bar) const {
    return std::ranges::any_of(m_rows,
                               [&](const Row& row) { return std::ranges::count(row, &bar, &Docked::bar) != 0; });
}

int OUIDockBar::ThicknessOf(const Row& row) const {
    int thickness = 0;
    for (const Docked& docked : row) {
        const CSize size = SizeOf(*docked.bar);
        thickness = std::max(thickness, IsVertical() ? size.cx : size.cy);
    }
    return thickness ? thickness + 2 * Margin : 0;
}

int OUIDockBar::RowAt(CPoint point) const {
    int end = 0;
    const int place = IsVertical() ? point.x : point.y;
    if (place < 0) {
        return -1;
    }
    const auto found = std::ranges::find_if(m_rows, [&](const Row& row) { return place < (end += ThicknessOf(row)); });
    return static_cast<int>(found - m_rows.begin());
}

void OUIDockBar::TakeSpace(CRect& free, bool move) {
    int thickness = 0;
    for (const Row& row : m_rows) {
        thickness += ThicknessOf(row);
    }
    CRect place = free;
    switch (m_side) {
    case CBRS_ALIGN_TOP:
        free.top = place.bottom = free.top + thickness;
        break;
    case CBRS_ALIGN_BOTTOM:
        free.bottom = place.top = free.bottom - thickness;
        break;
    case CBRS_ALIGN_LEFT:
        free.left = place.right = free.left + thickness;
        break;
    case CBRS_ALIGN_RIGHT:
        free.right = place.left = free.right - thickness;
        break;
    }
    if (!move) {
        return;
    }
    MoveWindow(place);
    int across = 0;
    for (const Row& row : m_rows) {
        int end = 0;
        for (const Docked& docked : row) {
            const CSize size = SizeOf(*docked.bar);
            const int along = std::max(docked.offset, end);
            const CPoint corner = IsVertical() ? CPoint(across + Margin, along) : CPoint(along, across + Margin);
            docked.bar->MoveWindow(CRect(corner + place.TopLeft(), size));
            end = along + (IsVertical() ? size.cy : size.cx);
        }
        across += ThicknessOf(row);
    }
    Invalidate(false);
}

void OUIDockBar::OnPaint() {
    CPaintDC dc(this);
    dc.FillSolidRect(&dc.m_ps.rcPaint, GetSysColor(COLOR_3DFACE));
}
