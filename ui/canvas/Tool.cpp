#include "ui/canvas/Tool.h"

#include "platform/windows/Input.h"

#include <utility>

IMPLEMENT_DYNCREATE(Tool, BaseCmdTarget)

void Tool::OnLButtonDown(UINT flags, CPoint point) {
    m_flags = flags;
    m_down = m_previous = m_current = point;
}

void Tool::OnLButtonDblClk(UINT flags, CPoint point) {
    m_flags = flags;
    m_down = m_current = point;
}

void Tool::OnMouseMove(UINT, CPoint point) {
    m_previous = std::exchange(m_current, point);
}

bool Tool::OnSetCursor() {
    SetCursor(LoadCursorW(IDC_ARROW));
    return true;
}

void Tool::InvalidateFeedback() const {
    if (m_owner && !m_owner->IsOverlaySuspended()) {
        m_owner->GetWnd()->Invalidate(false);
    }
}
