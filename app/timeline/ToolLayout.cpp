#include "app/timeline/ToolLayout.h"

#include "app/edits/Selection.h"
#include "app/shell/KestravaView.h"
#include "app/timeline/TimelineControl.h"

namespace TimelineUI {

bool ToolLayout::Create(Box* parent) {
    return TimelineLayout::Create(parent) && m_video.Create(this) && m_audio.Create(this);
}

void ToolLayout::SetRect(const CRect& rect, int videoHeight, int gap) {
    TimelineLayout::SetRect(rect);
    m_video.SetRect({0, 0, rect.Width(), videoHeight});
    m_audio.SetRect({0, videoHeight + gap, rect.Width(), rect.Height()});
}

std::unique_ptr<Selection> ToolLayout::GetSelectionAt(CPoint point) {
    StripsLayout& strips = GetStrips(IsAudioAt(point));
    const CPoint inside = point + -strips.GetRect().TopLeft();
    Strip* const strip = strips.GetRect().PtInRect(point) ? strips.GetStripAt(inside.y) : nullptr;
    return strip ? strip->GetSelectionAt(strip->AncestorToLocal(inside, &strips).y, GetAxis().XToTime(point.x))
                 : nullptr;
}

void ToolLayout::OnLButtonDown(UINT keys, CPoint point) {
    SetFocus();
    GetKestravaView()->SelectAndNotify(GetSelectionAt(point), static_cast<int>(keys));
}

void ToolLayout::OnRButtonDown(UINT keys, CPoint point) {
    OnLButtonDown(keys, point);
}

} // namespace TimelineUI
