#include "engine/exporting/FileExporters.h"

#include "engine/templates/CodecTables.h"
#include "engine/templates/OptionIds.h"

#include <algorithm>
#include <cmath>

namespace OrvanAV::DX {

// --- AVI -------------------------------------------------------------------------------------------------------------
bool CAviExporter::IsType1() const {
    return IsDV() && GetOption(GUID_OptionType1DV, false);
}

CDShowExporter::Filter CAviExporter::AddAviMux() {
    const Filter mux = Add(CLSID_AviMux);
    // Pictures wait in memory until their sound has been laid before them: too much, when they are not compressed.
    const bool isCompressed = !GetOption(GUID_OptionVideoCompressor, CString()).IsEmpty();
    if (!IsCaptureMode() && !IsType1() && isCompressed) {
        MuxerSettingsOf(mux).interleaveMs = std::clamp(GetOption(GUID_OptionInterleaveRate, 1'000), 0, 10'000);
        MuxerSettingsOf(mux).prerollMs = 750;
    }
    return mux;
}

CDShowExporter::Filter CAviExporter::CreateMux() {
    return IsType1() ? Add(CLSID_DVMux) : AddAviMux();
}

OutputPin* CAviExporter::GetMuxOutputPin(GraphFilter& mux) {
    if (!IsType1()) {
        return mux.GetOutput();
    }
    const Filter avi = AddAviMux();
    return Connect(mux.GetOutput(), avi->GetInput()) ? avi->GetOutput() : nullptr;
}

// --- QuickTime -------------------------------------------------------------------------------------------------------
CDShowExporter::Filter CQuickTimeExporter::CreateMux() {
    const Filter mux = Add(CLSID_Mp4Mux);
    MuxerSettingsOf(mux).container = "mov";
    MuxerSettingsOf(mux).audio.codec = "pcm";
    MuxerSettingsOf(mux).hasHints = GetOption(GUID_OptionStreaming, 0) == MovStreaming_Hinted;
    return mux;
}

// Of all its compressors only this one is told what a second may take.
std::int32_t CQuickTimeExporter::GetBitRate() const {
    if (HasVideo() && GetOption(GUID_OptionVideoCompressor, CString()) != H264Compressor) {
        return CDShowExporter::GetBitRate();
    }
    const CPCMFormat& sound = m_audioFormat.GetPCMFormat();
    const int audioRate = GetOption(GUID_OptionAudioCompressor, CString()).IsEmpty()
                              ? sound.GetSampleRate() * sound.GetBitsPerSample() * sound.GetChannelCount()
                              : GetOption(GUID_OptionAudioAverageBitrate, 0);
    return (HasVideo() ? GetOption(GUID_OptionVideoBitrate, 0) : 0) + (HasAudio() ? audioRate : 0);
}

bool CQuickTimeExporter::AddVideoEncoder(Filter& encoder) {
    const int keyFrameDistance = GetOption(GUID_OptionMovKeyFrameInterval, 0);
    if (GetOption(GUID_OptionVideoCompressor, CString()) != H264Compressor) {
        const bool isAdded = CDShowExporter::AddVideoEncoder(encoder);
        if (encoder) {
            EncoderSettingsOf(encoder).keyFrameDistance = keyFrameDistance;
        }
        return isAdded;
    }
    encoder = Add(CLSID_H264Encoder);
    EncoderSettings& settings = EncoderSettingsOf(encoder);
    settings.bitRate = std::max(GetOption(GUID_OptionVideoBitrate, 0), 0);
    settings.maxBitRate = settings.bitRate / 2 * 3;
    settings.bufferBits = 2 * settings.maxBitRate;
    settings.keyFrameDistance = keyFrameDistance;
    settings.profile = "high";
    return true;
}

// --- Windows Media ---------------------------------------------------------------------------------------------------
void CWmvExporter::ReadStreamFormats() {
    CDShowExporter::ReadStreamFormats();
    m_profile.FromXml(GetOption(GUID_OptionWindowsMediaProfile, CString()));
    m_videoFormat.SetFrameRate(m_profile.frameRate);
    if (m_profile.size.cx > 0 && m_profile.size.cy > 0) {
        m_videoFormat.GetDIBFormat().SetFrameSize(m_profile.size);
    }
    m_audioFormat.SetPCMFormat({m_profile.sampleRate, 16, std::min(m_profile.channelCount, 2)});
}

std::int32_t CWmvExporter::GetBitRate() const {
    const auto withPacketHeaders = [](int rate) {
        constexpr std::pair<int, int> Headers[] = {{0, 0},          {16'000, 3'000}, {30'000, 4'000},
                                                   {45'000, 5'000}, {70'000, 6'000}, {225'000, 7'000}};
        const auto row = std::ranges::find_if(Headers, [=](const auto& up) { return rate <= up.first; });
        return rate + (row == std::end(Headers) ? 9'000 : row->second);
    };
    return m_profile.videoQuality > 0 || m_profile.hasAudioQuality
               ? -1
               : withPacketHeaders(m_profile.videoBitRate) + withPacketHeaders(m_profile.audioBitRate);
}

bool CWmvExporter::IsTwoPassVideo() const {
    return HasVideo() && m_profile.videoQuality == 0 && GetOption(GUID_OptionTwoPassEncodingVideo, false);
}

bool CWmvExporter::AddVideoEncoder(Filter& encoder) {
    constexpr int SecondsBetweenKeys = 2;
    encoder = Add(CLSID_WmVideoEncoder);
    EncoderSettings& settings = EncoderSettingsOf(encoder);
    settings.bitRate = m_profile.videoQuality > 0 ? 0 : m_profile.videoBitRate;
    settings.quality = m_profile.videoQuality / 100.0;
    settings.keyFrameDistance = static_cast<int>(std::lround(SecondsBetweenKeys * m_profile.frameRate));
    settings.pass = IsTwoPassVideo() ? EncoderSettings::FirstPass : EncoderSettings::OnlyPass;
    return true;
}

// It compresses the sound by itself.
CDShowExporter::Filter CWmvExporter::CreateMux() {
    const Filter mux = Add(CLSID_WMAsfWriter);
    constexpr int Good = 192'000; // its encoder knows only bit rates
    MuxerSettingsOf(mux).audio.bitRate = m_profile.hasAudioQuality ? Good : m_profile.audioBitRate;
    return mux;
}

} // namespace OrvanAV::DX
