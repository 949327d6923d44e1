#include "platform/story/ControllerMouse.h"

#include "platform/base/WindowMessages.h"
#include "platform/story/TextBoundaries.h"
#include "platform/windows/Wnd.h"

namespace OuiStory {

CControllerMouse::CControllerMouse(CWnd* window, Story::CSelection* selection, Story::CColumn* column)
    : m_window(window), m_selection(selection), m_column(column) {}

const Story::CLinePart& CControllerMouse::GetLine(const O2DDblPoint& at) const {
    m_column->Compose();
    const Story::CLinePart* nearest = &m_column->GetLines().front();
    for (const Story::CLinePart& line : m_column->GetLines()) {
        if (at.y >= line.GetBaselinePos().y - line.GetAscent()) {
            nearest = &line;
        }
    }
    return *nearest;
}

int CControllerMouse::GetPlace(const CPoint& point) const {
    const O2DDblPoint at = ToColumn(point);
    return GetLine(at).GetPlace(at.x);
}

void CControllerMouse::OnLButtonDown(UINT flags, const CPoint& point, ClickRegion::Type) {
    const int place = GetPlace(point);
    m_selection->Set(flags & MK_SHIFT ? m_selection->GetAnchor() : place, place);
    m_dragging = true;
    if (m_window) {
        m_window->SetCapture();
    }
}

void CControllerMouse::OnMouseMove(UINT flags, const CPoint& point) {
    if (m_dragging && flags & MK_LBUTTON) {
        m_selection->Set(m_selection->GetAnchor(), GetPlace(point));
    }
}

void CControllerMouse::OnLButtonUp(UINT, const CPoint&) {
    if (std::exchange(m_dragging, false) && m_window) {
        ReleaseCapture();
    }
}

void CControllerMouse::OnLButtonDblClk(UINT, const CPoint& point, ClickRegion::Type) {
    const CString text = m_selection->GetLayout().GetStory().GetText();
    const O2DDblPoint at = ToColumn(point);
    const int hit = GetLine(at).GetCharacter(at.x).value_or(GetPlace(point));
    const auto [first, end] = Story::GetWordAround(text.View(), hit);
    m_selection->Set(first, end);
}

} // namespace OuiStory
