#include "app/timeline/Layout.h"

#include "app/timeline/TimelineControl.h"

void Layout::OnHint(HintObject& hint) {
    for (OUI::Box *box = GetChild(), *next = nullptr; box; box = next) {
        next = box->GetRightSibling();
        if (auto* const layout = dynamic_cast<Layout*>(box)) {
            layout->OnHint(hint);
        }
    }
}

namespace TimelineUI {

BaseTimelineControl& TimelineLayout::GetAxis() const {
    return static_cast<BaseTimelineControl&>(*GetWnd());
}
Control& TimelineLayout::GetTimeline() const {
    return static_cast<Control&>(*GetWnd());
}

} // namespace TimelineUI
