#include "app/timeline/Header.h"

#include "app/shell/KestravaView.h"
#include "app/timeline/Controller.h"
#include "app/timeline/TimelineControl.h"
#include "platform/windows/DC.h"
#include "platform/windows/Look.h"

namespace TimelineUI {

void Header::SetRect(const CRect& rect) {
    Box::SetRect(rect);
    int top = m_controller.GetHeight();
    for (const Controller* child = m_controller.GetChild(); child; child = child->GetRightSibling()) {
        if (Header* const header = child->GetHeader()) {
            const int bottom = top + (child->IsVisible() && !rect.IsRectEmpty() ? child->GetTotalHeight() : 0);
            header->SetRect({m_controller.GetChildIndent(), top, rect.Width(), bottom});
            top = bottom;
        }
    }
}

void HeadersLayout::SetRect(const CRect& rect) {
    Box::SetRect(rect);
    m_bottom = 0;
    for (Box* box = GetChild(); box; box = box->GetRightSibling()) {
        const int bottom = m_bottom + static_cast<Header*>(box)->GetController().GetTotalHeight();
        box->SetRect({0, m_bottom, rect.Width(), bottom});
        m_bottom = bottom;
    }
}

void HeadersLayout::OnDraw(CDC& dc) {
    Layout::OnDraw(dc);
    const int bottom = m_bottom + GetChildOffset().y;
    dc.FillSolidRect(0, bottom, GetRect().Width(), GetRect().Height() - bottom, GetSysColor(COLOR_BTNFACE));
}

void HeadersLayout::OnLButtonDown(UINT, CPoint) {
    GetKestravaView()->SelectAndNotify(nullptr);
}

bool HeadersLayout::OnMouseWheel(UINT, int delta, CPoint) {
    GetTimeline().ScrollSection(m_audio, delta / WHEEL_DELTA * -30);
    return true;
}

} // namespace TimelineUI
