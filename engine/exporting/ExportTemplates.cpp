#include "engine/exporting/ExportTemplates.h"

#include "engine/exporting/WmProfile.h"
#include "engine/templates/CodecTables.h"
#include "engine/templates/OptionIds.h"

#include <algorithm>
#include <cmath>

namespace OrvanAV {

namespace {

constexpr ExportFileType fileTypes[] = {
    {u"MP4", u"MP4 - for the web, players and telephones", u"mp4", CExportOptions::Mp4},
    {u"MPG", u"MPEG - for discs and televisions", u"mpg", CExportOptions::Mpeg},
    {u"AVI", u"AVI - for other editors", u"avi", CExportOptions::Avi},
    {u"WMV", u"Windows Media Video", u"wmv", CExportOptions::WindowsMediaVideo},
    {u"WMA", u"Windows Media Audio - sound only", u"wma", CExportOptions::WindowsMediaVideo},
    {u"WAV", u"WAV - sound only", u"wav", CExportOptions::Wav},
};

struct Picture {
    CSize size;
    double rate;
    double pixelAspect = 1;
    std::int32_t fields = 0;
};
using Settings = std::vector<std::pair<GUID, CGraphOptions::Value>>;

constexpr double pal = 59.0 / 54, palWide = 118.0 / 81, ntsc = 10.0 / 11, ntscWide = 40.0 / 33;
constexpr std::int32_t topFirst = 1, bottomFirst = 2;

// Bits a second that look good: more for more pixels, fewer for each of them in large pictures.
double GoodBitRate(const Picture& picture, double perPixel) {
    const double pixels = static_cast<double>(picture.size.cx) * picture.size.cy;
    return std::round(perPixel * std::pow(pixels, 0.85) * std::sqrt(picture.rate * 25) / 1e5) * 1e5;
}

CMediaTemplate Make(const ExportFileType& type, const CString& name, const Picture& picture, const Settings& settings,
                    const char16_t* category = u"") {
    const Kernel::CPtr<CExportOptions> options = CExportOptions::Create(type.options);
    options->Set(GUID_OptionVideoExport, picture.rate > 0);
    options->Set(GUID_OptionAudioExport, true);
    options->Set(GUID_OptionSize, picture.size);
    options->Set(GUID_OptionFramerate, picture.rate);
    options->Set(GUID_OptionPixelAspectRatio, picture.pixelAspect);
    options->Set(GUID_OptionInterlacing, picture.fields);
    options->Set(GUID_OptionSamplingRate, 48'000);
    options->Set(GUID_OptionBitdepth, 16);
    options->Set(GUID_OptionChannels, 2);
    for (const auto& [id, value] : settings) {
        options->Set(id, value);
    }
    CMediaTemplate made = WriteTemplate(name, type.type, *options);
    made.category = category;
    made.isCustom = false;
    return made;
}

// --- The settings of each type ---------------------------------------------------------------------------------------
Settings Mp4Settings(const Picture& picture) {
    const double rate = GoodBitRate(picture, 1.6);
    return {{GUID_OptionProfile, static_cast<std::int32_t>(H264_High)},
            {GUID_OptionVideoBitrateType, static_cast<std::int32_t>(Bitrate_Variable)},
            {GUID_OptionVideoBitrate, rate},
            {GUID_OptionMaxBitrate, 1.5 * rate},
            {GUID_OptionMp4KeyFrameInterval, static_cast<std::int32_t>(std::lround(2 * picture.rate))},
            {GUID_OptionAudioBitrate, 192'000}};
}

Settings PlayerSettings(OrvanMP4Type type, double rate) { // what small players can decode
    return {{GUID_OptionMP4Type, static_cast<std::int32_t>(type)},
            {GUID_OptionProfile, static_cast<std::int32_t>(type == MP4_PSP ? H264_Main : H264_Baseline)},
            {GUID_OptionLevel, 8},
            {GUID_OptionVideoBitrate, rate},
            {GUID_OptionMaxBitrate, 1.25 * rate},
            {GUID_OptionVideoBitrateType, static_cast<std::int32_t>(Bitrate_Variable)},
            {GUID_OptionAudioBitrate, 128'000}};
}

Settings MpegSettings(OrvanMpegType type, double rate, OrvanMpegAudioType sound = MpegAudio_Layer2) {
    const bool isVariable = type != Mpeg_VCD;
    Settings settings{{GUID_OptionMpgType, static_cast<std::int32_t>(type)},
                      {GUID_OptionMuxMpgType, static_cast<std::int32_t>(type)},
                      {GUID_OptionMpgAudioType, static_cast<std::int32_t>(sound)},
                      {GUID_OptionVideoBitrateType, static_cast<std::int32_t>(isVariable)},
                      {GUID_OptionVideoBitrate, rate},
                      {GUID_OptionMaxBitrate, 1.2 * rate},
                      {GUID_OptionMinBitrate, 0.0},
                      {GUID_OptionAudioBitrate, type >= Mpeg_HDV1        ? 384e3
                                                : sound == MpegAudio_AC3 ? 192e3
                                                                         : 224e3}};
    if (type == Mpeg_VCD || type == Mpeg_SVCD) {
        settings.emplace_back(GUID_OptionSamplingRate, 44'100);
    }
    if (type >= Mpeg_HDV1) {
        settings.emplace_back(GUID_OptionFileExtension, CString(u"m2t"));
    }
    return settings;
}

Settings WmSettings(const Picture& picture, int audioBitRate) {
    WmProfile profile{.audioBitRate = audioBitRate, .sampleRate = 48'000, .channelCount = 2};
    if (picture.rate > 0) {
        profile.videoBitRate = static_cast<int>(GoodBitRate(picture, 2.5));
        profile.size = picture.size;
        profile.frameRate = picture.rate;
    }
    return {{GUID_OptionWindowsMediaProfile, profile.ToXml()}};
}

Settings AviSettings(const char16_t* compressor) {
    return {{GUID_OptionVideoCompressor, CString(compressor)}, {GUID_OptionVideoQuality, 0.9}};
}

const Picture hd720{{1280, 720}, 25}, hd720Ntsc{{1280, 720}, 29.97}, hd1080{{1920, 1080}, 25},
    hd1080Ntsc{{1920, 1080}, 29.97}, noPicture{{}, 0};

std::vector<TemplateFolder> MakeMp4(const ExportFileType& t) {
    const auto file = [&](const char16_t* name, const Picture& picture) {
        return Make(t, name, picture, Mp4Settings(picture), u"Mp4");
    };
    return {{u"High definition",
             {file(u"HD 1920 x 1080, 25 frames", hd1080), file(u"HD 1920 x 1080, 29.97 frames", hd1080Ntsc),
              file(u"HD 1280 x 720, 25 frames", hd720), file(u"HD 1280 x 720, 29.97 frames", hd720Ntsc)}},
            {u"Small files",
             {file(u"Wide 854 x 480, 25 frames", {{854, 480}, 25}), file(u"640 x 480, 25 frames", {{640, 480}, 25})}},
            {u"Players",
             {Make(t, u"iPod 640 x 480", {{640, 480}, 25}, PlayerSettings(MP4_iPod, 1.5e6), u"Mp4;iPod"),
              Make(t, u"iPod 320 x 240", {{320, 240}, 25}, PlayerSettings(MP4_iPod, 0.7e6), u"Mp4;iPod"),
              Make(t, u"PSP 480 x 272", {{480, 272}, 29.97}, PlayerSettings(MP4_PSP, 1e6), u"Mp4;PSP")}}};
}

std::vector<TemplateFolder> MakeMpeg(const ExportFileType& t) {
    const auto disc = [&](const char16_t* name, const Picture& picture, OrvanMpegType type, double rate,
                          const char16_t* category) {
        return Make(t, name, picture, MpegSettings(type, rate, type == Mpeg_DVD ? MpegAudio_AC3 : MpegAudio_Layer2),
                    category);
    };
    return {{u"DVD",
             {disc(u"DVD PAL", {{720, 576}, 25, pal, topFirst}, Mpeg_DVD, 6e6, u"MPEG2;DVD"),
              disc(u"DVD PAL widescreen", {{720, 576}, 25, palWide, topFirst}, Mpeg_DVD, 6e6, u"MPEG2;DVD"),
              disc(u"DVD NTSC", {{720, 480}, 29.97, ntsc, topFirst}, Mpeg_DVD, 6e6, u"MPEG2;DVD"),
              disc(u"DVD NTSC widescreen", {{720, 480}, 29.97, ntscWide, topFirst}, Mpeg_DVD, 6e6, u"MPEG2;DVD")}},
            {u"Video CD",
             {disc(u"VCD PAL", {{352, 288}, 25, pal}, Mpeg_VCD, 1.15e6, u"MPEG1;VCD"),
              disc(u"VCD NTSC", {{352, 240}, 29.97, ntsc}, Mpeg_VCD, 1.15e6, u"MPEG1;VCD"),
              disc(u"SVCD PAL", {{480, 576}, 25, 1.5 * pal, topFirst}, Mpeg_SVCD, 2.3e6, u"MPEG2;SVCD"),
              disc(u"SVCD NTSC", {{480, 480}, 29.97, 1.5 * ntsc, topFirst}, Mpeg_SVCD, 2.3e6, u"MPEG2;SVCD")}},
            {u"High definition",
             {disc(u"HD 1920 x 1080, 25 frames", hd1080, Mpeg_2, 25e6, u"MPEG2"),
              disc(u"HD 1280 x 720, 25 frames", hd720, Mpeg_2, 12e6, u"MPEG2"),
              disc(u"HDV 720p", hd720Ntsc, Mpeg_HDV1, 18.3e6, u"MPEG2;HDV"),
              disc(u"HDV 1080i", {{1440, 1080}, 25, 4.0 / 3, topFirst}, Mpeg_HDV2, 25e6, u"MPEG2;HDV")}}};
}

std::vector<TemplateFolder> MakeAvi(const ExportFileType& t) {
    const auto dv = [&](const char16_t* name, const Picture& picture) {
        return Make(t, name, picture, AviSettings(DvCompressor), u"DV");
    };
    return {{u"DV",
             {dv(u"DV PAL", {{720, 576}, 25, pal, bottomFirst}), dv(u"DV PAL widescreen", {{720, 576}, 25, palWide, 2}),
              dv(u"DV NTSC", {{720, 480}, 29.97, ntsc, bottomFirst}),
              dv(u"DV NTSC widescreen", {{720, 480}, 29.97, ntscWide, bottomFirst})}},
            {u"Other",
             {Make(t, u"Motion JPEG 1280 x 720", hd720, AviSettings(MjpegCompressor)),
              Make(t, u"MPEG-4 1280 x 720", hd720, AviSettings(Mpeg4Compressor)),
              Make(t, u"Uncompressed 1280 x 720", hd720, AviSettings(u""))}}};
}

std::vector<TemplateFolder> MakeWm(const ExportFileType& t) {
    const auto file = [&](const char16_t* name, const Picture& picture, int sound) {
        return Make(t, name, picture, WmSettings(picture, sound));
    };
    if (CString(t.type) == u"WMA") {
        return {
            {u"Sound",
             {file(u"High quality, 192 kbit/s", noPicture, 192'000), file(u"Small, 64 kbit/s", noPicture, 64'000)}}};
    }
    return {
        {u"Windows Media",
         {file(u"HD 1280 x 720, 25 frames", hd720, 160'000), file(u"640 x 480, 25 frames", {{640, 480}, 25}, 128'000),
          file(u"320 x 240, 25 frames", {{320, 240}, 25}, 64'000)}}};
}

std::vector<TemplateFolder> MakeWav(const ExportFileType& t) {
    const auto file = [&](const char16_t* name, std::int32_t rate, std::int32_t channels) {
        return Make(t, name, noPicture, {{GUID_OptionSamplingRate, rate}, {GUID_OptionChannels, channels}});
    };
    return {{u"Sound",
             {file(u"48 kHz stereo", 48'000, 2), file(u"CD, 44.1 kHz stereo", 44'100, 2),
              file(u"Speech, 22 kHz mono", 22'050, 1)}}};
}

} // namespace

std::span<const ExportFileType> GetExportFileTypes() {
    return fileTypes;
}

const ExportFileType* FindExportFileType(const CString& type) {
    const auto found = std::ranges::find_if(
        fileTypes, [&](const ExportFileType& candidate) { return type.CompareNoCase(candidate.type) == 0; });
    return found == std::end(fileTypes) ? nullptr : found;
}

std::vector<TemplateFolder> GetBuiltInTemplates(const ExportFileType& type) {
    switch (type.options) {
    case CExportOptions::Mp4:
        return MakeMp4(type);
    case CExportOptions::Mpeg:
        return MakeMpeg(type);
    case CExportOptions::Avi:
        return MakeAvi(type);
    case CExportOptions::Wav:
        return MakeWav(type);
    default:
        return MakeWm(type);
    }
}

CMediaTemplate MakeTemplateFor(const ExportFileType& type, const CVideoStreamInfo& film,
                               const CAudioStreamInfo& sound) {
    const CDIBFormat& format = film.GetDIBFormat();
    // Encoders halve the colours, so they want even sizes.
    const Picture picture{{format.GetWidth() & ~1, format.GetHeight() & ~1},
                          film.GetFrameRate(),
                          format.GetPixelAspectRatio(),
                          film.GetInterlacingType()};
    CString name;
    name.Format(u"As the film: %d x %d, %s frames", picture.size.cx, picture.size.cy, [rate = picture.rate] {
        CString text;
        text.Format(u"%.4g", rate);
        return text;
    }());
    const std::int32_t sampleRate = sound.GetPCMFormat().GetSampleRate();
    Settings settings;
    switch (type.options) {
    case CExportOptions::Mp4:
        settings = Mp4Settings(picture);
        break;
    case CExportOptions::Mpeg:
        settings = MpegSettings(Mpeg_2, GoodBitRate(picture, 3));
        break;
    case CExportOptions::Avi:
        settings = AviSettings(MjpegCompressor);
        break;
    case CExportOptions::Wav:
        name.Format(u"As the film: %d Hz", sampleRate);
        return Make(type, name, noPicture, {{GUID_OptionSamplingRate, sampleRate}});
    default:
        return Make(type, name, picture, WmSettings(CString(type.type) == u"WMA" ? noPicture : picture, 160'000));
    }
    settings.emplace_back(GUID_OptionSamplingRate, sampleRate);
    return Make(type, name, picture, settings);
}

} // namespace OrvanAV
