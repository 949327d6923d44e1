#include "engine/exporting/Exporter.h"

#include "engine/exporting/FileExporters.h"
#include "engine/exporting/MpegExporters.h"
#include "engine/exporting/PngListExporter.h"
#include "engine/templates/OptionIds.h"
#include "platform/base/Translation.h"
#include "platform/common/KnownFiles.h"

#include <algorithm>
#include <ranges>

namespace OrvanAV {

bool CExporter::IsExported(Stream stream) const {
    return GetOption(stream == VideoStream ? GUID_OptionVideoExport : GUID_OptionAudioExport, false);
}

bool CExporter::Configure(CExportOptions* options) {
    m_options = options;
    if (m_options) {
        ReadStreamFormats();
    }
    const std::lock_guard lock(m_lock);
    m_reason.Empty();
    m_unreadable.Empty();
    m_outOfMemory.Empty();
    return true;
}

void CExporter::ReadStreamFormats() {
    GetDefaultStreamFormats(*m_options, m_videoFormat, m_audioFormat);
}

void CExporter::Go() {
    Notify(Export());
    WaitForSingleObject(GetExitEvent(), INFINITE);
}

void CExporter::Notify(HRESULT result) const {
    if (m_observer) {
        m_observer->NotifyDoneExport(result);
    }
}

void CExporter::BeginPass() {
    const std::lock_guard lock(m_lock);
    m_positions.clear();
    m_slowest = m_checkedUpTo = 0;
}

void CExporter::ReportStreamPosition(Stream stream, CTPos position) {
    {
        const std::lock_guard lock(m_lock);
        m_positions[stream] = position;
        position = m_slowest = std::ranges::min(m_positions | std::views::values);
    }
    if (m_observer) {
        m_observer->NotifyExportProgress(position);
    }
}

// A recording that goes on, or a copy that is not complete yet, may change: it only grows. A file that is missing may
// not come back: its clips have been left out already.
FileVersions GetFileVersions(const NeededFiles& files) {
    constexpr std::int64_t AMoment = 10; // seconds
    FileVersions versions;
    for (const CString& path : files | std::views::keys) {
        const auto [state, file] = KnownFiles::Recall(path);
        if (state != KnownFiles::Silent && // the drive may still be waking up
            CTime::GetCurrentTime().GetTime() - CTime(file.m_mtime).GetTime() > AMoment) {
            versions[path] = FileVersion(file);
        }
    }
    return versions;
}

void CExporter::SetNeededFiles(NeededFiles files, FileVersions versions) {
    m_neededFiles = std::move(files);
    m_fileVersions = std::move(versions);
}

void CExporter::OnUnreadableFile(const CString& path, HRESULT result) {
    const std::lock_guard lock(m_lock);
    if (path.IsEmpty()) {
        m_outOfMemory = Translated(u"There is not enough memory.");
    } else if (result == E_OUTOFMEMORY) {
        m_outOfMemory = FormatTranslated(u"There was not enough memory for a file of the project:\n%s\nClose other "
                                         u"programs, and export again.",
                                         path);
    } else if (!m_missingFiles.contains(path)) {
        m_unreadable = path;
    }
}

HRESULT CExporter::CheckNeededFiles() {
    const CTPos from = m_checkedUpTo;
    CString unreadable, outOfMemory;
    {
        const std::lock_guard lock(m_lock);
        m_checkedUpTo = m_slowest;
        unreadable = m_unreadable;
        outOfMemory = m_outOfMemory;
    }
    if (!outOfMemory.IsEmpty()) {
        return Fail(ExportResult_Aborted, outOfMemory);
    }
    CString silent;
    for (const auto& [path, until] : m_neededFiles) {
        if (until <= from) {
            continue;
        }
        const auto [state, file] = KnownFiles::Ask(path);
        if (state == KnownFiles::Silent) {
            silent = path;
        } else if (const auto known = m_fileVersions.find(path);
                   state == KnownFiles::There && known != m_fileVersions.end() && known->second != FileVersion(file)) {
            return Fail(
                ExportResult_Aborted,
                FormatTranslated(u"A file of the project was changed while it was exported:\n%s\nExport again.", path));
        } else if (state == KnownFiles::Missing && unreadable.IsEmpty()) {
            return Fail(
                ExportResult_Aborted,
                FormatTranslated(
                    u"A file of the project has gone while it was exported:\n%s\nPut it back, and export again.",
                    path));
        }
    }
    constexpr DWORD LongestSilence = 60'000; // milliseconds: a drive may have been asleep
    const bool isHeldUp = !silent.IsEmpty() && m_checkedUpTo == from;
    m_silentSince = !isHeldUp ? 0 : m_silentSince ? m_silentSince : GetTickCount();
    if (isHeldUp && GetTickCount() - m_silentSince > LongestSilence) {
        unreadable = silent;
    }
    return unreadable.IsEmpty()
               ? S_OK
               : Fail(ExportResult_Aborted,
                      FormatTranslated(
                          u"A file of the project could not be read while it was exported:\n%s\nIs its drive "
                          u"still connected, or does another program write the file?",
                          unreadable));
}

HRESULT CExporter::Fail(HRESULT result, const CString& reason) {
    const std::lock_guard lock(m_lock);
    if (m_reason.IsEmpty()) {
        m_reason = reason;
    }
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
    if (options.GetFileType() == CExportOptions::ImageList) { // for programs that know neither fields nor oblong pixels
        video.SetInterlacingType(Interlace_None);
        picture.SetPixelAspectRatio(1);
        picture.SetPixelFormat(PixelFormat::Bgra32);
    }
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
    case CExportOptions::QuickTime:
        return new DX::CQuickTimeExporter(observer);
    case CExportOptions::Mp4:
        return new DX::CMP4Exporter(observer);
    case CExportOptions::ImageList:
        return options.GetFileExtension() == u"stv" ? Kernel::CPtr<CExporter>(new DX::CStvExporter(observer))
                                                    : Kernel::CPtr<CExporter>(new CPngListExporter(observer));
    }
    return nullptr;
}

} // namespace OrvanAV
