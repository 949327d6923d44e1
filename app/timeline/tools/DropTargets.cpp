// What headers and strips do with the things that are dragged over them: say where they would land, or take them.

#include "app/edits/Paster.h"
#include "app/timeline/Controller.h"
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

DropTargetInfo TargetIn(const Strip& strip, const CRect& rect) {
    return {&strip, -1, {rect + strip.GetAncestorOffset(), strip.GetVisibleRect()}};
}

} // namespace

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
    constexpr int halfBand = 3;
    switch (paster.GetPlaceCode()) {
    case VPaster::IntoTarget:
        return target(0, height);
    case VPaster::BeforeTarget:
        return target(-halfBand, halfBand);
    case VPaster::AfterTarget:
        return target(bottom - halfBand, bottom + halfBand);
    default:
        return std::nullopt;
    }
}

// --- Tracks ----------------------------------------------------------------------------------------------------------
std::optional<DropTargetInfo> TrackMediaStrip::GetDropTargetAtTime(const SourceSelection& clips, CTPos time,
                                                                   bool perform, TrackMediaStrip* linked) {
    VPaster paster(clips, VPaster::AsStored | VPaster::LinkAgain | (perform ? 0 : VPaster::TestOnly));
    paster.SetInsertPosition(time + CTDur(clips.GetRange().GetLeft()));
    paster.SetLinkedTrack(linked ? &linked->GetTrack() : nullptr);
    GetTrack().Accept(paster);
    if (paster.GetPlaceCode() == VPaster::Nowhere) {
        return std::nullopt;
    }
    const CTRange range = clips.GetRange() + time;
    const int left = TimeToX(range.GetLeft());
    return TargetIn(*this, {left, 3, std::max(TimeToX(range.GetRight()), left + 2), GetRect().Height() - 2});
}

} // namespace TimelineUI
