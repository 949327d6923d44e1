#include "engine/templates/ExportOptions.h"

#include "engine/templates/CodecTables.h"
#include "engine/templates/OptionIds.h"
#include "platform/media/Components.h"

namespace OrvanAV {

namespace {

using Option = CGraphOptions::Option;
using Value = CGraphOptions::Value;
using OptionValues = std::vector<Value>;

template<class T>
OptionValues AsValues(const std::vector<T>& values) {
    return {values.begin(), values.end()};
}

Option Plain(Value value) {
    return {.value = std::move(value)};
}
Option Listed(Value value, OptionValues list) {
    return {.value = std::move(value), .list = [list = std::move(list)] { return list; }};
}
Option Ranged(Value value, double min, double max, double standard) {
    return {.value = std::move(value), .range = [=] { return CGraphOptions::Range<double>{min, max, 1, standard}; }};
}
Option Rebuilding(Option option) {
    option.rebuildsGraph = true;
    return option;
}

Option Sending(Option option) {
    option.sendsOptionsChanged = true;
    return option;
}

Option Compressor(DeviceCategory category) {
    OptionValues names = AsValues(GetSystemDeviceList(category));
    names.emplace_back(CString()); // uncompressed
    return Listed(CString(), std::move(names));
}
Option SamplingRate() {
    return Rebuilding(Listed(0, {8'000, 11'025, 12'000, 16'000, 22'050, 24'000, 32'000, 44'100, 48'000}));
}
Option FrameRate(OptionValues rates) {
    Option option = Ranged(0.0, 0.01, 100, 25);
    option.list = [rates = std::move(rates)] { return rates; };
    return option;
}

} // namespace

CExportOptions::CExportOptions(FileType type) : m_fileType(type) {
    RegisterOption(GUID_OptionSize, Plain(CSize()));
    RegisterOption(GUID_OptionPixelAspectRatio, Ranged(0.0, 0.5, 4, 1));
    RegisterOption(GUID_OptionInterlacing, Listed(0, {0, 1, 2}));
    for (const GUID& id : {GUID_OptionFrameResampleTypeFirst, GUID_OptionFrameResampleTypeSecond}) {
        RegisterOption(id, Listed(0, {0, 2, 3}));
    }
    RegisterOption(GUID_OptionDeInterlaceMethodFirst, Listed(1, {-1, 0, 1, 2}));
    RegisterOption(GUID_OptionDeInterlaceMethodSecond, Listed(0, {-1, 0, 1, 2}));
    RegisterOption(GUID_OptionScanlineInterpolation, Listed(0, {0, 1, 2, 3}));
    for (const GUID& id :
         {GUID_OptionVideoPreview, GUID_OptionAudioPreview, GUID_OptionVideoExport, GUID_OptionAudioExport}) {
        RegisterOption(id, Rebuilding(Plain(false)));
    }
    RegisterOption(GUID_OptionFileName, Plain(CString()));
    RegisterOption(
        GUID_OptionVideoStandard,
        {.value = 0, .list = [this] {
             std::int32_t type = Mpeg_DVD;
             const bool hasNone =
                 SUCCEEDED(Get(GUID_OptionMpgType, type)) && type != Mpeg_VCD && type != Mpeg_SVCD && type != Mpeg_DVD;
             return hasNone ? OptionValues{VideoStandard_None} : OptionValues{VideoStandard_PAL, VideoStandard_NTSC};
         }});
    RegisterOption(GUID_OptionBitdepth, Rebuilding(Listed(0, {8, 16})));
    RegisterOption(GUID_OptionChannels, Rebuilding(Listed(0, {1, 2})));
    RegisterOption(GUID_OptionFileExtension, Plain(CString()));
}

CString CExportOptions::GetFileExtension() const {
    const CString extension = GetOr(GUID_OptionFileExtension, CString());
    constexpr const char16_t* Usual[] = {u"avi", u"mpg", u"wav", u"wmv", u"wma", u"mov"};
    return extension.IsEmpty() && m_fileType <= QuickTime ? CString(Usual[m_fileType]) : extension;
}

Kernel::CPtr<CExportOptions> CExportOptions::Create(FileType type) {
    switch (type) {
    case Avi:
        return new CAviExportOptions;
    case Mpeg:
        return new CMpgExportOptions;
    case Wav:
        return new CWavExportOptions;
    case WindowsMediaVideo:
        return new CWmvExportOptions;
    case QuickTime:
        return new CQuickTimeExportOptions;
    case Mp4:
        return new CMp4ExportOptions;
    case ImageList:
        return new CStvExportOptions;
    case WindowsMediaAudio:
        break;
    }
    return nullptr;
}

CAviExportOptions::CAviExportOptions() : CExportOptions(Avi) {
    RegisterOption(GUID_OptionSamplingRate, SamplingRate());
    RegisterOption(GUID_OptionFramerate, FrameRate({12.5, 14.985, 23.976, 25.0, 29.97}));
    RegisterOption(GUID_OptionVideoCompressor, Compressor(DeviceCategory::VideoCompressor));
    RegisterOption(GUID_OptionVideoQuality, Sending(Ranged(0.0, 0, 1, 0.75)));
    RegisterOption(GUID_OptionAudioCompressor, Compressor(DeviceCategory::AudioCompressor));
    RegisterOption(GUID_OptionAudioCompressionFormat, Listed(CString(), {}));
    RegisterOption(GUID_OptionAudioAverageBitrate, Plain(0));
    RegisterOption(GUID_OptionType1DV, Plain(false));
    RegisterOption(GUID_OptionCompatibleAvi, Plain(false));
    RegisterOption(GUID_OptionInterleaveRate, Ranged(0, 10, 10'000, 1'000));
}

CMpgExportOptions::CMpgExportOptions() : CExportOptions(Mpeg) {
    // What a type of disc allows follows the type that is set.
    const auto type = [this] { return GetOr(GUID_OptionMpgType, 0); };
    const auto bitrateTypes = [=] { return AsValues(DX::Mpg::GetVideoBitrateTypes(type())); };
    RegisterOption(GUID_OptionSamplingRate,
                   {.value = 0, .rebuildsGraph = true, .list = [=, this] {
                        std::int32_t usual = 0;
                        return AsValues(DX::Mpg::GetAudioSampleRates(type(), GetOr(GUID_OptionMpgAudioType, 2), usual));
                    }});
    RegisterOption(GUID_OptionMpgType,
                   {.value = 0, .list = [=] {
                        return type() >= Mpeg_HDV1 ? OptionValues{5, 6} : OptionValues{0, 1, 2, 3, 4};
                    }});
    RegisterOption(GUID_OptionMpgAudioType, Listed(0, {1, 2}));
    RegisterOption(GUID_OptionMpgMode, Plain(0));
    RegisterOption(GUID_OptionMuxMpgType, Plain(0));
    RegisterOption(GUID_OptionFramerate, FrameRate(AsValues(DX::Mpg::GetFrameRates())));
    RegisterOption(GUID_OptionVideoBitrateType, {.value = 0, .list = bitrateTypes});
    RegisterOption(GUID_OptionVideoBitrate,
                   {.value = 0.0, .range = [=] {
                        const BitrateRange range = DX::Mpg::GetVideoBitrates(type());
                        return Range<double>{double(range.min), double(range.max), 1, double(range.standard)};
                    }});
    RegisterOption(GUID_OptionMaxBitrate, Plain(0.0));
    RegisterOption(GUID_OptionMinBitrate, Plain(0.0));
    RegisterOption(GUID_OptionTwoPassEncodingVideo, Plain(false));
    RegisterOption(GUID_OptionAudioBitrateType, {.value = 0, .list = bitrateTypes});
    RegisterOption(GUID_OptionAudioBitrate,
                   {.value = 0.0, .list = [=, this] {
                        double usual = 0;
                        return AsValues(DX::Mpg::GetAudioBitrates(type(), GetOr(GUID_OptionMpgAudioType, 1),
                                                                  GetOr(GUID_OptionChannels, 2), usual));
                    }});
}

CWavExportOptions::CWavExportOptions() : CExportOptions(Wav) {
    RegisterOption(GUID_OptionSamplingRate, SamplingRate());
    RegisterOption(GUID_OptionAudioCompressor, Compressor(DeviceCategory::AudioCompressor));
    RegisterOption(GUID_OptionAudioCompressionFormat, Listed(CString(), {}));
    RegisterOption(GUID_OptionAudioAverageBitrate, Plain(0));
}

CWmvExportOptions::CWmvExportOptions() : CExportOptions(WindowsMediaVideo) {
    RegisterOption(GUID_OptionSamplingRate, SamplingRate());
    RegisterOption(GUID_OptionWindowsMediaProfile, Plain(CString()));
    RegisterOption(GUID_OptionWindowsMediaExtra, Plain(CString()));
    RegisterOption(GUID_OptionTwoPassEncodingVideo, Plain(false));
    RegisterOption(GUID_OptionTwoPassEncodingAudio, Plain(false));
    RegisterOption(GUID_OptionIndexFile, Plain(false));
    Set(GUID_OptionPixelAspectRatio, 1.0);
}

CQuickTimeExportOptions::CQuickTimeExportOptions() : CExportOptions(QuickTime) {
    RegisterOption(GUID_OptionSamplingRate, SamplingRate());
    RegisterOption(GUID_OptionFramerate, FrameRate({12.5, 14.985, 23.976, 25.0, 29.97}));
    RegisterOption(GUID_OptionVideoCompressor,
                   Listed(CString(), {CString(H264Compressor), CString(MjpegCompressor), CString(Mpeg4Compressor)}));
    RegisterOption(GUID_OptionVideoQuality, Sending(Plain(0.0)));
    RegisterOption(GUID_OptionColourDepth, Plain(0));
    RegisterOption(GUID_OptionVideoBitrate, Plain(0));
    RegisterOption(GUID_OptionAudioCompressor, Compressor(DeviceCategory::MovieAudioCompressor));
    RegisterOption(GUID_OptionAudioAverageBitrate, Plain(0));
    RegisterOption(GUID_OptionMovKeyFrameInterval, Plain(0));
    RegisterOption(GUID_OptionStreaming, Plain(0));
}

CMp4ExportOptions::CMp4ExportOptions() : CExportOptions(Mp4) {
    for (const GUID& id : {GUID_OptionMP4Type, GUID_OptionMp4VideoType, GUID_OptionProfile, GUID_OptionLevel,
                           GUID_OptionVideoBitrateType, GUID_OptionMp4KeyFrameInterval, GUID_OptionMp4AudioType,
                           GUID_OptionSamplingRate, GUID_OptionAudioBitrate}) {
        RegisterOption(id, Plain(0));
    }
    for (const GUID& id : {GUID_OptionFramerate, GUID_OptionVideoBitrate, GUID_OptionMaxBitrate}) {
        RegisterOption(id, Plain(0.0));
    }
    RegisterOption(GUID_OptionTwoPassEncodingVideo, Plain(false));
    RegisterOption(GUID_OptionMp4Title, Plain(CString()));
}

CStvExportOptions::CStvExportOptions() : CExportOptions(ImageList) {
    RegisterOption(GUID_OptionFramerate, Plain(0.0));
}

void CExportOptions::RegisterCaptureOptions(std::initializer_list<GUID> deviceNames) {
    for (const GUID& id : deviceNames) {
        RegisterOption(id, Sending(Rebuilding(Plain(CString()))));
    }
    Set(GUID_OptionPixelAspectRatio, 1.0);
    RegisterOption(GUID_OptionCaptureSwitch, Sending(Plain(false)));
    RegisterOption(GUID_OptionPreviewViaCapturePin, Rebuilding(Plain(false)));
    RegisterOption(GUID_OptionFileName, Sending(Plain(CString())));
}

CAviCaptureOptions::CAviCaptureOptions() {
    RegisterCaptureOptions({GUID_OptionVideoDeviceName, GUID_OptionAudioDeviceName});
    Set(GUID_OptionPreviewViaCapturePin, true);
    for (const GUID& id : {GUID_OptionVideoOutputMediaId, GUID_OptionVideoOutputStandard, GUID_OptionVideoFourCC}) {
        RegisterOption(id, Sending(Rebuilding(Plain(0))));
    }
}

CDvCaptureOptions::CDvCaptureOptions() : CExportOptions(Avi) {
    RegisterCaptureOptions({GUID_OptionVideoDeviceName});
}

CWavCaptureOptions::CWavCaptureOptions() {
    RegisterCaptureOptions({GUID_OptionAudioDeviceName});
}

} // namespace OrvanAV
