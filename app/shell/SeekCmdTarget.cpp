#include "app/document/KestravaDoc.h"
#include "app/program/MainWindow.h"
#include "app/shell/MarkersDlg.h"
#include "app/storyboard/Storyboard.h"
#include "app/timeline/TimelineControl.h"
#include "engine/playback/RenderEngine.h"
#include "ui/program/BaseCmdTarget.h"
#include "ui/program/Ids.h"

// The part of the Transport menu that moves the caret.

using OrvanAV::CTPos;

namespace {

class CSeekCmdTarget : public BaseCmdTarget {
    void OnStart() { SeekAndShow(0); }
    void OnEnd() { SeekAndShow(GetOpenDocument()->GetExtent().GetRight()); }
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
ON_COMMAND(ID_GO_TO_PREVIOUS_MARKER, OnPreviousMarker)
ON_COMMAND(ID_GO_TO_NEXT_MARKER, OnNextMarker)
ON_COMMAND_AND_UPDATE(ID_GO_TO_MARKER, Marker)
ON_COMMAND_AND_UPDATE(ID_GO_TO_PREVIOUS_FRAME, PreviousFrame)
ON_COMMAND_AND_UPDATE(ID_GO_TO_NEXT_FRAME, NextFrame)
END_MESSAGE_MAP()

const BaseCmdTarget::Add<CSeekCmdTarget> add(BaseCmdTarget::Seek);

void CSeekCmdTarget::SeekAndShow(CTPos position, bool byFrames) {
    GetOpenDocument()->Seek(position, byFrames);
    GetTimelineControl()->ScrollToPos(GetOpenDocument()->GetCaret(), true, false);
    if (IsStoryboardMode()) {
        Storyboard::ScrollToCaret();
    }
}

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
