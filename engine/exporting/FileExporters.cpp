#include "engine/exporting/FileExporters.h"

#include "engine/exporting/EncoderFrame.h"
#include "engine/templates/CodecTables.h"
#include "engine/templates/OptionIds.h"

#include <algorithm>
#include <cmath>

namespace OrvanAV::DX {

// --- CFileExporter ---------------------------------------------------------------------------------------------------
bool CFileExporter::Configure(CExportOptions* options) {
    if (!options || !CExporter::Configure(options)) {
        return false;
    }
    m_encoding = {};
    if (HasVideo()) {
        const CDIBFormat& format = m_videoFormat.GetDIBFormat();
        PictureEncoding& pictures = m_encoding.pictures.emplace();
        pictures.size = format.GetFrameSize();
        pictures.frameRate = m_videoFormat.GetFrameRate();
        pictures.pixelAspect = format.GetPixelAspectRatio();
        pictures.fields = static_cast<PictureEncoding::Fields>(m_videoFormat.GetInterlacingType());
    }
    if (HasAudio()) {
        const CPCMFormat& format = m_audioFormat.GetPCMFormat();
        SoundEncoding& sound = m_encoding.sound.emplace();
        sound.sampleRate = format.GetSampleRate();
        sound.channelCount = format.GetChannelCount();
        m_audioFormat.GetPCMFormat().SetBitsPerSample(16); // encoders make of it what the file has
    }
    if (!ChooseEncoders(m_encoding)) {
        return false;
    }
    m_pictureFormat = m_encoding.pictures ? MediaWriter::GetPictureFormat(*m_encoding.pictures) : PictureFormat();
    return true;
}

int CFileExporter::GetRate(const GUID& id, double standard) const {
    return static_cast<int>(std::lround(GetOption(id, standard)));
}

HRESULT CFileExporter::Export() {
    CString reason;
    const std::unique_ptr<MediaWriter> writer = MediaWriter::Create(
        GetOption(GUID_OptionFileName, CString()), m_encoding.container,
        m_encoding.pictures ? &*m_encoding.pictures : nullptr, m_encoding.sound ? &*m_encoding.sound : nullptr, reason);
    if (!writer) {
        return Fail(ExportResult_NotBuilt, reason);
    }
    m_video = {m_encoding.pictures.has_value(), 0};
    m_audio = {m_encoding.sound.has_value(), 0};
    while (m_video.isOpen || m_audio.isOpen) {
        const bool isVideo = m_video.isOpen && (!m_audio.isOpen || m_video.end <= m_audio.end);
        const HANDLE events[] = {GetExitEvent(), (isVideo ? m_videoSource : m_audioSource)->GetFrameEvent()};
        if (WaitForMultipleObjects(2, events, INFINITE) != WAIT_OBJECT_0 + 1) {
            return S_OK; // given up: the writer leaves no file
        }
        if (!WriteNext(*writer, isVideo)) {
            return Fail(ExportResult_Aborted, writer->GetReason());
        }
    }
    return writer->Finish() ? S_OK : Fail(ExportResult_Aborted, writer->GetReason());
}

bool CFileExporter::WriteNext(MediaWriter& writer, bool isVideo) {
    CWarehouse& source = isVideo ? *m_videoSource : *m_audioSource;
    CContextPtr<CMediaFrame> frame;
    CTRange range;
    if (!source.TakeFrame(frame, &range)) {
        return true; // a seek was faster
    }
    source.ReturnFrame(frame);
    if (isVideo && m_previewWarehouse) {
        m_previewWarehouse->TryStoreFrame(frame, range); // a preview that stands still misses some
    }
    Source& stream = isVideo ? m_video : m_audio;
    stream.isOpen = frame != nullptr;
    if (!frame) {
        return true;
    }
    stream.end = range.GetRight();
    if (!(isVideo ? WritePicture(writer, *frame) : WriteSound(writer, *frame))) {
        return false;
    }
    ReportStreamPosition(isVideo ? 0 : 1, range.GetLeft());
    return true;
}

bool CFileExporter::WritePicture(MediaWriter& writer, const CMediaFrame& frame) {
    const std::shared_ptr<const DecodedPicture> picture =
        GetPictureFor(dynamic_cast<const CVideoFrame&>(frame), m_pictureFormat);
    return picture && writer.WritePicture(*picture);
}

bool CFileExporter::WriteSound(MediaWriter& writer, const CMediaFrame& frame) {
    const auto& sound = dynamic_cast<const CAudioFrame&>(frame);
    const CAudioFrame::Range& valid = sound.GetValidRange();
    const auto first = static_cast<std::uint32_t>(valid.GetLeft());
    const int count = valid.GetRight() - valid.GetLeft();
    const std::int16_t* const samples = sound.GetBuffer()->GetData16i(0, first);
    return samples && writer.WriteSound(samples, count);
}

// --- AVI and WAV -----------------------------------------------------------------------------------------------------
namespace {

// Sound of AVI and WAV files; none: as it is.
bool ChooseSoundEncoder(const CString& compressor, int bitsPerSample, int bitRate, SoundEncoding& sound) {
    if (compressor.IsEmpty()) {
        sound.encoder = bitsPerSample == 8 ? "pcm_u8" : "pcm_s16le";
    } else if (compressor == Mp3Compressor) {
        sound.encoder = "libmp3lame";
        sound.bitRate = bitRate > 0 ? bitRate : 192'000;
    } else {
        return false;
    }
    return true;
}

} // namespace

bool CAviExporter::IsDV() const {
    return HasVideo() && GetOption(GUID_OptionVideoCompressor, CString()) == DvCompressor;
}

std::int32_t CAviExporter::GetBitRate() const {
    constexpr int dv = 28'886'480;
    if (IsDV()) {
        return dv;
    }
    const bool isCompressed = (HasVideo() && !GetOption(GUID_OptionVideoCompressor, CString()).IsEmpty()) ||
                              (HasAudio() && !GetOption(GUID_OptionAudioCompressor, CString()).IsEmpty());
    if (isCompressed) {
        return -1;
    }
    double rate = 0;
    if (HasVideo()) {
        const CDIBFormat& format = m_videoFormat.GetDIBFormat();
        rate += 8.0 * static_cast<double>(CBitmap::GetRequiredBufferSize(format.GetWidth(), format.GetHeight(), 24)) *
                m_videoFormat.GetFrameRate();
    }
    if (HasAudio()) {
        const CPCMFormat& format = m_audioFormat.GetPCMFormat();
        rate +=
            GetOption(GUID_OptionBitdepth, 16) * static_cast<double>(format.GetChannelCount()) * format.GetSampleRate();
    }
    return static_cast<std::int32_t>(std::min(std::floor(rate + 0.5), 2147483647.0));
}

bool CAviExporter::ChooseEncoders(Encoding& encoding) const {
    encoding.container = "avi";
    if (encoding.pictures) {
        PictureEncoding& pictures = *encoding.pictures;
        const CString compressor = GetOption(GUID_OptionVideoCompressor, CString());
        pictures.quality = std::clamp(GetOption(GUID_OptionVideoQuality, 0.75), 0.0, 1.0);
        if (compressor.IsEmpty()) {
            pictures.encoder = "rawvideo";
        } else if (compressor == MjpegCompressor) {
            pictures.encoder = "mjpeg";
        } else if (compressor == Mpeg4Compressor) {
            pictures.encoder = "mpeg4";
        } else if (compressor == DvCompressor) {
            pictures.encoder = "dvvideo";
        } else {
            return false;
        }
    }
    return !encoding.sound ||
           ChooseSoundEncoder(GetOption(GUID_OptionAudioCompressor, CString()), GetOption(GUID_OptionBitdepth, 16),
                              GetOption(GUID_OptionAudioAverageBitrate, 0), *encoding.sound);
}

bool CWavExporter::ChooseEncoders(Encoding& encoding) const {
    encoding.container = "wav";
    return !encoding.pictures && encoding.sound &&
           ChooseSoundEncoder(GetOption(GUID_OptionAudioCompressor, CString()), GetOption(GUID_OptionBitdepth, 16),
                              GetOption(GUID_OptionAudioAverageBitrate, 0), *encoding.sound);
}

// --- Windows Media ---------------------------------------------------------------------------------------------------
void CWmvExporter::ReadStreamFormats() {
    CFileExporter::ReadStreamFormats();
    if (!m_profile.FromXml(GetOption(GUID_OptionWindowsMediaProfile, CString()))) {
        return;
    }
    m_videoFormat.SetFrameRate(m_profile.frameRate);
    m_videoFormat.GetDIBFormat().SetFrameSize(m_profile.size);
    m_audioFormat.SetPCMFormat({m_profile.sampleRate, 16, m_profile.channelCount});
}

bool CWmvExporter::HasVideo() const {
    return m_profile.videoBitRate > 0;
}

bool CWmvExporter::HasAudio() const {
    return m_profile.audioBitRate > 0;
}

bool CWmvExporter::ChooseEncoders(Encoding& encoding) const {
    encoding.container = "asf";
    if (encoding.pictures) {
        encoding.pictures->encoder = "wmv2";
        encoding.pictures->bitRate = m_profile.videoBitRate;
    }
    if (encoding.sound) {
        encoding.sound->encoder = "wmav2";
        encoding.sound->bitRate = m_profile.audioBitRate;
    }
    return encoding.pictures || encoding.sound;
}

// --- MPEG ------------------------------------------------------------------------------------------------------------
std::int32_t CMpegExporter::GetBitRate() const {
    int rate = HasVideo() ? GetRate(GUID_OptionVideoBitrate, 0) : 0;
    if (HasAudio()) {
        const CPCMFormat& format = m_audioFormat.GetPCMFormat();
        rate += GetOption(GUID_OptionMpgAudioType, 1) == MpegAudio_LPCM
                    ? format.GetChannelCount() * 16 * format.GetSampleRate()
                    : GetRate(GUID_OptionAudioBitrate, 0);
    }
    return rate;
}

bool CMpegExporter::ChooseEncoders(Encoding& encoding) const {
    const int type = GetOption(GUID_OptionMpgType, 0);
    constexpr const char* containers[] = {"mpeg", "vob", "vcd", "svcd", "dvd", "mpegts", "mpegts"};
    if (type < Mpeg_1 || type > Mpeg_HDV2) {
        return false;
    }
    encoding.container = containers[type];
    const bool isFirst = type == Mpeg_1 || type == Mpeg_VCD; // MPEG-1
    if (encoding.pictures) {
        PictureEncoding& pictures = *encoding.pictures;
        const BitrateRange range = Mpg::GetVideoBitrates(type);
        const bool isVariable =
            type != Mpeg_VCD && GetOption(GUID_OptionVideoBitrateType, 0) == static_cast<int>(Bitrate_Variable);
        pictures.encoder = isFirst ? "mpeg1video" : "mpeg2video";
        pictures.bitRate = std::clamp(GetRate(GUID_OptionVideoBitrate, 1'140'000), range.min, range.max);
        pictures.maxBitRate = isVariable ? std::clamp(GetRate(GUID_OptionMaxBitrate, 1'140'000), pictures.bitRate,
                                                      std::max(range.max, pictures.bitRate))
                                         : pictures.bitRate;
        // What a player keeps: fixed for discs, and a third of a second for the high rates of large pictures.
        pictures.bufferBits = isFirst ? 40 * 8'192 : std::max(224 * 8'192, pictures.maxBitRate / 3);
        pictures.keyFrameDistance = m_videoFormat.GetFrameRate() < 27 ? 12 : 15; // discs want two a second
        pictures.betweenFrames = 2;
    }
    if (encoding.sound) {
        SoundEncoding& sound = *encoding.sound;
        const int audioType = GetOption(GUID_OptionMpgAudioType, 1);
        // Encoders know only the rates of their tables: the nearest one is meant.
        double usual = 0;
        const double wanted = GetOption(GUID_OptionAudioBitrate, 224'000.0);
        const std::vector<double> rates = Mpg::GetAudioBitrates(type, audioType, sound.channelCount, usual);
        const auto nearest = std::ranges::min_element(rates, {}, [=](double rate) { return std::fabs(rate - wanted); });
        sound.bitRate = nearest == rates.end() ? 0 : static_cast<int>(*nearest);
        sound.encoder = audioType == MpegAudio_AC3 ? "ac3" : audioType == MpegAudio_LPCM ? "pcm_dvd" : "mp2";
    }
    return true;
}

// --- MP4 -------------------------------------------------------------------------------------------------------------
std::int32_t CMP4Exporter::GetBitRate() const {
    return (HasVideo() ? GetRate(GUID_OptionVideoBitrate, 0) : 0) +
           (HasAudio() ? GetOption(GUID_OptionAudioBitrate, 0) : 0);
}

bool CMP4Exporter::ChooseEncoders(Encoding& encoding) const {
    constexpr const char* containers[] = {"mp4", "ipod", "psp", "3gp", "mp4"};
    const int type = GetOption(GUID_OptionMP4Type, 0);
    if (type < MP4_Generic || type > MP4_ISMA) {
        return false;
    }
    encoding.container = containers[type];
    if (encoding.pictures) {
        PictureEncoding& pictures = *encoding.pictures;
        const int profile = GetOption(GUID_OptionProfile, 0), level = GetOption(GUID_OptionLevel, 0);
        const CString profileName = h264ProfileNames.GetName(profile), levelName = h264LevelNames.GetName(level);
        if (profileName.IsEmpty() || levelName.IsEmpty()) {
            return false;
        }
        pictures.bitRate = GetRate(GUID_OptionVideoBitrate, 4'000'000);
        const bool isVariable = GetOption(GUID_OptionVideoBitrateType, 0) != 0;
        pictures.maxBitRate =
            isVariable ? std::max(GetRate(GUID_OptionMaxBitrate, 0), pictures.bitRate) : pictures.bitRate;
        pictures.bufferBits = 2 * pictures.maxBitRate;
        pictures.keyFrameDistance = GetOption(GUID_OptionMp4KeyFrameInterval, 0);
        if (GetOption(GUID_OptionMp4VideoType, 0) == static_cast<int>(MP4Video_Mpeg4)) {
            pictures.encoder = "mpeg4";
        } else {
            pictures.encoder = "libx264";
            pictures.options = {{"profile", CString(profileName).MakeLower().ToUtf8()}, {"rc-lookahead", "10"}};
            if (level > 0) {
                pictures.options.emplace_back("level", levelName.ToUtf8());
            }
        }
    }
    if (encoding.sound) {
        if (GetOption(GUID_OptionMp4AudioType, 0) != static_cast<int>(MP4Audio_AAC)) {
            return false; // there is no encoder for the sound of telephones
        }
        encoding.sound->encoder = "aac";
        encoding.sound->bitRate = std::max(GetOption(GUID_OptionAudioBitrate, 128'000), 16'000);
    }
    return true;
}

} // namespace OrvanAV::DX
