#include "engine/exporting/MpegExporters.h"

#include "engine/templates/CodecTables.h"
#include "engine/templates/OptionIds.h"
#include "platform/base/Translation.h"

#include <algorithm>
#include <cmath>

namespace OrvanAV::DX {

namespace {

int Rounded(double bitRate) {
    return static_cast<int>(std::lround(std::clamp(bitRate, 0.0, 1e9)));
}

// Encoders know only the rates of their tables.
int Nearest(double wanted, std::initializer_list<int> kilobits) {
    return 1'000 * std::ranges::min(kilobits, {}, [=](int rate) { return std::fabs(1e3 * rate - wanted); });
}

} // namespace

// --- MPEG ------------------------------------------------------------------------------------------------------------
std::int32_t CMpegExporter::GetMpegType() const {
    return GetOption(GUID_OptionMpgType, 0);
}

int CMpegExporter::GetVideoBitRate() const {
    const BitrateRange allowed = Mpg::GetVideoBitrates(GetMpegType());
    return std::clamp(Rounded(GetOption(GUID_OptionVideoBitrate, 0.0)), allowed.min, allowed.max);
}

int CMpegExporter::GetAudioBitRate() const {
    const CPCMFormat& sound = m_audioFormat.GetPCMFormat();
    const double wanted = GetOption(GUID_OptionAudioBitrate, 0.0);
    switch (GetOption(GUID_OptionMpgAudioType, 1)) {
    case MpegAudio_LPCM:
        return sound.GetChannelCount() * sound.GetBitsPerSample() * sound.GetSampleRate();
    case MpegAudio_AC3:
        return Nearest(wanted, {64, 96, 128, 192, 256, 384, 448, 640});
    default: // its rate cannot vary: who asks for that gets the usual one
        return GetOption(GUID_OptionAudioBitrateType, 0) == Bitrate_Variable
                   ? 224'000
                   : Nearest(wanted, {32, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320, 384});
    }
}

std::int32_t CMpegExporter::GetBitRate() const {
    return (HasVideo() ? GetVideoBitRate() : 0) + (HasAudio() ? GetAudioBitRate() : 0);
}

CDShowExporter::Filter CMpegExporter::CreateMux() {
    constexpr const char* Containers[] = {"mpeg", "vob", "vcd", "svcd", "dvd", "mpegts", "mpegts"};
    if (GetMpegType() < Mpeg_1 || GetMpegType() > Mpeg_HDV2) {
        Refuse(Translated(u"There is no such type of MPEG."));
        return nullptr;
    }
    const Filter mux = Add(CLSID_MpegMux);
    MuxerSettingsOf(mux).container = Containers[GetMpegType()];
    return mux;
}

bool CMpegExporter::AddVideoEncoder(Filter& encoder) {
    const std::int32_t type = GetMpegType();
    const BitrateRange allowed = Mpg::GetVideoBitrates(type);
    encoder = Add(CLSID_MpegVideoEncoder);
    EncoderSettings& settings = EncoderSettingsOf(encoder);
    settings.codec = IsMpeg2(type) ? "mpeg2video" : "mpeg1video";
    settings.bitRate = settings.minBitRate = settings.maxBitRate = GetVideoBitRate();
    if (type != Mpeg_VCD && GetOption(GUID_OptionVideoBitrateType, 0) == Bitrate_Variable) {
        settings.maxBitRate = std::clamp(Rounded(GetOption(GUID_OptionMaxBitrate, 0.0)), settings.bitRate, allowed.max);
        settings.minBitRate = std::clamp(Rounded(GetOption(GUID_OptionMinBitrate, 0.0)), allowed.min, settings.bitRate);
    }
    // What a player keeps: fixed for discs, and at least a third of a second for the high rates of large pictures.
    const bool isDisc = type >= Mpeg_VCD && type <= Mpeg_DVD;
    settings.bufferBits = std::max((IsMpeg2(type) ? 224 : 40) * 8'192, isDisc ? 0 : settings.maxBitRate / 3);
    if (type == Mpeg_SVCD || type == Mpeg_DVD) {
        settings.wholePictures = EncoderSettings::AmongBottomFirst;
    }
    settings.keyFrameDistance = m_videoFormat.GetFrameRate() < 27 ? 12 : 15; // discs want two a second
    // Frames between two others cost half as much time again, and only pay where room is short.
    settings.betweenFrames = type == Mpeg_2 ? 0 : 2;
    // On a DVD, entries lie at least 0.4 seconds apart. Another one just so far before the chapter's keeps others away.
    const auto apart = static_cast<std::int64_t>(std::ceil(0.4 * m_videoFormat.GetFrameRate()));
    for (const std::int64_t chapter : m_chapters) {
        if (type == Mpeg_DVD) {
            settings.entries.push_back(chapter - apart);
        }
        settings.entries.push_back(chapter);
    }
    const CSize size = m_videoFormat.GetDIBFormat().GetFrameSize();
    if (type == Mpeg_2 && (size.cx > 720 || size.cy > 576 || settings.maxBitRate > 15'000'000)) {
        constexpr const char *High = "1", *Main = "4", *HighLevel = "4";
        settings.profile = settings.maxBitRate > 80'000'000 ? High : Main;
        settings.level = HighLevel;
    }
    return true;
}

bool CMpegExporter::AddAudioEncoder(Filter& encoder) {
    if (const std::int32_t type = GetOption(GUID_OptionMpgAudioType, 1); type != MpegAudio_LPCM) {
        encoder = Add(type == MpegAudio_AC3 ? CLSID_AC3Encoder : CLSID_MpegAudioEncoder);
        EncoderSettingsOf(encoder).bitRate = GetAudioBitRate();
    }
    return true;
}

// --- MP4 -------------------------------------------------------------------------------------------------------------
bool CMP4Exporter::IsH264() const {
    return GetOption(GUID_OptionMp4VideoType, 0) != MP4Video_Mpeg4;
}

bool CMP4Exporter::IsTwoPassVideo() const {
    return HasVideo() && IsH264() && GetOption(GUID_OptionTwoPassEncodingVideo, false);
}

int CMP4Exporter::GetAudioBitRate() const {
    return Nearest(GetOption(GUID_OptionAudioBitrate, 0),
                   {6,  7,  8,  10,  12,  14,  16,  20,  24,  28,  32,  40,  48, 56,
                    64, 80, 96, 112, 128, 160, 192, 224, 256, 320, 384, 448, 512});
}

std::int32_t CMP4Exporter::GetBitRate() const {
    return (HasVideo() ? Rounded(GetOption(GUID_OptionVideoBitrate, 0.0)) : 0) + (HasAudio() ? GetAudioBitRate() : 0);
}

CDShowExporter::Filter CMP4Exporter::CreateMux() {
    constexpr const char* Containers[] = {"mp4", "ipod", "psp", "3gp", "mp4"};
    const std::int32_t type = GetOption(GUID_OptionMP4Type, 0);
    if (type < MP4_Generic || type > MP4_ISMA || (type == MP4_PSP && !(HasVideo() && HasAudio()))) {
        Refuse(type == MP4_PSP ? Translated(u"A file for the PSP needs both video and audio.")
                               : Translated(u"There is no such type of MP4."));
        return nullptr;
    }
    const Filter mux = Add(CLSID_Mp4Mux);
    // What a first pass writes is thrown away, and has no sound.
    MuxerSettingsOf(mux).container = Containers[IsBeforeLastPass() ? MP4_Generic : type];
    MuxerSettingsOf(mux).title = type == MP4_PSP ? GetOption(GUID_OptionMp4Title, CString()) : CString();
    return mux;
}

bool CMP4Exporter::AddVideoEncoder(Filter& encoder) {
    const std::int32_t level = GetOption(GUID_OptionLevel, 0);
    const CString profileName = h264ProfileNames.GetName(GetOption(GUID_OptionProfile, 0));
    const int bitRate = Rounded(GetOption(GUID_OptionVideoBitrate, 0.0));
    if (profileName.IsEmpty() || h264LevelNames.GetName(level).IsEmpty() || bitRate < 1'024) {
        return Refuse(Translated(u"H.264 has no such profile, level or bit rate."));
    }
    if (IsH264() && profileName == u"Baseline" && m_videoFormat.GetInterlacingType() != Interlace_None) {
        return Refuse(Translated(u"Interlaced pictures need the profile Main or High."));
    }
    encoder = Add(CLSID_H264Encoder);
    EncoderSettings& settings = EncoderSettingsOf(encoder);
    const bool isVariable = GetOption(GUID_OptionVideoBitrateType, 0) != Bitrate_Constant;
    settings.bitRate = bitRate;
    settings.maxBitRate = std::max(isVariable ? Rounded(GetOption(GUID_OptionMaxBitrate, 0.0)) : 0, bitRate);
    settings.bufferBits = 2 * settings.maxBitRate;
    settings.keyFrameDistance = GetOption(GUID_OptionMp4KeyFrameInterval, 0);
    if (IsH264()) {
        settings.profile = CString(profileName).MakeLower().ToUtf8();
        settings.level = level > 0 ? h264LevelNames.GetName(level).ToUtf8() : "";
        settings.pass = IsTwoPassVideo() ? EncoderSettings::FirstPass : EncoderSettings::OnlyPass;
    } else {
        settings.codec = "mpeg4";
    }
    return true;
}

bool CMP4Exporter::AddAudioEncoder(Filter& encoder) {
    encoder = Add(CLSID_AacEncoder);
    EncoderSettingsOf(encoder).bitRate = GetAudioBitRate();
    if (GetOption(GUID_OptionMp4AudioType, 0) == MP4Audio_AMR) {
        EncoderSettingsOf(encoder).codec = "libopencore_amrnb";
    }
    return true;
}

} // namespace OrvanAV::DX
