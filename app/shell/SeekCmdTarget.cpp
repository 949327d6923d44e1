#include "app/document/KestravaDoc.h"
#include "app/document/SelectionCreators.h"
#include "app/document/SourceRangeMap.h"
#include "app/edits/FilmTimes.h"
#include "app/edits/Selected.h"
#include "app/program/MainWindow.h"
#include "app/shell/MarkersDlg.h"
#include "app/storyboard/Storyboard.h"
#include "app/storyboard/StoryboardControl.h"
#include "app/storyboard/StoryboardLayout.h"
#include "app/timeline/TimelineControl.h"
#include "app/timeline/tools/Snapper.h"
#include "engine/foundation/PictureUtilities.h"
#include "engine/playback/RenderEngine.h"
#include "ui/program/BaseCmdTarget.h"
#include "ui/program/Ids.h"

#include <algorithm>
#include <utility>

// The part of the Transport menu that moves the caret.

using namespace OrvanAV;
using namespace Timeline;

namespace {

// Clips may end between frames. What comes to the caret must not begin there.
CTPos ToCaret(CTPos position) {
    return FilmTimes::AlignToFrames(position, Quantize_NearestDown);
}

class CSeekCmdTarget : public BaseCmdTarget {
    void OnStart() { SeekAndShow(0); }
    void OnEnd() { SeekAndShow(ToCaret(GetOpenDocument()->GetExtent().GetRight())); }
    void OnClip(UINT command);
    void OnCut(UINT command);
    void OnPreviousMarker();
    void OnNextMarker();
    void OnMarker();
    void OnUpdateMarker(CCmdUI* item);
    void OnPreviousFrame() { SeekAndShow(-1, true); }
    void OnNextFrame() { SeekAndShow(1, true); }
    void OnUpdatePreviousFrame(CCmdUI* item) { item->Enable(IsPaused() && GetOpenDocument()->GetCaret() > 0); }
    void OnUpdateNextFrame(CCmdUI* item) { item->Enable(IsPaused()); }

    static void SeekAndShow(CTPos position, bool byFrames = false);
    static bool IsPaused() { return GetRenderEngine() && GetRenderEngine()->IsPause(); }

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(CSeekCmdTarget, BaseCmdTarget)
ON_COMMAND(ID_GO_TO_START, OnStart)
ON_COMMAND(ID_GO_TO_END, OnEnd)
ON_COMMAND_RANGE(ID_GO_TO_PREVIOUS_CLIP, ID_GO_TO_NEXT_CLIP, OnClip)
ON_COMMAND(ID_GO_TO_PREVIOUS_CUT, OnCut)
ON_COMMAND(ID_GO_TO_NEXT_CUT, OnCut)
ON_COMMAND(ID_GO_TO_PREVIOUS_MARKER, OnPreviousMarker)
ON_COMMAND(ID_GO_TO_NEXT_MARKER, OnNextMarker)
ON_COMMAND_AND_UPDATE(ID_GO_TO_MARKER, Marker)
ON_COMMAND_AND_UPDATE(ID_GO_TO_PREVIOUS_FRAME, PreviousFrame)
ON_COMMAND_AND_UPDATE(ID_GO_TO_NEXT_FRAME, NextFrame)
END_MESSAGE_MAP()

const BaseCmdTarget::Add<CSeekCmdTarget> add(BaseCmdTarget::Seek);

void CSeekCmdTarget::SeekAndShow(CTPos position, bool byFrames) {
    GetOpenDocument()->Seek(position, byFrames);
    GetTimelineControl()->ScrollToPos(GetOpenDocument()->GetCaret());
    if (IsStoryboardMode()) {
        Storyboard::ScrollToCaret();
    }
}

// --- From clip to clip -----------------------------------------------------------------------------------------------
// One of the things that can be selected by keys.
struct Stop {
    CTRange range; // in the film
    CSource* clip;
    CTransition* transition = nullptr; // the one before the clip, instead of it

