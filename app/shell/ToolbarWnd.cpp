#include "app/shell/ToolbarWnd.h"

#include "app/shell/MainFrame.h"
#include "app/shell/Shell.h"
#include "platform/windows/DC.h"
#include "platform/windows/Look.h"

namespace {

constexpr UINT WindowId = 59419;

} // namespace

BEGIN_MESSAGE_MAP(CToolbarWnd, CWnd)
ON_MESSAGE(WM_ERASEBKGND, OnEraseBkgnd)
ON_MESSAGE(WM_PAINT, OnPaint)
END_MESSAGE_MAP()

void CToolbarWnd::AddToolBar(UINT id, bool atRight) {
    if (OUIToolBar* const bar = GetMainFrame()->FindToolBar(id)) {
        m_bars.push_back({bar, atRight});
    }
}

bool CToolbarWnd::Create(CWnd* parent) {
    if (!CWnd::Create(nullptr, u"ToolbarWnd", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, CRect(), parent, WindowId)) {
        return false;
    }
    for (const Borrowed& borrowed : m_bars) {
        borrowed.bar->SetParent(this);
        borrowed.bar->ShowWindow(SW_SHOWNA);
    }
    return true;
}

int CToolbarWnd::LayoutButtons(int width) {
    CPoint place;
    for (std::size_t i = 0; i < m_bars.size(); ++i) {
        const CSize size = m_bars[i].bar->GetFixedSize();
        place.x = m_bars[i].atRight ? width - size.cx : place.x;
        m_bars[i].bar->MoveWindow(CRect(place, size));
        place.x += size.cx;
        if (m_bars[i].atRight || i + 1 == m_bars.size() || place.x + m_bars[i + 1].bar->GetFixedSize().cx > width) {
            place = {0, place.y + size.cy};
        }
    }
    return place.y;
}

void CToolbarWnd::OnPaint() {
    CPaintDC dc(this);
    dc.FillSolidRect(&dc.m_ps.rcPaint, GetSysColor(COLOR_3DFACE));
}
