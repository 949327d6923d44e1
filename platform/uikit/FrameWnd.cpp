#include "platform/uikit/FrameWnd.h"

#include "platform/uikit/FloatingBar.h"
#include "platform/uikit/MouseWheel.h"

#include <algorithm>

IMPLEMENT_DYNCREATE(OUIFrameWnd, CFrameWnd)

BEGIN_MESSAGE_MAP(OUIFrameWnd, CFrameWnd)
ON_MESSAGE(WM_MOUSEWHEEL, OnMouseWheel)
ON_MESSAGE(WM_GETMINMAXINFO, OnGetMinMaxInfo)
ON_MESSAGE(WM_IDLEUPDATECMDUI, OnIdleUpdate)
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
        if (GetFloatingOf(bar)) {
            m_floating[&bar]->GiveBack();
        }
        to->Dock(bar, row, offset);
        RecalcLayout();
    }
}

void OUIFrameWnd::FloatControlBar(OUIToolBar& bar, CPoint screen) {
    if (OUIDockBar* const from = GetDockBarOf(bar)) {
        from->Remove(bar);
    }
    std::unique_ptr<OUIFloatingBar>& window = m_floating[&bar];
    if (!window) {
        window = std::make_unique<OUIFloatingBar>(*this, bar);
    }
    window->Take(screen);
}

const OUIFloatingBar* OUIFrameWnd::GetFloatingOf(const OUIToolBar& bar) const {
    const auto found = m_floating.find(&bar);
    return found != m_floating.end() && found->second->IsFloating() ? found->second.get() : nullptr;
}

void OUIFrameWnd::ActivateFrame(int showCommand) {
    CFrameWnd::ActivateFrame(showCommand);
    for (const auto& [bar, window] : m_floating) {
        window->Appear();
    }
}

// Floating bars are no children of this window.
LRESULT OUIFrameWnd::OnIdleUpdate(WPARAM disable, LPARAM) {
    for (const auto& [bar, window] : m_floating) {
        window->SendMessageToDescendants(WM_IDLEUPDATECMDUI, disable);
    }
    return 0;
}

bool OUIFrameWnd::DragControlBar(OUIToolBar& bar, CPoint screen, CPoint grip) {
    const auto isNear = [=](const OUIDockBar& dockBar) {
        CRect area;
        dockBar.GetWindowRect(&area);
        area.InflateRect(EdgeWidth, EdgeWidth);
        return area.PtInRect(screen);
    };
    OUIDockBar* const from = GetDockBarOf(bar);
    OUIDockBar* to = from;
    if (!from || !isNear(*from)) {
        const auto found = std::ranges::find_if(m_dockBars, [&](const auto& dockBar) { return isNear(*dockBar); });
        if (found == m_dockBars.end()) {
            return false;
        }
        to = found->get();
    }
    CPoint place = screen;
    to->ScreenToClient(&place);
    const int row = to->RowAt(place);
    const int offset = to->IsVertical() ? place.y - grip.y : place.x - grip.x;
    DockControlBar(bar, to->GetSide(), row, offset);
    return true;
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
