#include "app/document/AudioObjects.h"
#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/edits/Selected.h"
#include "app/program/MainWindow.h"
#include "app/shell/KestravaView.h"
#include "app/shell/MainFrame.h"
#include "app/timeline/BaseControl.h"
#include "app/timeline/ControllerVisitor.h"
#include "app/timeline/ObjectController.h"
#include "app/timeline/TimelineControl.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/BaseCmdTarget.h"
#include "ui/program/Ids.h"

#include <algorithm>

// The View menu: what is shown, and in which units. The panes have a target of their own.

using namespace TimelineUI;

namespace {

constexpr UINT RulerUnits[] = {ID_RULER_TIME, ID_RULER_TIME_AND_FRAMES, ID_RULER_FRAMES, ID_RULER_SAMPLES}; // as stored

int GetUnits(UINT command) {
    return static_cast<int>(std::ranges::find(RulerUnits, command) - RulerUnits);
}

OUIToolBar& GetBar(UINT command) {
    return *GetMainFrame()->FindToolBar(command == ID_VIEW_STANDARD_BAR ? IDW_STANDARD_BAR : IDW_TASKS_BAR);
}

const char16_t* GetSetting(UINT command) {
    return command == ID_VIEW_POSTERS ? u"Show Posters" : u"Scroll During Play";
}

Control& GetTimeline() {
    return *GetTimelineControl();
}

// Of the first selected clip of sound; or null.
ObjectController* GetSoundController() {
    const auto sounds = GetSelectedClipsOf<Timeline::CAudioFileSource>();
    return sounds.IsEmpty() ? nullptr : GetTimeline().FindObjectController(sounds.GetAt(0));
}

class CViewCmdTarget : public BaseCmdTarget {
    void OnBar(UINT command) { GetBar(command).ShowControlBar(!GetBar(command).IsShown()); }
    void OnUpdateBar(CCmdUI* item) { item->SetCheck(GetBar(item->m_nID).IsShown()); }

    void OnZoomIn() { GetTimeline().ZoomBy(1); }
    void OnZoomOut() { GetTimeline().ZoomBy(-1); }
    void OnZoomAll() { GetTimeline().ZoomToRange({0, GetOpenDocument()->GetExtent().GetRight()}); }
    void OnUpdateZoomAll(CCmdUI* item);
    void OnZoomSelection() { GetTimeline().ZoomToSelection(); }
    void OnUpdateZoomSelection(CCmdUI* item) { item->Enable(GetTimeline().CanZoomToSelection()); }
    void OnScrollToCaret() { GetTimeline().ScrollToCaret(); }

    void OnRulerUnits(UINT command) { GetKestravaView()->SetRulerUnits(GetUnits(command)); }
    void OnUpdateRulerUnits(CCmdUI* item) {
        item->Enable(!IsStoryboardMode());
        item->SetRadio(GetKestravaView()->GetRulerUnits() == GetUnits(item->m_nID));
    }
    void OnSwitch(UINT command);
    void OnUpdateSwitch(CCmdUI* item) {
        item->Enable(!IsStoryboardMode() || item->m_nID == ID_VIEW_POSTERS);
        item->SetCheck(GetAppAttributesMgr().GetBool(GetSetting(item->m_nID)));
    }

    void OnMasters() { GetTimeline().SetShowMasters(GetAppAttributesMgr().Toggle(u"Show Masters")); }
    void OnUpdateMasters(CCmdUI* item) {
        item->Enable(!IsStoryboardMode());
        item->SetCheck(GetTimeline().IsShowMasters());
    }
    void OnMinimiseTracks();
    void OnWaveforms() { GetSoundController()->SetShowWaveforms(!GetSoundController()->ShowsWaveforms()); }
    void OnUpdateWaveforms(CCmdUI* item);

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(CViewCmdTarget, BaseCmdTarget)
ON_COMMAND_AND_UPDATE(ID_VIEW_STANDARD_BAR, Bar)
ON_COMMAND_AND_UPDATE(ID_VIEW_TASKS_BAR, Bar)
ON_COMMAND(ID_TIMELINE_ZOOM_IN, OnZoomIn)
ON_COMMAND(ID_TIMELINE_ZOOM_OUT, OnZoomOut)
ON_COMMAND_AND_UPDATE(ID_TIMELINE_ZOOM_ALL, ZoomAll)
ON_COMMAND_AND_UPDATE(ID_TIMELINE_ZOOM_SELECTION, ZoomSelection)
ON_COMMAND(ID_TIMELINE_SCROLL_TO_CARET, OnScrollToCaret)
ON_COMMAND_AND_UPDATE(ID_RULER_TIME, RulerUnits)
ON_COMMAND_AND_UPDATE(ID_RULER_TIME_AND_FRAMES, RulerUnits)
ON_COMMAND_AND_UPDATE(ID_RULER_FRAMES, RulerUnits)
ON_COMMAND_AND_UPDATE(ID_RULER_SAMPLES, RulerUnits)
ON_COMMAND_AND_UPDATE(ID_VIEW_SCROLL_DURING_PLAY, Switch)
ON_COMMAND_AND_UPDATE(ID_VIEW_POSTERS, Switch)
ON_COMMAND_AND_UPDATE(ID_VIEW_MASTERS, Masters)
ON_COMMAND(ID_VIEW_MINIMIZE_TRACKS, OnMinimiseTracks)
ON_COMMAND_AND_UPDATE(ID_VIEW_WAVEFORMS, Waveforms)
END_MESSAGE_MAP()

const BaseCmdTarget::Add<CViewCmdTarget> add(BaseCmdTarget::View);

void CViewCmdTarget::OnUpdateZoomAll(CCmdUI* item) {
    item->Enable(RememberTrial(item->m_nID, [] { return !GetOpenDocument()->GetExtent().IsEmpty(); }));
}

void CViewCmdTarget::OnSwitch(UINT command) {
    GetAppAttributesMgr().Toggle(GetSetting(command));
    GetActiveControl()->Invalidate();
}

// All of them, unless all are small already.
void CViewCmdTarget::OnMinimiseTracks() {
    struct : Visitor {
        bool VisitTrackController(TrackController& track) override { return tracks.push_back(&track), true; }
        std::vector<TrackController*> tracks;
    } all;
    Traverse(all, GetTimeline().GetRootController());
    const bool minimise = !std::ranges::all_of(all.tracks, &TrackController::IsMinimised);
    for (TrackController* track : all.tracks) {
        track->SetMinimised(minimise);
    }
    GetOpenDocument()->SendHint(Hint_RowsRefreshed);
}

void CViewCmdTarget::OnUpdateWaveforms(CCmdUI* item) {
    const ObjectController* const sound = GetSoundController();
    item->Enable(sound != nullptr);
    item->SetCheck(sound && sound->ShowsWaveforms());
}

} // namespace
