#include "platform/uikit/HighlightWnd.h"

#include "platform/windows/Overlay.h"

namespace {

constexpr int Thickness = 4;
constexpr int Flashes = 4;

OUIHighlightWnd* current = nullptr;

} // namespace

BEGIN_MESSAGE_MAP(OUIHighlightWnd, CWnd)
ON_MESSAGE(WM_TIMER, OnTimer)
ON_MESSAGE(WM_DESTROY, OnDestroy)
END_MESSAGE_MAP()

OUIHighlightWnd::OUIHighlightWnd(const CRect& screenRect, UINT milliseconds) : m_rect(screenRect) {
    if (current) {
        current->DestroyWindow();
    }
    current = this;
    CreateEx(0, nullptr, u"", WS_POPUP, CRect(), nullptr, 0); // never shown: only for the timer
    SetTimer(1, milliseconds);
    Toggle();
}

void OUIHighlightWnd::Toggle() {
    InvertScreenFrame(m_rect, Thickness);
    ++m_toggled;
}

void OUIHighlightWnd::OnTimer(UINT_PTR) {
    Toggle();
    if (m_toggled == 2 * Flashes) {
        DestroyWindow();
    }
}

void OUIHighlightWnd::OnDestroy() {
    if (m_toggled % 2) {
        Toggle();
    }
    current = nullptr;
    CWnd::OnDestroy();
}
