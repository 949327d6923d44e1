#include "app/capture/TapeDlg.h"
#include "app/docking/PaneManager.h"
#include "app/document/KestravaDoc.h"
#include "app/document/Transition.h"
#include "app/edits/Selected.h"
#include "app/preview/PreviewPane.h"
#include "app/program/MainWindow.h"
#include "app/shell/PreRender.h"
#include "engine/playback/PreviewFileManager.h"
#include "engine/playback/RenderEngine.h"
#include "platform/base/Translation.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/BaseCmdTarget.h"
#include "ui/program/Ids.h"

#include <cmath>

// The Preview menu: how the film is looked at, and how well it is rendered for that.

namespace {

constexpr const char16_t* SafeBorders = u"TV Safe Borders";
constexpr const char16_t* SeveralThreads = u"Multi-threaded preview";
constexpr const char16_t* AudioDuringScrub = u"Audio During Scrub";
constexpr const char16_t* LevelsMeter = u"Show Levels Meter";
constexpr const char16_t* Quality = u"Preview Quality";

class CPreviewCmdTarget : public BaseCmdTarget {
    static PreviewPane& GetPane() { return *GetPreviewPane(); }
    static bool IsSet(const char16_t* setting) { return GetAppAttributesMgr().GetBool(setting); }

    void OnFullScreen() { GetPaneManager().SetFullScreenPreview(!GetPaneManager().IsFullScreenPreview()); }
    void OnUpdateFullScreen(CCmdUI* item) { item->SetCheck(GetPaneManager().IsFullScreenPreview()); }

    void OnTelevision() {
        const bool show = !GetPane().IsOnTelevision();
        if (show && !WaitForCamcorder({TapeKind::Dv}).deck) {
            return;
        }
        GetPane().ShowOnTelevision(show);
        if (show && !GetPane().IsOnTelevision()) {
            AfxMessageBox(Translated(u"The camcorder does not take the film. Is it in VCR mode?"), MB_ICONEXCLAMATION);
        }
        GetAppAttributesMgr().Set(u"Preview video on DV camera", GetPane().IsOnTelevision());
    }
    void OnUpdateTelevision(CCmdUI* item) { item->SetCheck(GetPane().IsOnTelevision()); }

    void OnAutoFit() { GetPane().SetAutoFit(!GetPane().IsAutoFit()); }
    void OnUpdateAutoFit(CCmdUI* item) { item->SetCheck(GetPane().IsAutoFit()); }
    void OnZoom100() { GetPane().ZoomTo(1); }
    void OnUpdateZoom100(CCmdUI* item) { item->Enable(std::abs(GetPane().GetZoom() - 1) > 1e-6); }
    void OnZoomIn() { GetPane().ZoomIn(); }
    void OnUpdateZoomIn(CCmdUI* item) {
        item->Enable(FrameView::GetNextZoom(GetPane().GetZoom()) > GetPane().GetZoom());
    }
    void OnZoomOut() { GetPane().ZoomOut(); }
    void OnUpdateZoomOut(CCmdUI* item) {
        item->Enable(FrameView::GetPreviousZoom(GetPane().GetZoom()) < GetPane().GetZoom());
    }

    void OnStretchPixels() {
        GetPane().SetStretchPixels(!GetPane().IsStretchPixels());
        GetAppAttributesMgr().Set(u"Stretch Pixels", GetPane().IsStretchPixels());
    }
    void OnUpdateStretchPixels(CCmdUI* item) { item->SetCheck(GetPane().IsStretchPixels()); }

    void OnQuality(UINT command) {
        GetAppAttributesMgr().Set(Quality, static_cast<int>(command - ID_QUALITY_DRAFT));
        GetOpenDocument()->ApplyPreviewSettings();
    }
    void OnUpdateQuality(CCmdUI* item) {
        const int level = GetAppAttributesMgr().GetInt(Quality);
        item->SetRadio(static_cast<int>(item->m_nID - ID_QUALITY_DRAFT) == level);
    }

    void Toggle(const char16_t* setting) {
        GetAppAttributesMgr().Toggle(setting);
        GetOpenDocument()->ApplyPreviewSettings();
    }
    void OnSafeBorders() { Toggle(SafeBorders); }
    void OnUpdateSafeBorders(CCmdUI* item) { item->SetCheck(IsSet(SafeBorders)); }
    void OnLevelsMeter() { GetPane().ShowLevelsMeter(GetAppAttributesMgr().Toggle(LevelsMeter)); }
    void OnUpdateLevelsMeter(CCmdUI* item) { item->SetCheck(IsSet(LevelsMeter)); }
    void OnSeveralThreads() { Toggle(SeveralThreads); }
    void OnUpdateSeveralThreads(CCmdUI* item) { item->SetCheck(IsSet(SeveralThreads)); }
    void OnAudioDuringScrub() { Toggle(AudioDuringScrub); }
    void OnUpdateAudioDuringScrub(CCmdUI* item) { item->SetCheck(IsSet(AudioDuringScrub)); }

    // --- Parts that are rendered beforehand ---
    static constexpr const char16_t *UsePreviewFiles = u"Use Preview Files", *AutomaticFiles = u"Auto Preview Files";
    static OrvanAV::CPreviewFileManager& GetFiles() { return *GetRenderEngine()->GetPreviewFileManager(); }
    static std::vector<OrvanAV::CTRange> GetSelectedPictures();

