#include "platform/uikit/FrameWnd.h"

#include "platform/uikit/MouseWheel.h"

#include <algorithm>

IMPLEMENT_DYNCREATE(OUIFrameWnd, CFrameWnd)

BEGIN_MESSAGE_MAP(OUIFrameWnd, CFrameWnd)
ON_MESSAGE(WM_MOUSEWHEEL, OnMouseWheel)
ON_MESSAGE(WM_GETMINMAXINFO, OnGetMinMaxInfo)
END_MESSAGE_MAP()

namespace {

constexpr UINT FirstDockBar = 0xE81B;
constexpr int EdgeWidth = 16; // how near to a side a bar is docked there
constexpr CSize LeastWorkspace(400, 300);

} // namespace

OUIFrameWnd::OUIFrameWnd() = default;
OUIFrameWnd::~OUIFrameWnd() = default;

void OUIFrameWnd::EnableDocking(DWORD sides) {
    UINT id = FirstDockBar;
    for (const DWORD side : {CBRS_ALIGN_TOP, CBRS_ALIGN_BOTTOM, CBRS_ALIGN_LEFT, CBRS_ALIGN_RIGHT}) {
        if (sides & side && !GetDockBar(side)) {
            m_dockBars.push_back(std::make_unique<OUIDockBar>());
            m_dockBars.back()->Create(this, side, id);
        }
        ++id;
    }
}

OUIDockBar* OUIFrameWnd::GetDockBar(DWORD side) const {
    const auto found = std::ranges::find(m_dockBars, side, &OUIDockBar::GetSide);
    return found == m_dockBars.end() ? nullptr : found->get();
}

OUIDockBar* OUIFrameWnd::GetDockBarOf(const OUIToolBar& bar) const {
    const auto found = std::ranges::find_if(m_dockBars, [&](const auto& dockBar) { return dockBar->Holds(bar); });
    return found == m_dockBars.end() ? nullptr : found->get();
}

void OUIFrameWnd::DockControlBar(OUIToolBar& bar, DWORD side, int row, int offset) {
    if (OUIDockBar* const to = GetDockBar(side)) {
        if (OUIDockBar* const from = GetDockBarOf(bar); from && from != to) {
            from->Remove(bar);
        }
        to->Dock(bar, row, offset);
        RecalcLayout();
    }
}

void OUIFrameWnd::DragControlBar(OUIToolBar& bar, CPoint screen, CPoint grip) {
    const auto isNear = [=](const OUIDockBar& dockBar) {
        CRect area;
        dockBar.GetWindowRect(&area);
        area.InflateRect(EdgeWidth, EdgeWidth);
        return area.PtInRect(screen);
    };
    OUIDockBar* const from = GetDockBarOf(bar);
    OUIDockBar* to = from;
    if (!isNear(*from)) {
        const auto found = std::ranges::find_if(m_dockBars, [&](const auto& dockBar) { return isNear(*dockBar); });
        if (found == m_dockBars.end()) {
            return; // it stays where it was last
        }
        to = found->get();
    }
    CPoint place = screen;
    to->ScreenToClient(&place);
    const int row = to->RowAt(place);
    const int offset = to->IsVertical() ? place.y - grip.y : place.x - grip.x;
    DockControlBar(bar, to->GetSide(), row, offset);
}

bool OUIFrameWnd::OnMouseWheel(UINT keys, SHORT delta, CPoint screen) {
    return OUIMouseWheel::Instance().HandleMessage(keys, delta, screen.x, screen.y);
}

void OUIFrameWnd::OnGetMinMaxInfo(MINMAXINFO* info) {
    CRect client;
    GetClientRect(&client);
    const CSize bars = client.Size() - RepositionBars(*this, client, false).Size();
    info->ptMinTrackSize = {LeastWorkspace.cx + bars.cx, LeastWorkspace.cy + bars.cy};
}
