#include "app/program/MainWindow.h"
#include "app/edits/FilmTimes.h"
#include "app/program/TemporaryFolders.h"
#include "app/storyboard/StoryboardControl.h"
#include "app/timeline/BaseControl.h"
#include "app/timeline/TimelineControl.h"

#include "app/docking/PaneManager.h"
#include "app/document/KestravaDoc.h"
#include "app/editors/PropertiesPane.h"
#include "app/panes/GalleriesPane.h"
#include "app/panes/MediaPane.h"
#include "app/preview/PreviewPane.h"
#include "app/program/MediaPreviewPlayer.h"
#include "app/shell/KestravaApp.h"
#include "app/shell/KestravaView.h"
#include "app/shell/MainFrame.h"
#include "app/storyboard/Storyboard.h"
#include "app/timeline/tools/Snapper.h"
#include "engine/playback/RenderEngine.h"

void NewProject() {
    GetKestravaApp()->NewProject(false);
}

void AddTempFolder(const CString& folder) {
    GetKestravaApp()->AddTempFolder(folder);
}

// --- Panes -----------------------------------------------------------------------------------------------------------
static TopLevelPane* FindPane(PaneId id) {
    CMainFrame* const frame = GetMainFrame();
    return frame ? frame->GetPaneManager().FindPane(id) : nullptr;
}

PreviewPane* GetPreviewPane() {
    return static_cast<PreviewPane*>(FindPane(Pane_Preview));
}
MediaPane* GetMediaPane() {
    return static_cast<MediaPane*>(FindPane(Pane_Media));
}
GalleriesPane* GetGalleriesPane() {
    return static_cast<GalleriesPane*>(FindPane(Pane_Galleries));
}
PropertiesPane* GetPropertiesPane() {
    return static_cast<PropertiesPane*>(FindPane(Pane_Properties));
}
PaneManager& GetPaneManager() {
    return GetMainFrame()->GetPaneManager();
}
MediaPreviewPlayer* GetMediaPreviewPlayer() {
    CMainFrame* const frame = GetMainFrame();
    return frame ? &frame->GetMediaPreviewPlayer() : nullptr;
}

bool IsAnimationPageShown() {
    return GetPropertiesPane()->IsMainTabCurrent(Page_Animation);
}
bool AddToGallery(const Timeline::CEnvelope& envelope) {
    return GetGalleriesPane()->AddToGallery(envelope);
}

void NotifyIndexed(const CString& path, bool success) {
    if (GetOpenDocument()) {
        GetMediaPane()->NotifyIndexed(path, success);
    }
}

void NotifyPluginsFound() {
    GetGalleriesPane()->AddNewCategories();
}

// --- Tool bars -------------------------------------------------------------------------------------------------------
OUIToolBar* FindToolBar(UINT id) {
    return GetMainFrame()->FindToolBar(id);
}
OUIToolBarButton* FindToolBarButton(UINT command) {
    return GetMainFrame()->FindToolBarButton(command);
}
void ShowContextCommands(std::span<const UINT> commands) {
    GetMainFrame()->SetContextToolBarItems(commands);
}

// --- The timeline, or the storyboard in its place --------------------------------------------------------------------
TimelineUI::Control* GetTimelineControl() {
    return GetKestravaView()->GetTimelineControl();
}
Storyboard::Control* GetStoryboardControl() {
    return GetKestravaView()->GetStoryboardControl();
}
BaseControl* GetActiveControl() {
    return GetKestravaView()->GetActiveControl();
}
bool IsStoryboardMode() {
    return GetKestravaView() && GetKestravaView()->IsStoryboardMode();
}
void ShowStoryboard(Timeline::CTrack* track) {
    GetKestravaView()->ShowStoryboard(track);
}

void FocusTimeline() {
    if (CKestravaView* const view = GetKestravaView()) {
        view->GetActiveControl()->SetFocus();
    }
}
void ScrollTimelineTo(OrvanAV::CTPos position) {
    GetTimelineControl()->ScrollToPos(position);
}
// Markers are set to music, and cuts made, by whoever watches the film.
OrvanAV::CTPos GetShownCaret() {
    return IsFilmPlaying() ? FilmTimes::AlignToFrames(GetRenderEngine()->GetTimelineTime(), OrvanAV::Quantize_Down)
                           : GetTimelineControl()->GetCaretPos();
}
void ShowPlayPosition(OrvanAV::CTPos position) {
    if (IsStoryboardMode()) {
        Storyboard::ShowPlayPosition(position);
    }
}

// --- Playing the open film -------------------------------------------------------------------------------------------
void PlayFilm(double rate) {
    GetMainFrame()->Play(rate);
}
void PlayFilm(const OrvanAV::CTRange& range) {
    GetMainFrame()->PlayRange(range);
}
bool IsFilmPlaying() {
    return GetMainFrame()->IsPlaying();
}
