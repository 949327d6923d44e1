// What headers and strips do with the things that are dragged over them: say where they would land, or take them.

#include "app/edits/Companions.h"
#include "app/edits/Paster.h"
#include "app/edits/Selected.h"
#include "app/timeline/Controller.h"
#include "app/timeline/DrawObjectStrip.h"
#include "app/timeline/Header.h"
#include "app/timeline/TrackMediaStrip.h"
#include "app/timeline/tools/DragDropSession.h"

using namespace OrvanAV;
using namespace Timeline;

std::optional<DropTargetInfo> DropTargetLayout::GetDropTarget(CSelectionToken& token, CPoint point, bool perform,
                                                              bool copy) {
    auto* const parent = dynamic_cast<DropTargetLayout*>(GetParent());
    return parent ? parent->GetDropTarget(token, point + GetParentOffset(), perform, copy) : std::nullopt;
}

std::optional<DropTargetInfo> DropTargetLayout::GetDropTargetAtTime(const SourceSelection& clips, CTPos time,
                                                                    bool perform, TimelineUI::TrackMediaStrip* linked) {
    auto* const parent = dynamic_cast<DropTargetLayout*>(GetParent());
    return parent ? parent->GetDropTargetAtTime(clips, time, perform, linked) : std::nullopt;
}

namespace TimelineUI {

namespace {

// What comes from the timeline itself moves, unless it is to be copied.
int GetPasteOptions(const CSelectionToken& token, bool perform, bool copy) {
    return (perform ? 0 : VPaster::TestOnly) | (token.GetFlag() && !copy ? VPaster::Move : 0) |
           (token.IsGalleryToken() ? VPaster::AsStored : 0);
}

DragFrame FrameIn(const Strip& strip, const CRect& rect) {
    return {rect + strip.GetAncestorOffset(), strip.GetVisibleRect()};
}

// Offers what is dragged to one object of a strip after the other, until one takes it.
class Offers {
public:
    Offers(const BodyStrip& strip, CSelectionToken& token, CPoint point, bool perform, bool copy)
        : m_strip(strip), m_dragged(*token.GetSelection()), m_point(point),
          m_options(GetPasteOptions(token, perform, copy)) {}
    const std::optional<DropTargetInfo>& GetTarget() const { return m_target; }

    // `visit` shows a paster the objects; the rectangle stands for them.
    bool Offer(const CRect& rect, int options, const std::function<void(VPaster&)>& visit) {
        const DropTargetInfo target{&m_strip, -1, FrameIn(m_strip, rect)};
        VPaster paster(m_dragged, m_options | options);
        visit(paster);
        if (paster.GetPlaceCode() != VPaster::Nowhere) {
            m_target = target;
        }
        return m_target.has_value();
    }
    template<class Object>
    bool To(Object* object, const CRect& rect, int options = 0) {
        return Offer(rect, options, [&](VPaster& paster) { object->Accept(paster); });
    }
    // What is dropped on a selected transition goes to all selected ones.
    bool To(CTransition* transition, const CRect& rect, int options = 0) {
        const auto* const selected = GetSelectedAs<TransitionSelection>();
        const TransitionSelection all =
            selected && selected->Contains(transition) ? *selected : TransitionSelection(*transition);
        return Offer(rect, options, [&](VPaster& paster) { all.Traverse(paster); });
    }
    bool To(CAnimation* animation) { return animation && To(animation, m_strip.AnimationRect(*animation)); }

