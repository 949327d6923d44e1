#include "app/preview/PanTool.h"

#include "app/preview/PreviewPane.h"
#include "platform/windows/Input.h"

namespace {

constexpr UINT OpenHand = 355;
constexpr UINT ClosedHand = 356;

} // namespace

void CPanTool::OnLButtonDown(UINT flags, CPoint point) {
    Tool::OnLButtonDown(flags, point);
    m_dragging = true;
    m_offset = m_pane.GetScrollOffset();
    OnSetCursor();
}

void CPanTool::OnMouseMove(UINT flags, CPoint point) {
    Tool::OnMouseMove(flags, point);
    if (m_dragging) {
        m_pane.SetScrollOffset(m_offset + (point - m_down));
    }
}

void CPanTool::OnLButtonUp(UINT, CPoint) {
    m_dragging = false;
    OnSetCursor();
}

void CPanTool::CancelDrag() {
    if (m_dragging) {
        m_pane.SetScrollOffset(m_offset);
        m_dragging = false;
        OnSetCursor();
    }
}

bool CPanTool::OnSetCursor() {
    SetCursor(LoadCursorW(m_pane.IsWholeFrameVisible() ? IDC_ARROW : m_dragging ? ClosedHand : OpenHand));
    return true;
}
