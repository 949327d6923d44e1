#include "engine/capture/Capturer.h"

#include "engine/capture/CaptureLog.h"
#include "engine/exporting/GraphExporter.h"
#include "engine/templates/OptionIds.h"
#include "platform/base/Path.h"
#include "platform/base/Translation.h"
#include "platform/media/WmProfile.h"

#include <cmath>

namespace OrvanAV {

CCapturer::~CCapturer() {
    CloseFile();
}

// --- Devices ---------------------------------------------------------------------------------------------------------
bool CCapturer::Open(const CaptureSettings& settings) {
    Close();
    m_settings = settings;
    m_lostBefore = 0;
    m_cutter.emplace(!settings.camera.IsEmpty(), !settings.microphone.IsEmpty());
    const CString refusal = m_source.Open(settings);
    return refusal.IsEmpty() || Fail(refusal);
}

void CCapturer::Close() {
    m_source.Close();
    m_levels.Reset();
    const std::lock_guard lock(m_lock);
    m_picture = nullptr;
}

void CCapturer::OnPicture(const CMediaSample& sample, const CMediaType& type) {
    m_cutter->Add(RecordingCutter::Pictures, sample, type);
    const std::lock_guard lock(m_lock);
    m_picture = sample.picture;
    m_pictureType = type;
}

void CCapturer::OnSound(const CMediaSample& sample, const CMediaType& type) {
    m_cutter->Add(RecordingCutter::Sound, sample, type);
    const std::span pairs(reinterpret_cast<const std::int16_t*>(sample.bytes.data()),
                          sample.bytes.size() / sizeof(std::int16_t));
    m_levels.Add(pairs);
    if (m_isAudible) {
        m_loudspeaker.Play(pairs, type.sampleRate);
    }
}

void CCapturer::OnDeviceFailed(const CString& reason, const CString& details) {
    LogCaptureEvent(u"Error abort: %s", details);
    Fail(reason);
    m_observer.NotifyDeviceLost();
}

CString CCapturer::GetSilentDevice() const {
    return !m_source.IsOpen()                              ? CString()
           : m_cutter->IsSilent(RecordingCutter::Pictures) ? m_settings.camera
           : m_cutter->IsSilent(RecordingCutter::Sound)    ? m_settings.microphone
                                                           : CString();
}

std::shared_ptr<const DecodedPicture> CCapturer::GetPicture(CMediaType* type) const {
    const std::lock_guard lock(m_lock);
    if (type) {
        *type = m_pictureType;
    }
    return m_picture;
}

int CCapturer::GetDroppedFrames() const {
    return m_source.GetLostPictures() - m_lostBefore + (m_cutter ? m_cutter->GetLostCount() : 0);
}

// --- Files -----------------------------------------------------------------------------------------------------------
Kernel::CPtr<CExportOptions> CCapturer::MakeOptions(CExportOptions::FileType type, const CMediaType& pictures,
                                                    RecordingQuality quality) const {
    const auto step = static_cast<std::size_t>(quality);
    const bool hasPictures = !m_settings.camera.IsEmpty(), hasSound = !m_settings.microphone.IsEmpty();
    const Kernel::CPtr<CExportOptions> options = CExportOptions::Create(type);
    options->Set(GUID_OptionVideoExport, hasPictures);
    options->Set(GUID_OptionAudioExport, hasSound);
    if (type == CExportOptions::WindowsMediaVideo) {
        constexpr double BitsPerPixel = 2'880'000.0 / (720 * 576); // each second
        constexpr double Factors[] = {0.5, 1, 2.5};
        WmProfile profile;
        if (hasPictures) {
            profile.videoBitRate =
                static_cast<int>(std::lround(Factors[step] * BitsPerPixel * pictures.size.cx * pictures.size.cy));
            profile.size = pictures.size;
            profile.frameRate = pictures.frameRate;
        }
        if (hasSound) {
            profile.audioBitRate = 96'040;
            profile.sampleRate = m_settings.sampleRate;
            profile.channelCount = 2;
        }
        options->Set(GUID_OptionWindowsMediaProfile, profile.ToXml());
    } else if (type == CExportOptions::Avi) {
        options->Set(GUID_OptionVideoCompressor, CString(MjpegCompressor)); // pixels as they are would fill any disk
        constexpr double Qualities[] = {0.5, 0.75, 0.95};
        options->Set(GUID_OptionVideoQuality, Qualities[step]);
    }
    return options;
}

bool CCapturer::OpenFile(CExportOptions::FileType type, const CString& path, RecordingQuality quality) {
    constexpr std::int64_t LargestOnFat = std::int64_t{1} << 32;
    if (!IsRunning() && !HasNextFile()) { // what has been recorded is kept, also when a device was pulled out since
        return Fail(Translated(u"The devices have not started yet. Try again in a moment."));
    }
    CMediaType pictures;
    GetPicture(&pictures);
    CloseFile();
    const Kernel::CPtr<CExportOptions> options = MakeOptions(type, pictures, quality);
    options->Set(GUID_OptionFileName, path);
    const CMediaType sound{.majortype = CMediaType::Audio, .sampleRate = m_settings.sampleRate, .channelCount = 2};
    const auto [pictureSource, soundSource] = m_cutter->OpenFile(path, IsFatVolume(path) ? LargestOnFat : 0);
    m_path = path;
    m_shots = m_cutter->GetShotDetector();
    const bool beginsWithSound = type == CExportOptions::WindowsMediaVideo && !m_settings.microphone.IsEmpty();
    m_pictureStream = beginsWithSound ? 1 : 0;
    m_exporter = CreateExporter(*options, this);
    auto& exporter = dynamic_cast<DX::CDShowExporter&>(*m_exporter);
    if (!exporter.ConfigureCapture(options, pictureSource, pictures, soundSource, sound) || !exporter.Open()) {
        return Fail(exporter.GetReason());
    }
    exporter.Close();
    exporter.Pause(); // it runs, and waits for the first picture
    return true;
}

void CCapturer::Begin() {
    m_lostBefore = m_source.GetLostPictures();
    m_cutter->Begin(m_cutter->GetTime());
}

void CCapturer::End() {
    m_cutter->End(m_cutter->GetTime());
    m_cutter->WaitForEnd();
}

void CCapturer::DropNextFiles() {
    if (m_cutter) {
        m_cutter->DropNextFiles();
    }
}

void CCapturer::CloseFile() {
    if (m_exporter) {
        m_exporter->Pause();
        m_exporter->Stop();
        m_exporter->WaitUntilFinished();
        m_exporter = nullptr;
    }
}

void CCapturer::NotifyDoneExport(HRESULT result) {
    if (FAILED(result)) {
        Fail(m_exporter->GetReason());
    } else if (m_shots) {
        m_shots->Save(m_path, m_pictureStream);
    }
    m_observer.NotifyDoneExport(result);
}

bool CCapturer::Fail(const CString& reason) {
    const std::lock_guard lock(m_lock);
    m_reason = reason;
    return false;
}

CString CCapturer::GetReason() const {
    const std::lock_guard lock(m_lock);
    return m_reason;
}

} // namespace OrvanAV
