#include "app/timeline/DrawObjectStrip.h"

#include "app/edits/Selected.h"
#include "app/timeline/Colours.h"
#include "app/timeline/ObjectController.h"
#include "platform/uikit/Fonts.h"
#include "platform/windows/DC.h"
#include "ui/controls/UiHelpers.h"

namespace TimelineUI {

using namespace Timeline;

DrawObjectStrip::DrawObjectStrip(DrawObjectController& controller) : BodyStrip(controller) {}

CDrawObject& DrawObjectStrip::GetDrawObject() const {
    return static_cast<DrawObjectController&>(GetController()).GetDrawObject();
}

CRect DrawObjectStrip::AnimationRect(const CAnimation& animation) const {
    return MarkRect(animation, GetRect().Height() - 2, MarkSize(GetRect().Height()));
}

DrawObjectStrip::Hit DrawObjectStrip::FindAt(CPoint point) const {
    CDrawObject& object = GetDrawObject();
    CAnimation* const animation = FindAnimation(object.GetAnimation(false), object.GetAnimation(true), point);
    if (animation && !HitsNarrowBody(ClipRect(object), point)) {
        return {.animation = animation};
    }
    return {.object = ClipZone(object, point, true) != HitZone::Nothing ? &object : nullptr};
}

std::unique_ptr<Selection> DrawObjectStrip::GetSelectionAt(int y, OrvanAV::CTPos position) {
    CAnimation* const animation = FindAt({TimeToX(position), y}).animation;
    return animation ? std::make_unique<AnimationSelection>(*animation) : GetController().CreateSelection();
}

void DrawObjectStrip::OnDraw(CDC& dc) {
    DrawBackground(dc);
    const CDrawObject& object = GetDrawObject();
    const CRect body = ClipRect(object);
    DrawShadow(dc, body, GetShadowColour());
    dc.IntersectClipRect(body);
    FillBody(dc, body, object.GetTimelineRange(), true);
    if (!GetController().IsActive()) {
        DrawInactive(dc, body);
    }
    DrawBevel(dc, body);
    if (const Selection* const selection = GetSelected()) {
        if (const bool selected = GetController().IsSelectedBy(*selection);
            selected || selection->GetOwner() == &object) {
            DrawFrame(dc, body, selected ? SelectedColour : OwnerColour, 3);
        }
    }
    if (body.Width() > SmallestBody) {
        CFont* const font = dc.SelectObject(&GetSmallFont());
        DrawAnimations(dc, body, object.GetAnimation(false), object.GetAnimation(true));
        dc.SelectObject(font);
    }
}

} // namespace TimelineUI
