#include "engine/exporting/AVExport.h"

#include "engine/playback/RenderEngine.h"

namespace OrvanAV {

bool CAVExport::ConfigureExport(CExportConfig* config, CExportOptions* options) {
    m_exporter = config ? config->GetExporter() : nullptr;
    if (!m_exporter && options) {
        m_exporter = CreateExporter(*options, this);
    }
    if (!m_exporter || !m_exporter->Configure(options)) {
        return false;
    }
    m_exporter->SetObserver(this);
    m_exporter->SetVideoSource(MakesVideo() ? m_videoWarehouse.Get() : nullptr);
    m_exporter->SetPreviewWarehouse(HasPictures() ? m_previewWarehouse.Get() : nullptr);
    m_exporter->SetAudioSource(MakesAudio() ? m_audioWarehouse.Get() : nullptr);
    return true;
}

void CAVExport::OnUnreadableFile(const CString& path, HRESULT result) {
    if (m_exporter) {
        m_exporter->OnUnreadableFile(path, result);
    }
}

void CAVExport::NextExportPass() {
    if (m_exporter) {
        m_exporter->NextExportPass();
    }
}

CTPos CAVExport::GetProgress() const {
    const std::lock_guard lock(m_progressLock);
    return m_progress;
}

void CAVExport::NotifyExportProgress(CTPos position) {
    const std::lock_guard lock(m_progressLock);
    m_progress = std::max(m_progress, position);
}

void CAVExport::NotifyDoneExport(HRESULT result) {
    {
        const std::lock_guard lock(m_progressLock);
        m_progress = 0; // first: whoever hears of it may begin the next pass at once
    }
    GetRenderEngine()->NotifyEndOfStream();
    GetRenderEngine()->NotifyDoneExport(result);
}

CVideoStreamInfo CAVExport::GetVideoFormat() const {
    return m_exporter ? m_exporter->GetVideoFormat() : CVideoStreamInfo();
}

CAudioStreamInfo CAVExport::GetAudioFormat() const {
    return m_exporter ? m_exporter->GetAudioFormat() : CAudioStreamInfo();
}

void CAVExport::StartFlush() {
    CPlayable::StartFlush();
    if (m_exporter) {
        m_exporter->StartFlush();
    }
}

void CAVExport::EndFlush() {
    CPlayable::EndFlush();
    if (m_exporter) {
        m_exporter->EndFlush();
    }
}

} // namespace OrvanAV
