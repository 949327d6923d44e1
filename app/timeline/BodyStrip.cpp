#include "app/timeline/BodyStrip.h"

#include "app/edits/Selected.h"
#include "app/timeline/Colours.h"
#include "app/timeline/Controller.h"
#include "platform/windows/DC.h"

namespace TimelineUI {

using namespace Timeline;

constexpr int Reach = 3; // how far beside an edge it is still hit

// --- Bodies ----------------------------------------------------------------------------------------------------------
CRect BodyStrip::ClipRect(const CTimeObject& object) const {
    return BodyRect(object.GetTimelineRange());
}

HitZone BodyStrip::ClipZone(const CTimeObject& object, CPoint point, bool widen) const {
    return ClipZone(ClipRect(object), point, widen);
}

HitZone BodyStrip::ClipZone(const CRect& body, CPoint point, bool widen) const {
    CRect around = body;
    around.InflateRect(widen ? Reach : 0, 0);
    if (!around.PtInRect(point)) {
        return HitZone::Nothing;
    }
    return HitsNarrowBody(body, point)                ? HitZone::Body
           : AttributesIconRect(body).PtInRect(point) ? HitZone::Attributes
           : point.x < body.left + Reach              ? HitZone::Start
           : point.x >= body.right - Reach            ? HitZone::End
                                                      : HitZone::Body;
}

bool BodyStrip::HitsNarrowBody(const CRect& body, CPoint point) {
    return body.Width() <= NarrowBody && body.PtInRect(point);
}

bool BodyStrip::IsMinimised() const {
    return GetRect().Height() == Controller::MinimisedHeight;
}

void BodyStrip::DrawInactive(CDC& dc, const CRect& body) {
    Tint(dc, body, RGB(235, 233, 237), 165);
}

// --- Where marks are -------------------------------------------------------------------------------------------------
int BodyStrip::MarkSize(int room) {
    return (std::min(room, 17) - 1) | 1; // odd, so that a triangle has a tip
}

CRect BodyStrip::MarkRect(const EndAttribute& attribute, int bottom, int size) const {
    const OrvanAV::CTRange range = attribute.GetTimelineRange();
    return {TimeToX(range.GetLeft()), bottom - size, TimeToX(range.GetRight()), bottom};
}

CRect BodyStrip::HandleRect(const CRect& body, const CRect& mark, bool endMark) {
    const int width = mark.Height() / 2 + 1, left = endMark ? mark.left - width : mark.right;
    return 3 * width < body.Width() ? CRect(left, mark.top, left + width, mark.bottom) : CRect();
}

HitZone BodyStrip::MarkZone(const EndAttribute& attribute, const CRect& rect, CPoint point) const {
    const bool endMark = attribute.IsOut();
    if (HandleRect(ClipRect(*attribute.GetOwnerObject()), rect, endMark).PtInRect(point)) {
        return HitZone::MarkEdge;
    }
    if (!CRect(rect.left - Reach, rect.top, rect.right + Reach, rect.bottom).PtInRect(point)) {
        return HitZone::Nothing;
    }
    return (endMark ? point.x < rect.left + Reach : point.x >= rect.right - Reach) ? HitZone::MarkEdge : HitZone::Mark;
}

HitZone BodyStrip::AnimationZone(const CAnimation& animation, CPoint point) const {
    return MarkZone(animation, AnimationRect(animation), point);
}

bool BodyStrip::IsNearerToEnd(const CRect& startMark, const CRect& endMark, int x) {
    return std::abs(x - endMark.left) <= std::abs(x - (startMark.right - 1));
}

CAnimation* BodyStrip::FindAnimation(CAnimation* in, CAnimation* out, CPoint point) const {
    CAnimation* const nearer =
        !in || (out && IsNearerToEnd(AnimationRect(*in), AnimationRect(*out), point.x)) ? out : in;
    return nearer && AnimationZone(*nearer, point) != HitZone::Nothing ? nearer : nullptr;
}

// --- How they look ---------------------------------------------------------------------------------------------------
void BodyStrip::DrawMarks(CDC& dc, const CRect& body, const std::vector<Mark>& marks,
                          const MarkColours& colours) const {
    for (const Mark& mark : marks) {
        if (const CRect handle = HandleRect(body, mark.rect, mark.attribute.IsOut());
            mark.hasHandle && !handle.IsRectEmpty()) {
            DrawTriangle(dc, handle, mark, colours);
        }
    }
    for (const Mark& mark : marks) {
        if (!mark.rect.IsRectEmpty()) {
            DrawBox(dc, mark, colours);
        }
    }
}

// It points into the body. Drawn row by row: there may be a thousand of them.
void BodyStrip::DrawTriangle(CDC& dc, const CRect& rect, const Mark& mark, const MarkColours& colours) {
    const bool endMark = mark.attribute.IsOut();
    const int middle = rect.Height() / 2, edge = mark.isSelected ? 2 : 1;
    for (int row = 0; row < rect.Height(); ++row) {
        const int width = middle + 1 - std::abs(row - middle), tip = std::min(edge, width);
        const COLORREF slope = mark.isSelected ? SelectedColour : row < middle ? colours.light : colours.dark;
        dc.FillSolidRect(endMark ? rect.right - width : rect.left, rect.top + row, width, 1, colours.faint);
        dc.FillSolidRect(endMark ? rect.right - width : rect.left + width - tip, rect.top + row, tip, 1, slope);
    }
}

void BodyStrip::DrawBox(CDC& dc, const Mark& mark, const MarkColours& colours) const {
    const bool endMark = mark.attribute.IsOut();
    DrawRangeGradient(dc, mark.rect.top, mark.rect.bottom, mark.attribute.GetTimelineRange(),
                      endMark ? colours.faint : colours.full, endMark ? colours.full : colours.faint);
    dc.Draw3dRect(&mark.rect, colours.light, colours.dark);
    if (mark.isSelected) {
        DrawFrame(dc, mark.rect, SelectedColour, 2);
    }
    const CRect text(std::max<int>(mark.rect.left + 3, 1), mark.rect.top, mark.rect.right - 2, mark.rect.bottom);
    constexpr int Fewest = 5; // letters: less says nothing
    const CString least = mark.name.GetLength() > Fewest ? mark.name.Left(Fewest) + u"..." : mark.name;
    if (!IsMinimised() && text.Width() >= dc.GetTextExtent(least).cx) {
        DrawLabel(dc, mark.name, text, DT_VCENTER | DT_END_ELLIPSIS);
    }
}

void BodyStrip::DrawAnimations(CDC& dc, const CRect& body, const CAnimation* in, const CAnimation* out) const {
    const auto* const selected = GetSelectedAs<AnimationSelection>();
    std::vector<Mark> marks;
    for (const CAnimation* const animation : {out, in}) {
        if (animation) {
            marks.push_back({*animation, AnimationRect(*animation), selected && selected->Contains(animation), true,
                             animation->GetName()});
        }
    }
    DrawMarks(dc, body, marks, {RGB(252, 207, 252), RGB(166, 116, 166), RGB(250, 223, 250), RGB(136, 94, 136)});
}

} // namespace TimelineUI
