// Exports: the engine's makers go on making, but what they make goes to an exporter. The preview, if there is one,
// shows what has been written.

#include "engine/audioeffects/AudioEffect.h"
#include "engine/exporting/AVExport.h"
#include "engine/foundation/PictureUtilities.h"
#include "engine/mining/Mine.h"
#include "engine/playback/AVPreview.h"
#include "engine/playback/AudioManufactureThread.h"
#include "engine/playback/RenderEngine.h"
#include "engine/playback/VideoManufactureThread.h"

namespace OrvanAV {

// Files are read exactly while a film is exported.
void CRenderEngine::SetExactReading(bool exact) {
    CMineOptions options;
    m_mine->GetOptions(options);
    options.isExact = exact;
    m_mine->SetOptions(options);
}

void CRenderEngine::EnterExportMode() {
    StopAndWait();
    if (IsExportMode() || !Park()) {
        return;
    }
    m_saved = {m_videoMaker, m_audioMaker, m_preview};
    m_export = new CAVExport(this);
    m_exportVideoWarehouse = new CVideoWarehouse(this);
    m_exportAudioWarehouse = new CAudioWarehouse(this);
    m_export->SetVideoWarehouse(m_videoWarehouse);
    m_export->SetAudioWarehouse(m_audioWarehouse);
    if (m_preview) {
        m_export->SetPreviewWarehouse(m_exportVideoWarehouse);
        m_preview->SetVideoWarehouse(m_exportVideoWarehouse);
        m_preview->SetAudioWarehouse(m_exportAudioWarehouse);
        m_preview->SetClock(nullptr);
    }
    SetWarehouseLimits();
    m_audioMaker->SetMetering(false);
    m_videoMaker->SetAllowAlpha(false);
    m_videoMaker->SetExportMode(true);
    SetExactReading(true);
    m_runs.SetEvent();
}

// The frames of a DVD are a little wider than 4:3 and 16:9, and players show them as just these. So a film of such a
// shape fills them; else it would have dark edges, and a dark stripe between pictures that push each other away.
static void FillWithFilm(CDIBFormat& exported, const CDIBFormat& film) {
    const double shape = film.GetSquareWidth() / film.GetHeight();
    const double ofExported = exported.GetSquareWidth() / exported.GetHeight();
    if (IsAlmostUnitRatio(shape / ofExported)) {
        exported.SetPixelAspectRatio(exported.GetPixelAspectRatio() * shape / ofExported);
    }
}

bool CRenderEngine::ConfigureExport(CExportConfig* config, CExportOptions* options) {
    if (!IsExportMode() || !m_export->ConfigureExport(config, options)) {
        return false;
    }
    m_videoMaker = m_export->MakesVideo() ? m_saved.videoMaker : nullptr;
    m_preview = m_export->HasPictures() ? m_saved.preview : nullptr;
    const CDIBFormat film = GetWantedVideoFormat().GetDIBFormat();
    CVideoStreamInfo format = m_export->GetVideoFormat();
    if (m_export->HasPictures()) {
        FillWithFilm(format.GetDIBFormat(), film);
        SetVideoFormat(format);
    }
    if (m_videoMaker) {
        m_videoMaker->SetEncoderFormat(m_export->GetPictureFormat());
        if (m_export->GetPictureFormat().size.cy <= 1088) { // larger frames would cost too much memory
            m_videoWarehouse->SetCapacity(16);              // the encoder goes on while a key frame is decoded
        }
        m_videoMaker->SetAllowAlpha(IsDrawnWithAlpha(format.GetDIBFormat().GetPixelFormat()));
        m_videoMaker->SetFormatScale(GetScaleForExport(film, format.GetDIBFormat()));
    }
    m_audioMaker = m_export->MakesAudio() ? m_saved.audioMaker : nullptr;
    const bool isAccepted = !m_audioMaker || SetAudioFormat(m_export->GetAudioFormat());
    NotifyObservers(NotifyMsg::FormatsChanged, 0);
    return isAccepted;
}

void CRenderEngine::LeaveExportMode() {
    if (!IsExportMode()) {
        return;
    }
    StopAndWait();
    if (!Park()) {
        return;
    }
    m_videoMaker = m_saved.videoMaker;
    m_audioMaker = m_saved.audioMaker;
    m_preview = m_saved.preview;
    m_export = nullptr;
    m_exportVideoWarehouse = nullptr;
    m_exportAudioWarehouse = nullptr;
    if (m_preview) {
        m_preview->SetVideoWarehouse(m_videoWarehouse);
        m_preview->SetAudioWarehouse(m_audioWarehouse);
        m_preview->SetClock(m_clock);
        ReplaceAudioDevice();
    }
    m_saved = {};
    m_audioEffectCache->DropAll(); // the preview is not to begin with an echo of the export
    SetWarehouseLimits();
    m_videoMaker->SetAllowAlpha(m_allowAlpha);
    m_videoMaker->SetExportMode(false);
    m_videoMaker->SetEncoderFormat({});
    m_videoMaker->SetFormatScale(1);
    m_audioMaker->SetMetering(m_preview != nullptr);
    SetExactReading(false);
    const CAudioStreamInfo audio = GetWantedAudioFormat();
    const CVideoStreamInfo video = GetWantedVideoFormat();
    SetVideoFormat(video);
    SetAudioFormat(audio);
    NotifyObservers(NotifyMsg::FormatsChanged, 0);
    m_runs.SetEvent();
}

int CRenderEngine::GetStreamSignalCount() const {
    return IsExportMode() && !m_preview ? 1 : 2;
}

void CRenderEngine::SuspendExport() {
    for (CManufactureThread* const maker : GetMakers()) {
        maker->Suspend();
    }
}

void CRenderEngine::ResumeExport() {
    for (CManufactureThread* const maker : GetMakers()) {
        maker->Resume();
    }
}

void CRenderEngine::NextExportPass() {
    if (IsExportMode()) {
        m_export->NextExportPass();
    }
}

void CRenderEngine::OnUnreadableFile(const CString& path, HRESULT result) {
    if (IsExportMode()) {
        m_export->OnUnreadableFile(path, result);
    }
}

CTPos CRenderEngine::GetExportProgress() const {
    return IsExportMode() ? m_export->GetProgress() : CTPos();
}

void CRenderEngine::NotifyDoneExport(HRESULT result) {
    NotifyObservers(NotifyMsg::JobFinished, result);
}

} // namespace OrvanAV