    // What is dropped near an end of an object belongs to its start or end. `offer` gets the area and which end it is.
    bool ToEnd(CRect body, const std::function<bool(const CRect& part, bool out, int options)>& offer) const {
        const int width = std::min<int>(20, body.Width() / 2);
        if (m_point.x < body.left + width) {
            return offer({body.left, body.top, body.left + width, body.bottom}, false, VPaster::ToStart);
        }
        return m_point.x >= body.right - width &&
               offer({body.right - width, body.top, body.right, body.bottom}, true, VPaster::ToEnd);
    }

private:
    const BodyStrip& m_strip;
    const Selection& m_dragged;
    const CPoint m_point;
    const int m_options;
    std::optional<DropTargetInfo> m_target;
};

} // namespace

DragFrame FrameAround(const Strip& strip, const CTRange& clip) {
    const int left = strip.TimeToX(clip.GetLeft());
    return FrameIn(strip, {left, 3, std::max(strip.TimeToX(clip.GetRight()), left + 2), strip.GetRect().Height() - 2});
}

// --- Headers: into the row, or above or below it ---------------------------------------------------------------------
std::optional<DropTargetInfo> Header::GetDropTarget(CSelectionToken& token, CPoint point, bool perform, bool copy) {
    const int height = GetController().GetHeight(), width = GetRect().Width();
    if (height == 0) {
        return std::nullopt;
    }
    // Taken now: a drop may move this very row.
    const int quarter = std::min<int>(point.y * 4 / height, 3), bottom = GetController().GetTotalHeight();
    const CPoint corner = GetAncestorOffset();
    const CRect bounds = GetParent()->GetVisibleRect();

    const int options = GetPasteOptions(token, perform, copy) | VPaster::KeepTimes;
    VPaster paster(*token.GetSelection(), options | (options & VPaster::Move ? 0 : VPaster::LinkAgain), quarter);
    GetController().AcceptPaster(paster);
    const auto target = [&](int from, int to) {
        return DropTargetInfo{this, quarter, {CRect(0, from, width, to) + corner, bounds}};
    };
    constexpr int HalfBand = 3;
    const auto between = [&](int rows) { // also where only half of it would be in sight
        const int middle = std::clamp<int>(rows + corner.y, bounds.top + HalfBand, bounds.bottom - HalfBand) - corner.y;
        return target(middle - HalfBand, middle + HalfBand);
    };
    switch (paster.GetPlaceCode()) {
    case VPaster::IntoTarget:
        return target(0, height);
    case VPaster::BeforeTarget:
        return between(0);
    case VPaster::AfterTarget:
        return between(bottom);
    default:
        return std::nullopt;
    }
}

// --- Tracks ----------------------------------------------------------------------------------------------------------
std::optional<DropTargetInfo> TrackMediaStrip::GetDropTargetAtTime(const SourceSelection& clips, CTPos time,
                                                                   bool perform, TrackMediaStrip* linked) {
    VPaster paster(clips, VPaster::AsStored | VPaster::LinkAgain | (perform ? 0 : VPaster::TestOnly));
    paster.SetInsertPosition(time + CTDur(GetDecidingClips(clips).GetRange().GetLeft()));
    if (linked) {
        paster.SetLinkedTrack(&linked->GetTrack());
    }
    GetTrack().Accept(paster);
    if (paster.GetPlaceCode() == VPaster::Nowhere) {
        return std::nullopt;
    }
    return DropTargetInfo{this, -1, FrameAround(*this, clips.GetRange() + time)};
}

std::optional<DropTargetInfo> TrackMediaStrip::GetDropTarget(CSelectionToken& token, CPoint point, bool perform,
                                                             bool copy) {
    const Hit hit = FindAt(point);
    const EndAttribute* const mark = hit.transition ? static_cast<EndAttribute*>(hit.transition) : hit.animation;
    auto* const clip = mark ? static_cast<CSource*>(mark->GetOwnerObject()) : hit.clip;
    if (!clip) {
        return std::nullopt;
    }
    Offers offers(*this, token, point, perform, copy);
    const auto toEnd = [&](const CRect& part, bool out, int options) {
        return offers.To(clip->GetTransition(out), part, options) || offers.To(clip, part, options);
    };
    offers.To(clip, ClipRect(*clip)) || offers.ToEnd(ClipRect(*clip), toEnd) ||
        (hit.transition && offers.To(hit.transition, TransitionRect(*hit.transition))) || offers.To(hit.animation);
    return offers.GetTarget();
}

// --- Texts and shapes of a title -------------------------------------------------------------------------------------
std::optional<DropTargetInfo> DrawObjectStrip::GetDropTarget(CSelectionToken& token, CPoint point, bool perform,
                                                             bool copy) {
    CDrawObject* const object = &GetDrawObject();
    Offers offers(*this, token, point, perform, copy);
    const auto toEnd = [&](const CRect& part, bool, int options) { return offers.To(object, part, options); };
    offers.To(object, ClipRect(*object)) || offers.ToEnd(ClipRect(*object), toEnd) ||
        offers.To(FindAt(point).animation);
    return offers.GetTarget();
}

} // namespace TimelineUI
