#include "app/shell/ToolbarWnd.h"

#include "app/shell/MainFrame.h"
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
        m_bars.push_back({bar, atRight, {}});
        for (int i = 0; i < bar->GetButtonCount(); ++i) {
            if (bar->GetButton(i)->ShowsText()) {
                m_bars.back().named.push_back(bar->GetButton(i)->GetCommand());
            }
        }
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

void CToolbarWnd::ShowNames(const Borrowed& borrowed, bool on) {
    for (const UINT command : borrowed.named) {
        if (OUIToolBarButton* const button = borrowed.bar->FindButton(command)) {
            button->SetStyleBit(OUIToolBarButton::Text, on);
        }
    }
    borrowed.bar->Measure();
}

// Always one row: the buttons change with the selection, and a second row would push a clip from under the mouse.
// Where they have too little room, the first bars show pictures only.
int CToolbarWnd::LayoutButtons(int width) {
    int needed = 0;
    for (const Borrowed& borrowed : m_bars) {
        ShowNames(borrowed, true);
        needed += borrowed.bar->GetFixedSize().cx;
    }
    for (auto borrowed = m_bars.begin(); borrowed != m_bars.end() && needed > width; ++borrowed) {
        needed -= borrowed->bar->GetFixedSize().cx;
        ShowNames(*borrowed, false);
        needed += borrowed->bar->GetFixedSize().cx;
    }
    int x = 0, height = 0;
    for (const Borrowed& borrowed : m_bars) {
        const CSize size = borrowed.bar->GetFixedSize();
        x = borrowed.atRight ? std::max(x, width - size.cx) : x;
        borrowed.bar->MoveWindow(CRect(CPoint(x, 0), size));
        x += size.cx;
        height = std::max(height, size.cy);
    }
    return height;
}

void CToolbarWnd::OnPaint() {
    CPaintDC dc(this);
    dc.FillSolidRect(&dc.m_ps.rcPaint, GetSysColor(COLOR_3DFACE));
}
