#include "app/exporting/ExportFields.h"

#include "app/exporting/Texts.h"
#include "engine/foundation/PictureUtilities.h"
#include "engine/foundation/StreamInfo.h"
#include "engine/templates/OptionIds.h"
#include "platform/base/Translation.h"
#include "platform/media/Components.h"
#include "platform/media/WmProfile.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/Program.h"

#include <algorithm>
#include <cmath>

using namespace OrvanAV;

namespace {

using Value = ExportField::Value;
using Values = std::vector<Value>;

std::vector<CString> NamesOf(const ValueNames& names) {
    std::vector<CString> shown(names.names.size());
    std::ranges::transform(names.names, shown.begin(), [](const CString& name) { return Translated(name); });
    return shown;
}

ExportField Number(ExportField::Group group, const char16_t* label, const GUID& option, double min, double max,
                   double unit = 1, Values usual = {}) {
    return {group, label, option, {}, 0, unit, min, max, std::move(usual)};
}

ExportField Listed(ExportField::Group group, const char16_t* label, const GUID& option, double unit, Values usual) {
    return Number(group, label, option, 0, 0, unit, std::move(usual));
}

const std::vector<ExportField>& GetAllFields() {
    using enum ExportField::Group;
    constexpr double Kilo = 1'000;
    static const std::vector<ExportField> fields = {
        {Video, ListText(u"Export video"), GUID_OptionVideoExport},
        {Video,
         ListText(u"Format:"),
         GUID_OptionMpgType,
         {u"MPEG-1", u"MPEG-2", u"VCD", u"SVCD", u"DVD", u"HDV 720p", u"HDV 1080i"}},
        {Video, ListText(u"Standard:"), GUID_OptionVideoStandard, NamesOf(videoStandardNames),
         videoStandardNames.first},
        {Video, ListText(u"Compressor:"), GUID_OptionVideoCompressor},
        Number(Video, ListText(u"Quality (%):"), GUID_OptionVideoQuality, 0, 1, 0.01),
        Number(Video, ListText(u"Size:"), GUID_OptionSize, 16, 8'192, 1,
               {CSize(3840, 2160), CSize(1920, 1080), CSize(1280, 720), CSize(854, 480), CSize(720, 576),
                CSize(720, 480), CSize(640, 480), CSize(320, 240)}),
        Number(Video, ListText(u"Frame rate:"), GUID_OptionFramerate, 1, 100, 1,
               {23.976, 24.0, 25.0, 29.97, 30.0, 50.0, 59.94, 60.0}),
        Number(Video, ListText(u"Pixel aspect ratio:"), GUID_OptionPixelAspectRatio, 0.5, 4, 1,
               {1.0, PixelAspect::Pal, PixelAspect::PalWide, PixelAspect::Ntsc, PixelAspect::NtscWide, 4.0 / 3}),
        {Video,
         ListText(u"Interlacing:"),
         GUID_OptionInterlacing,
         {LoadResourceString(Text_Progressive), LoadResourceString(Text_Progressive + 1),
          LoadResourceString(Text_Progressive + 2)}},
        {Video, ListText(u"Profile:"), GUID_OptionProfile, NamesOf(h264ProfileNames)},
        {Video, ListText(u"Level:"), GUID_OptionLevel, NamesOf(h264LevelNames)},
        {Video, ListText(u"Bit rate control:"), GUID_OptionVideoBitrateType, NamesOf(bitrateTypeNames)},
        Number(Video, ListText(u"Bit rate (kbit/s):"), GUID_OptionVideoBitrate, 16e3, 300e6, Kilo),
        Number(Video, ListText(u"At most (kbit/s):"), GUID_OptionMaxBitrate, 16e3, 300e6, Kilo),
        Number(Video, ListText(u"Key frame every:"), GUID_OptionMp4KeyFrameInterval, 0, 1'000),
        Number(Video, ListText(u"Key frame every:"), GUID_OptionMovKeyFrameInterval, 0, 1'000),
        {Video, ListText(u"Encode in two passes"), GUID_OptionTwoPassEncodingVideo},

        {Audio, ListText(u"Export audio"), GUID_OptionAudioExport},
        {Audio, ListText(u"Format:"), GUID_OptionMpgAudioType, {u"MPEG Layer 1", u"MPEG Layer 2", u"LPCM", u"AC-3"}},
        {Audio, ListText(u"Compressor:"), GUID_OptionAudioCompressor},
        Listed(Audio, ListText(u"Sampling rate (Hz):"), GUID_OptionSamplingRate, 1, {22'050, 32'000, 44'100, 48'000}),
        {Audio, ListText(u"Channels:"), GUID_OptionChannels, {Translated(u"Mono"), Translated(u"Stereo")}, 1},
        {Audio, ListText(u"Bits per sample:"), GUID_OptionBitdepth},
        Listed(Audio, ListText(u"Bit rate (kbit/s):"), GUID_OptionAudioBitrate, Kilo,
               {48'000, 64'000, 96'000, 128'000, 160'000, 192'000, 256'000, 320'000}),
        Listed(Audio, ListText(u"Bit rate (kbit/s):"), GUID_OptionAudioAverageBitrate, Kilo,
               {64'000, 96'000, 128'000, 160'000, 192'000, 256'000, 320'000}),

        {File, ListText(u"Made for:"), GUID_OptionMP4Type, NamesOf(mp4TypeNames)},
        {File, ListText(u"Sound inside the DV frames (type 1)"), GUID_OptionType1DV},
        {File, ListText(u"Streaming hints:"), GUID_OptionStreaming, NamesOf(streamingNames)},
    };
    return fields;
}

double NumberIn(const Value& value) {
    const auto* const whole = std::get_if<std::int32_t>(&value);
    return whole ? *whole : std::get<double>(value);
}

template<class T>
void MoveToNearest(CExportOptions& options, const GUID& id, const std::vector<T>& allowed) {
    const auto distance = [wanted = options.GetOr(id, T())](T value) { return std::abs(value - wanted); };
    // What is near enough stays: templates keep six decimals.
    if (const auto nearest = std::ranges::min_element(allowed, {}, distance);
        nearest != allowed.end() && distance(*nearest) > 1e-5) {
        options.Set(id, *nearest);
    }
}

template<class T>
void MoveIntoList(CExportOptions& options, const GUID& id) {
    std::vector<T> allowed;
    options.GetList(id, allowed);
    MoveToNearest(options, id, allowed);
}

void LimitBitRates(CExportOptions& options, const BitrateRange& allowed) {
    const double rate = std::clamp<double>(options.GetOr(GUID_OptionVideoBitrate, 0.0), allowed.min, allowed.max);
    options.Set(GUID_OptionVideoBitrate, rate);
    options.Set(GUID_OptionMaxBitrate,
                std::clamp<double>(options.GetOr(GUID_OptionMaxBitrate, 0.0), rate, allowed.max));
}

bool IsDV(const CExportOptions& options) {
    return options.GetOr(GUID_OptionVideoCompressor, CString()) == DvCompressor;
}

std::vector<std::int32_t> GetAudioTypes(const CExportOptions& options, std::int32_t& usual) {
    return DX::Mpg::GetAudioTypes(options.GetOr(GUID_OptionMpgType, 0), options.GetOr(GUID_OptionVideoStandard, 0),
                                  usual);
}

void FitMpeg(CExportOptions& options) {
    const std::int32_t type = options.GetOr(GUID_OptionMpgType, 0);
    options.Set(GUID_OptionMuxMpgType, type);
    MoveIntoList<std::int32_t>(options, GUID_OptionVideoStandard);
    const std::int32_t standard = options.GetOr(GUID_OptionVideoStandard, 0);
    const bool isPal = standard != VideoStandard_NTSC;
    for (const CSize& size : DX::Mpg::GetFrameSizes(type, isPal)) {
        options.Set(GUID_OptionSize, size);
    }
    if (standard != VideoStandard_None) {
        options.Set(GUID_OptionFramerate, isPal ? 25 : 29.97);
    }
    MoveIntoList<double>(options, GUID_OptionFramerate);
    MoveToNearest(options, GUID_OptionPixelAspectRatio,
                  DX::Mpg::GetPixelAspectRatios(type, isPal, options.GetOr(GUID_OptionSize, CSize())));
    if (!DX::IsMpeg2(type)) {
        options.Set(GUID_OptionInterlacing, Interlace_None);
    }
    MoveIntoList<std::int32_t>(options, GUID_OptionVideoBitrateType);
    LimitBitRates(options, DX::Mpg::GetVideoBitrates(type));

    std::int32_t usual = 0;
    const std::vector<std::int32_t> audioTypes = GetAudioTypes(options, usual);
    if (std::ranges::count(audioTypes, options.GetOr(GUID_OptionMpgAudioType, 0)) == 0) {
        options.Set(GUID_OptionMpgAudioType, usual);
    }
    MoveIntoList<std::int32_t>(options, GUID_OptionSamplingRate);
    MoveIntoList<double>(options, GUID_OptionAudioBitrate);
}

void FitDV(CExportOptions& options) {
    MoveToNearest<double>(options, GUID_OptionFramerate, {25, 29.97});
    const bool isPal = options.GetOr(GUID_OptionFramerate, 0.0) < 27;
    const CSize size = DX::Mpg::GetFrameSizes(Mpeg_DVD, isPal).front();
    options.Set(GUID_OptionSize, size);
    MoveToNearest(options, GUID_OptionPixelAspectRatio, DX::Mpg::GetPixelAspectRatios(Mpeg_DVD, isPal, size));
    options.Set(GUID_OptionInterlacing, Interlace_BottomFirst);
    options.Set(GUID_OptionAudioCompressor, CString());
    options.Set(GUID_OptionBitdepth, 16);
    options.Set(GUID_OptionChannels, 2);
    MoveToNearest<std::int32_t>(options, GUID_OptionSamplingRate, {32'000, 44'100, 48'000});
}

// The compressor's format follows the fields, not the other way round.
void FitAudioCompressor(CExportOptions& options) {
    if (!options.GetOr(GUID_OptionAudioCompressor, CString()).IsEmpty()) {
        options.Set(GUID_OptionAudioCompressionFormat, CString());
        options.Set(GUID_OptionBitdepth, 16);
        if (options.GetOr(GUID_OptionAudioAverageBitrate, 0) == 0) {
            options.Set(GUID_OptionAudioAverageBitrate, 192'000);
        }
    }
}

void PackProfile(CExportOptions& options) {
    WmProfile profile;
    profile.FromXml(options.GetOr(GUID_OptionWindowsMediaProfile, CString()));
    const CString before = profile.ToXml();
    if (profile.HasVideo()) {
        const bool isByQuality = options.GetOr(GUID_OptionVideoBitrateType, 0) == Bitrate_Variable;
        profile.videoQuality =
            isByQuality ? std::max(static_cast<int>(std::lround(100 * options.GetOr(GUID_OptionVideoQuality, 0.0))), 1)
                        : 0;
        profile.size = options.GetOr(GUID_OptionSize, CSize());
        profile.frameRate = options.GetOr(GUID_OptionFramerate, 0.0);
        profile.videoBitRate = static_cast<int>(options.GetOr(GUID_OptionVideoBitrate, 0.0));
    }
    profile.audioBitRate = options.GetOr(GUID_OptionAudioBitrate, 0);
    profile.sampleRate = options.GetOr(GUID_OptionSamplingRate, 0);
    profile.channelCount = options.GetOr(GUID_OptionChannels, 0);
    if (profile.ToXml() != before) { // it may say more than is read here
        options.Set(GUID_OptionWindowsMediaProfile, profile.ToXml());
    }
}

// Every set has these, but not every type of file heeds them.
bool HasEffect(const GUID& id, CExportOptions::FileType type) {
    if (type == CExportOptions::ImageList) {
        return id == GUID_OptionSize || id == GUID_OptionFramerate;
    }
    const bool isWindowsMedia = type == CExportOptions::WindowsMediaVideo;
    if (id == GUID_OptionVideoExport || id == GUID_OptionAudioExport) {
        return !isWindowsMedia && type != CExportOptions::Wav;
    }
    if (id == GUID_OptionBitdepth) {
        return type == CExportOptions::Avi || type == CExportOptions::Wav;
    }
    return id == GUID_OptionVideoStandard          ? type == CExportOptions::Mpeg
           : id == GUID_OptionTwoPassEncodingVideo ? type == CExportOptions::Mp4 || isWindowsMedia
                                                   : true;
}

} // namespace

std::vector<const ExportField*> GetExportFields(const CExportOptions& options, bool hasVideo) {
    std::vector<const ExportField*> fields;
    for (const ExportField& field : GetAllFields()) {
        Value value;
        if (SUCCEEDED(options.GetValue(field.option, value)) && (hasVideo || field.group != ExportField::Video) &&
            HasEffect(field.option, options.GetFileType())) {
            fields.push_back(&field);
        }
    }
    return fields;
}

void UnpackProfile(CExportOptions& options) {
    WmProfile profile;
    if (!profile.FromXml(options.GetOr(GUID_OptionWindowsMediaProfile, CString()))) {
        return;
    }
    const std::pair<GUID, Value> formats[] = {
        {GUID_OptionVideoExport, profile.HasVideo()},
        {GUID_OptionSize, profile.size},
        {GUID_OptionFramerate, profile.frameRate},
        {GUID_OptionVideoBitrateType, int{profile.videoQuality > 0}},
        {GUID_OptionVideoBitrate, static_cast<double>(profile.videoBitRate)},
        {GUID_OptionVideoQuality, profile.videoQuality > 0 ? profile.videoQuality / 100.0 : 0.9},
        {GUID_OptionAudioExport, profile.HasAudio()},
        {GUID_OptionSamplingRate, profile.sampleRate},
        {GUID_OptionChannels, profile.channelCount},
        {GUID_OptionAudioBitrate, profile.audioBitRate}};
    for (const auto& [id, value] : formats) {
        options.RegisterOption(id, {.value = value});
    }
}

void MakeConsistent(CExportOptions& options) {
    switch (options.GetFileType()) {
    case CExportOptions::Mpeg:
        return FitMpeg(options);
    case CExportOptions::Mp4:
        return LimitBitRates(
            options, H264::GetVideoBitrates(options.GetOr(GUID_OptionProfile, 0), options.GetOr(GUID_OptionLevel, 0)));
    case CExportOptions::WindowsMediaVideo:
        return PackProfile(options);
    case CExportOptions::Avi:
    case CExportOptions::QuickTime:
    case CExportOptions::Wav:
    case CExportOptions::WindowsMediaAudio:
    case CExportOptions::ImageList:
        return IsDV(options) ? FitDV(options) : FitAudioCompressor(options);
    }
}

// --- ExportField -----------------------------------------------------------------------------------------------------
Values ExportField::GetChoices(const Options& options) const {
    if (std::int32_t ignored = 0; option == GUID_OptionMpgAudioType) {
        const std::vector<std::int32_t> types = GetAudioTypes(options, ignored);
        return {types.begin(), types.end()};
    }
    Values choices = usual;
    if (FAILED(options.GetValues(option, choices))) {
        for (std::int32_t i = 0; i < std::ssize(names); ++i) {
            choices.emplace_back(first + i);
        }
    }
    return choices;
}

bool ExportField::IsEnabled(const Options& options) const {
    bool isReadOnly = false;
    options.IsReadOnly(option, isReadOnly);
    const GUID& stream = group == Audio ? GUID_OptionAudioExport : GUID_OptionVideoExport;
    if (isReadOnly || (group != File && option != stream && !options.GetOr(stream, false))) {
        return false;
    }
    const std::int32_t mpegType = options.GetOr<std::int32_t>(GUID_OptionMpgType, Mpeg_2);
    const CString compressor = options.GetOr(GUID_OptionVideoCompressor, CString());
    const bool isWindowsMedia = options.GetFileType() == CExportOptions::WindowsMediaVideo;
    const bool isVariable = options.GetOr(GUID_OptionVideoBitrateType, 0) == Bitrate_Variable;
    const bool compressesSound = !options.GetOr(GUID_OptionAudioCompressor, CString()).IsEmpty();
    const std::pair<GUID, bool> rules[] = {
        {GUID_OptionSize, !IsDV(options) && DX::Mpg::GetFrameSizes(mpegType, true).empty()},
        {GUID_OptionFramerate, mpegType < Mpeg_VCD || mpegType > Mpeg_DVD},
        {GUID_OptionInterlacing, !IsDV(options) && DX::IsMpeg2(mpegType)},
        {GUID_OptionVideoQuality,
         isWindowsMedia ? isVariable : !IsDV(options) && !compressor.IsEmpty() && compressor != H264Compressor},
        {GUID_OptionVideoBitrate, isWindowsMedia ? !isVariable : compressor.IsEmpty() || compressor == H264Compressor},
        {GUID_OptionMovKeyFrameInterval, compressor == H264Compressor || compressor == Mpeg4Compressor},
        {GUID_OptionMaxBitrate, isVariable},
        {GUID_OptionTwoPassEncodingVideo, !isWindowsMedia || !isVariable},
        {GUID_OptionAudioCompressor, !IsDV(options)},
        {GUID_OptionChannels, !IsDV(options)},
        {GUID_OptionBitdepth, !IsDV(options) && !compressesSound},
        {GUID_OptionAudioBitrate, options.GetOr(GUID_OptionMpgAudioType, 0) != MpegAudio_LPCM},
        {GUID_OptionAudioAverageBitrate, compressesSound},
        {GUID_OptionType1DV, IsDV(options)}};
    const auto rule = std::ranges::find(rules, option, &std::pair<GUID, bool>::first);
    return rule == std::end(rules) || rule->second;
}

CString ExportField::ToText(const Value& value) const {
    if (const auto* const text = std::get_if<CString>(&value)) {
        return text->IsEmpty() ? LoadResourceString(Text_Uncompressed) : *text;
    }
    if (const auto* const size = std::get_if<CSize>(&value)) {
        return FormatText(u"%d x %d", size->cx, size->cy);
    }
    const double number = NumberIn(value), index = number - first;
    return index >= 0 && index < std::ssize(names) ? names[static_cast<std::size_t>(index)]
                                                   : FormatText(u"%.6g", number / unit);
}

bool ExportField::FromText(const CString& text, Value& value) const {
    const auto isAllowed = [this](double number) { return number >= min && number <= max; };
    if (std::holds_alternative<CSize>(value)) {
        int at = 0;
        const int width = _wtoi(text.Tokenize(u" xX*,", at));
        const int height = at < 0 ? 0 : _wtoi(text.Tokenize(u" xX*,", at));
        value = CSize(width, height);
        return isAllowed(width) && isAllowed(height);
    }
    CString digits = CString(text).Trim();
    digits.Replace(u',', u'.');
    const double number = _wtof(digits) * unit;
    if (digits.IsEmpty() || digits.SpanIncluding(u"0123456789.") != digits || !isAllowed(number)) {
        return false;
    }
    value =
        std::holds_alternative<double>(value) ? Value(number) : Value(static_cast<std::int32_t>(std::lround(number)));
    return true;
}
