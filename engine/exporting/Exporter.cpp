#include "engine/exporting/Exporter.h"

#include "engine/exporting/FileExporters.h"
#include "engine/templates/OptionIds.h"

#include <algorithm>

namespace OrvanAV {

bool CExporter::HasVideo() const {
    return m_options && m_options->GetOr(GUID_OptionVideoExport, false);
}

bool CExporter::HasAudio() const {
    return m_options && m_options->GetOr(GUID_OptionAudioExport, false);
}

bool CExporter::Configure(CExportOptions* options) {
    m_options = options;
    if (m_options) {
        ReadStreamFormats();
    }
    return true;
}

void CExporter::ReadStreamFormats() {
    GetDefaultStreamFormats(*m_options, m_videoFormat, m_audioFormat);
}

void CExporter::Go() {
    const HRESULT result = Export();
    if (m_observer) {
        m_observer->NotifyDoneExport(result);
    }
    WaitForSingleObject(GetExitEvent(), INFINITE);
}

void CExporter::ReportStreamPosition(int stream, CTPos position) {
    CTPos slowest;
    {
        const std::lock_guard lock(m_lock);
        m_positions[stream] = position;
        slowest = std::min_element(m_positions.begin(), m_positions.end(), [](const auto& a, const auto& b) {
                      return a.second < b.second;
                  })->second;
    }
    if (m_observer) {
        m_observer->NotifyExportProgress(slowest);
    }
}

HRESULT CExporter::Fail(HRESULT result, const CString& reason) {
    const std::lock_guard lock(m_lock);
    m_reason = reason;
    return result;
}

CString CExporter::GetReason() const {
    const std::lock_guard lock(m_lock);
    return m_reason;
}

void GetDefaultStreamFormats(const CExportOptions& options, CVideoStreamInfo& video, CAudioStreamInfo& audio) {
    video.SetFrameRate(options.GetOr(GUID_OptionFramerate, 25.0));
    video.SetInterlacingType(static_cast<InterlaceType>(options.GetOr(GUID_OptionInterlacing, 0)));
    CDIBFormat& picture = video.GetDIBFormat();
    picture.SetFrameSize(options.GetOr(GUID_OptionSize, CSize(320, 240)));
    picture.SetPixelAspectRatio(options.GetOr(GUID_OptionPixelAspectRatio, 1.0));
    picture.SetPixelFormat(PixelFormat::Bgr24);
    audio.SetPCMFormat({options.GetOr(GUID_OptionSamplingRate, 44'100), options.GetOr(GUID_OptionBitdepth, 16),
                        options.GetOr(GUID_OptionChannels, 2)});
}

Kernel::CPtr<CExporter> CreateExporter(const CExportOptions& options, CExportObserver* observer) {
    switch (options.GetFileType()) {
    case CExportOptions::Avi:
        return new DX::CAviExporter(observer);
    case CExportOptions::Mpeg:
        return new DX::CMpegExporter(observer);
    case CExportOptions::Wav:
        return new DX::CWavExporter(observer);
    case CExportOptions::WindowsMediaVideo:
    case CExportOptions::WindowsMediaAudio:
        return new DX::CWmvExporter(observer);
    case CExportOptions::Mp4:
        return new DX::CMP4Exporter(observer);
    default:
        return nullptr;
    }
}

} // namespace OrvanAV
