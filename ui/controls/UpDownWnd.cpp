#include "ui/controls/UpDownWnd.h"

#include "platform/uikit/MouseWheel.h"
#include "platform/windows/DC.h"
#include "platform/windows/Look.h"
#include "ui/controls/PaneColours.h"

#include <algorithm>

BEGIN_MESSAGE_MAP(KVUpDownWnd, CWnd)
ON_MESSAGE(WM_ERASEBKGND, OnEraseBkgnd)
ON_MESSAGE(WM_MOUSEWHEEL, OnMouseWheel)
END_MESSAGE_MAP()

namespace {

constexpr UINT BarId = 101;
constexpr int PixelsPerNotch = 50;

} // namespace

bool KVUpDownWnd::Create(CWnd* parent) {
    return CWnd::Create(nullptr, u"", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, CRect(), parent, 0) &&
           m_bar.Create(this, BarId);
}

int KVUpDownWnd::SetChildHeight(int height) {
    CRect client;
    GetClientRect(&client);
    const bool scrolls = height > client.bottom;
    const int width = std::max(0, client.right - GetSystemMetrics(SM_CXVSCROLL)); // or all would jump when it comes
    m_bar.MoveWindow(width, 0, client.right - width, client.bottom);
    m_bar.SetPage(client.bottom);
    m_bar.SetRange(0, height);
    m_bar.ShowWindow(scrolls ? SW_SHOWNA : SW_HIDE);
    m_child->MoveWindow(0, -m_bar.GetPos(), width, height);
    return width;
}

bool KVUpDownWnd::OnEraseBkgnd(CDC* dc) {
    CRect client;
    GetClientRect(&client);
    dc->FillSolidRect(&client, GetPaneBackgroundColour());
    return true;
}

void KVUpDownWnd::EnsureVisible(const CWnd& control) {
    CRect client, place;
    GetClientRect(&client);
    control.GetWindowRect(&place);
    ScreenToClient(&place);
    if (place.Height() <= client.Height()) {
        m_bar.SetPos(std::min<int>(place.top, 0) + std::max<int>(place.bottom - client.bottom, 0), true, true);
    }
}

void KVUpDownWnd::OnVScrollPos(int position, CSimpleScrollBar*) {
    m_child->SetWindowPos(nullptr, 0, -position, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
}

bool KVUpDownWnd::OnMouseWheel(UINT, SHORT delta, CPoint) {
    if (!OUIMouseWheel::Instance().IsHandling()) {
        return false;
    }
    m_bar.SetPos(GetWheelSteps(delta, -PixelsPerNotch), true, true);
    return true;
}