    // What took minutes goes with the film unless that is saved, so closing has to ask.
    static void Render(const std::vector<OrvanAV::CTRange>& ranges) {
        if (PreRender(ranges)) {
            GetOpenDocument()->SetModifiedFlag();
        }
    }
    void OnPrerenderRange() {
        if (OrvanAV::CTRange range; GetOpenDocument()->GetMarkerRange(range)) {
            Render({range});
        }
    }
    void OnUpdatePrerenderRange(CCmdUI* item) {
        item->Enable(IsSet(UsePreviewFiles) && GetOpenDocument()->GetMarkers().HasSelection());
    }
    void OnPrerenderSelection() { Render(GetSelectedPictures()); }
    void OnUpdatePrerenderSelection(CCmdUI* item) { item->Enable(!GetSelectedPictures().empty()); }
    void OnPrerenderUse() {
        GetFiles().Enable(GetAppAttributesMgr().Toggle(UsePreviewFiles));
        GetOpenDocument()->PreviewFilesChanged();
    }
    void OnUpdatePrerenderUse(CCmdUI* item) { item->SetCheck(IsSet(UsePreviewFiles)); }
    void OnPrerenderAutomatic() { GetFiles().SetAutomatic(GetAppAttributesMgr().Toggle(AutomaticFiles)); }
    void OnUpdatePrerenderAutomatic(CCmdUI* item) { item->SetCheck(IsSet(AutomaticFiles)); }
    void OnPrerenderClear() {
        PlayFilm(0); // it may be showing one of them
        GetFiles().Clear();
        GetOpenDocument()->PreviewFilesChanged();
    }
    void OnUpdatePrerenderClear(CCmdUI* item) { item->Enable(GetFiles().HasFiles()); }

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(CPreviewCmdTarget, BaseCmdTarget)
ON_COMMAND_AND_UPDATE(ID_PREVIEW_FULL_SCREEN, FullScreen)
ON_COMMAND_AND_UPDATE(ID_PREVIEW_TV, Television)
ON_COMMAND_AND_UPDATE(ID_PREVIEW_AUTO_FIT, AutoFit)
ON_COMMAND_AND_UPDATE(ID_PREVIEW_ZOOM_100, Zoom100)
ON_COMMAND_AND_UPDATE(ID_PREVIEW_ZOOM_IN, ZoomIn)
ON_COMMAND_AND_UPDATE(ID_PREVIEW_ZOOM_OUT, ZoomOut)
ON_COMMAND_AND_UPDATE(ID_PREVIEW_STRETCH_PIXELS, StretchPixels)
ON_COMMAND_AND_UPDATE(ID_QUALITY_DRAFT, Quality)
ON_COMMAND_AND_UPDATE(ID_QUALITY_PREVIEW, Quality)
ON_COMMAND_AND_UPDATE(ID_QUALITY_NORMAL, Quality)
ON_COMMAND_AND_UPDATE(ID_QUALITY_GOOD, Quality)
ON_COMMAND_AND_UPDATE(ID_QUALITY_HIGH, Quality)
ON_COMMAND_AND_UPDATE(ID_QUALITY_BEST, Quality)
ON_COMMAND_AND_UPDATE(ID_PREVIEW_SAFE_BORDERS, SafeBorders)
ON_COMMAND_AND_UPDATE(ID_PREVIEW_LEVELS_METER, LevelsMeter)
ON_COMMAND_AND_UPDATE(ID_PREVIEW_MULTI_THREADED, SeveralThreads)
ON_COMMAND_AND_UPDATE(ID_PREVIEW_AUDIO_DURING_SCRUB, AudioDuringScrub)
ON_COMMAND_AND_UPDATE(ID_PRERENDER_RANGE, PrerenderRange)
ON_COMMAND_AND_UPDATE(ID_CLIP_PRERENDER, PrerenderSelection)
ON_COMMAND_AND_UPDATE(ID_TRANSITION_PRERENDER, PrerenderSelection)
ON_COMMAND_AND_UPDATE(ID_PRERENDER_USE, PrerenderUse)
ON_COMMAND_AND_UPDATE(ID_PRERENDER_AUTOMATIC, PrerenderAutomatic)
ON_COMMAND_AND_UPDATE(ID_PRERENDER_CLEAR, PrerenderClear)
END_MESSAGE_MAP()

// Where the selected clips and transitions are, sound left out.
std::vector<OrvanAV::CTRange> CPreviewCmdTarget::GetSelectedPictures() {
    std::vector<OrvanAV::CTRange> ranges;
    if (const SourceSelection* const clips = GetSelectedClips(false)) {
        for (const Timeline::CSource* const clip : *clips) {
            if (clip->GetMediaObject()->IsVideo()) {
                ranges.push_back(clip->GetTimelineRange());
            }
        }
    } else if (const auto* const transitions = GetSelectedAs<TransitionSelection>()) {
        for (const Timeline::CTransition* const transition : *transitions) {
            if (transition->IsVideo()) {
                ranges.push_back(transition->GetTimelineRange());
            }
        }
    }
    return ranges;
}

const BaseCmdTarget::Add<CPreviewCmdTarget> add(BaseCmdTarget::Preview);

} // namespace
