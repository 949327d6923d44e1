#include "app/timeline/Header.h"

#include "app/edits/Selected.h"
#include "app/timeline/Controller.h"
#include "app/timeline/TimelineControl.h"
#include "platform/uikit/MouseWheel.h"
#include "platform/windows/DC.h"
#include "platform/windows/Look.h"

namespace TimelineUI {

void Header::SetRect(const CRect& rect) {
    Box::SetRect(rect);
    m_controller.ForEachRowBelow([&](Controller& row, int top, int bottom) {
        const CRect place(m_controller.GetChildIndent(), top, rect.Width(), bottom);
        row.GetHeader()->SetRect(rect.IsRectEmpty() ? CRect() : place);
    });
}

void HeadersLayout::SetRect(const CRect& rect) {
    Box::SetRect(rect);
    auto* const master = static_cast<Header*>(GetChild());
    m_bottom = master ? master->GetController().GetTotalHeight() : 0;
    if (master) {
        master->SetRect({0, 0, rect.Width(), m_bottom});
    }
}

void HeadersLayout::OnDraw(CDC& dc) {
    Layout::OnDraw(dc);
    const int bottom = m_bottom + GetChildOffset().y;
    dc.FillSolidRect(0, bottom, GetRect().Width(), GetRect().Height() - bottom, GetSysColor(COLOR_BTNFACE));
}

void HeadersLayout::OnLButtonDown(UINT, CPoint) {
    SelectAndNotify(nullptr);
}

bool HeadersLayout::OnMouseWheel(UINT, int delta, CPoint) {
    GetTimeline().ScrollSection(m_section, GetWheelSteps(delta, -30));
    return true;
}

} // namespace TimelineUI