    bool IsSelected() const {
        const auto* const clips = GetSelectedAs<SourceSelection>();
        const auto* const transitions = GetSelectedAs<TransitionSelection>();
        return transition ? transitions && transitions->Contains(transition) : clips && clips->Contains(clip);
    }
    void Select() const {
        SelectAndNotify(transition ? std::unique_ptr<Selection>(std::make_unique<TransitionSelection>(*transition))
                                   : std::make_unique<SourceSelection>(*clip));
    }
};

// The row of the storyboard, or one track of the timeline after the other.
std::vector<Stop> GetStops() {
    std::vector<Stop> stops;
    if (IsStoryboardMode()) {
        const StoryboardSlotList& slots = GetStoryboardControl()->GetLayout().GetSlots();
        for (int index = 0; index < slots.GetCount(); ++index) {
            const StoryboardSlot& slot = slots[index];
            if (index > 0 && !slot.gapBefore) {
                stops.push_back({slot.range, slot.clip, slot.clip->GetInTransition()});
            }
            stops.push_back({slot.GetVisibleRange(), slot.clip});
        }
        return stops;
    }
    SourceSelection clips;
    SourceSelectionCreator(clips).Traverse(GetOpenDocument()->GetTimeline()->GetVideoMaster());
    SourceSelectionCreator(clips).Traverse(GetOpenDocument()->GetTimeline()->GetAudioMaster());
    const CTimeObject* track = nullptr;
    for (const CSource* const clip : clips) {
        if (std::exchange(track, clip->GetParent()) != clip->GetParent()) {
            for (const auto& [range, source] : SourceRangeMap(dynamic_cast<const CTrack&>(*track))) {
                stops.push_back({range, source});
            }
        }
    }
    return stops;
}

// While nothing is selected, first to the clip at the caret.
void CSeekCmdTarget::OnClip(UINT command) {
    const std::vector<Stop> stops = GetStops();
    if (stops.empty()) {
        return;
    }
    const auto selected = std::ranges::find_if(stops, &Stop::IsSelected);
    const auto atCaret = std::ranges::find_if(
        stops, [caret = GetOpenDocument()->GetCaret()](const Stop& stop) { return stop.range.Contains(caret); });
    auto next = selected;
    if (selected == stops.end()) {
        next = atCaret == stops.end() ? stops.begin() : atCaret;
    } else if (command == ID_GO_TO_NEXT_CLIP) {
        next += next + 1 != stops.end();
    } else {
        next -= next != stops.begin();
    }
    next->Select();
    CTPos start = next->range.GetLeft();
    GetOpenDocument()->QuantizeToFrames(start, Quantize_Up);
    SeekAndShow(start);
}

// To the nearest start or end of a clip on that side of the caret.
void CSeekCmdTarget::OnCut(UINT command) {
    const CTPos caret = GetOpenDocument()->GetCaret();
    std::vector<CTPos> cuts = TimelineUI::GetCuts({});
    std::ranges::transform(cuts, cuts.begin(), ToCaret);
    if (command == ID_GO_TO_NEXT_CUT) {
        const auto next = std::ranges::upper_bound(cuts, caret);
        SeekAndShow(next == cuts.end() ? caret : *next);
    } else {
        const auto next = std::ranges::lower_bound(cuts, caret);
        SeekAndShow(next == cuts.begin() ? CTPos(0) : next[-1]);
    }
}

// --- From marker to marker -------------------------------------------------------------------------------------------
void CSeekCmdTarget::OnPreviousMarker() {
    Timeline::MarkerSet markers;
    markers.Assign(GetOpenDocument()->GetMarkers());
    const Timeline::CMarker* const marker = markers.FindPrevious(GetOpenDocument()->GetCaret());
    SeekAndShow(marker ? marker->GetPos() : CTPos(0));
}

void CSeekCmdTarget::OnNextMarker() {
    Timeline::MarkerSet markers;
    markers.Assign(GetOpenDocument()->GetMarkers());
    const Timeline::CMarker* const marker = markers.FindNext(GetOpenDocument()->GetCaret());
    SeekAndShow(marker ? marker->GetPos() : GetOpenDocument()->GetExtent().GetRight());
}

void CSeekCmdTarget::OnUpdateMarker(CCmdUI* item) {
    Timeline::MarkerSet markers;
    markers.Assign(GetOpenDocument()->GetMarkers());
    item->Enable(markers.begin() != markers.end());
}

void CSeekCmdTarget::OnMarker() {
    CMarkersDlg dialog(GetOpenDocument()->GetMarkers());
    if (dialog.DoModal() == IDOK && dialog.GetMarker()) {
        SeekAndShow(dialog.GetMarker()->GetPos());
    }
}

} // namespace
