#include "engine/exporting/ShippedTemplates.h"

#include "engine/templates/OptionIds.h"
#include "engine/templates/TemplateInterpreters.h"
#include "platform/base/Translation.h"
#include "platform/media/Components.h"
#include "platform/media/WmProfile.h"

#include <algorithm>
#include <cmath>

namespace OrvanAV {

namespace {

struct Picture {
    CSize size;
    double rate; // 0: there are no pictures
    double pixelAspect = 1;
    std::int32_t fields = Interlace_None;
};
using Settings = std::vector<std::pair<GUID, CGraphOptions::Value>>;

const Picture noPicture{{}, 0};
constexpr OrvanAnalogVideoStandardOutput Standards[] = {VideoStandard_PAL, VideoStandard_NTSC};
constexpr double TelevisionRates[] = {25, 29.97};

Picture PictureOf(OrvanAnalogVideoStandardOutput standard, int medium, InterlaceType fields) {
    const tagVideoRender& render = *GetStandardVideoRender(standard, static_cast<OrvanOutputMediaId>(medium));
    return {{render.width, render.height}, render.frameRate, render.pixelAspect, fields};
}

CString NameOf(const char16_t* beginning, const Picture& picture) {
    CString name;
    name.Format(u"%s%d x %d, %g frames", beginning, picture.size.cx, picture.size.cy, picture.rate);
    return name;
}

CString NameOf(const CString& medium, OrvanAnalogVideoStandardOutput standard, bool isWide) {
    return medium + u" " + videoStandardNames.GetName(standard) + (isWide ? u" widescreen" : u"");
}

std::unique_ptr<CMediaTemplate> Make(const CExportFileTypeInfo& type, const CString& name, const Picture& picture,
                                     const Settings& settings) {
    const Kernel::CPtr<CExportOptions> options = CExportOptions::Create(type.GetOptionsType());
    options->Set(GUID_OptionVideoExport, picture.rate > 0);
    options->Set(GUID_OptionAudioExport, true);
    options->Set(GUID_OptionSize, picture.size);
    options->Set(GUID_OptionFramerate, picture.rate);
    options->Set(GUID_OptionPixelAspectRatio, picture.pixelAspect);
    options->Set(GUID_OptionInterlacing, picture.fields);
    options->Set(GUID_OptionVideoStandard, VideoStandard_None);
    options->Set(GUID_OptionSamplingRate, 48'000);
    options->Set(GUID_OptionBitdepth, 16);
    options->Set(GUID_OptionChannels, 2);
    for (const auto& [id, value] : settings) {
        options->Set(id, value);
    }
    std::unique_ptr<CMediaTemplate> made = CMediaTemplateVisitorFile(type.GetOptionsType(), *options).Create(name);
    made->SetType(type.GetType());
    made->SetCustomTemplate(false);
    return made;
}

// --- The settings of each type ---------------------------------------------------------------------------------------
// Bits a second that look good: more for more pixels, fewer for each of them in large pictures.
double GoodBitRate(const Picture& picture, double perPixel) {
    const double pixels = static_cast<double>(picture.size.cx) * picture.size.cy;
    return std::max(std::round(perPixel * std::pow(pixels, 0.85) * std::sqrt(picture.rate * 25) / 1e5), 2.0) * 1e5;
}

Settings Mp4Settings(const Picture& picture) {
    const double rate = GoodBitRate(picture, 1.6);
    return {{GUID_OptionProfile, H264_High},
            {GUID_OptionVideoBitrateType, Bitrate_Variable},
            {GUID_OptionVideoBitrate, rate},
            {GUID_OptionMaxBitrate, 1.5 * rate},
            {GUID_OptionMp4KeyFrameInterval, static_cast<std::int32_t>(std::lround(2 * picture.rate))},
            {GUID_OptionAudioBitrate, 192'000}};
}

Settings PlayerSettings(OrvanMP4Type type, double rate) { // what small players can decode
    constexpr OrvanH264Level Level3 = 8;
    return {{GUID_OptionMP4Type, type},           {GUID_OptionProfile, type == MP4_PSP ? H264_Main : H264_Baseline},
            {GUID_OptionLevel, Level3},           {GUID_OptionVideoBitrate, rate},
            {GUID_OptionMaxBitrate, 1.25 * rate}, {GUID_OptionVideoBitrateType, Bitrate_Variable},
            {GUID_OptionMp4KeyFrameInterval, 50}, {GUID_OptionAudioBitrate, 128'000}};
}

Settings MpegSettings(OrvanMpegType type, double rate, OrvanAnalogVideoStandardOutput standard = VideoStandard_None) {
    std::int32_t audioType = 0, sampleRate = 0;
    double audioRate = 0;
    DX::Mpg::GetAudioTypes(type, standard, audioType);
    DX::Mpg::GetAudioBitrates(type, audioType, 2, audioRate);
    DX::Mpg::GetAudioSampleRates(type, audioType, sampleRate);
    const BitrateRange allowed = DX::Mpg::GetVideoBitrates(type);
    return {{GUID_OptionMpgType, type},
            {GUID_OptionMuxMpgType, type},
            {GUID_OptionVideoStandard, standard},
            {GUID_OptionVideoBitrateType, type == Mpeg_VCD ? Bitrate_Constant : Bitrate_Variable},
            {GUID_OptionVideoBitrate, std::min<double>(rate, allowed.max)},
            {GUID_OptionMaxBitrate, std::min<double>(1.25 * rate, allowed.max)},
            {GUID_OptionMpgAudioType, audioType},
            {GUID_OptionAudioBitrate, audioRate},
            {GUID_OptionSamplingRate, type == Mpeg_2 ? 48'000 : sampleRate}};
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
    return {{GUID_OptionVideoCompressor, CString(compressor)},
            {GUID_OptionVideoQuality, 0.9},
            {GUID_OptionCompatibleAvi, true},
            {GUID_OptionInterleaveRate, 1'000}};
}

Settings MovSettings(const Picture& picture, const char16_t* compressor) {
    const bool isSmall = CString(compressor) == H264Compressor;
    return {{GUID_OptionVideoCompressor, CString(compressor)},
            {GUID_OptionAudioCompressor, CString(isSmall ? AacCompressor : u"")},
            {GUID_OptionAudioAverageBitrate, isSmall ? 256'000 : 0},
            {GUID_OptionVideoQuality, 0.95},
            {GUID_OptionVideoBitrate, static_cast<std::int32_t>(2 * GoodBitRate(picture, 1.6))}, // to be edited on
            {GUID_OptionMovKeyFrameInterval, static_cast<std::int32_t>(std::lround(picture.rate / 2))}};
}

// --- The sets --------------------------------------------------------------------------------------------------------
class SetMaker {
public:
    explicit SetMaker(const CExportFileTypeInfo& type) : m_type(type) {
        m_set->SetName(type.GetType());
        m_set->SetFileExtension(type.GetFileExtension());
        m_set->SetFileDescription(type.GetFileDescription());
    }

    std::unique_ptr<CMediaTemplates> MakeSet() && {
        switch (m_type.GetOptionsType()) {
        case CExportOptions::Mp4:
            AddMp4();
            break;
        case CExportOptions::Mpeg:
            AddDiscs();
            AddMpeg();
            break;
        case CExportOptions::Avi:
            AddAvi();
            break;
        case CExportOptions::Wav:
            AddWav();
            break;
        case CExportOptions::QuickTime:
            AddMov();
            break;
        case CExportOptions::ImageList:
            AddSizes(u"", {{1920, 1080}, {1280, 720}}, [](const Picture&) { return Settings(); });
            break;
        case CExportOptions::WindowsMediaVideo:
        case CExportOptions::WindowsMediaAudio:
            if (m_type.HasVideo()) {
                AddWmv();
            } else {
                AddWma();
            }
        }
        return std::move(m_set);
    }

private:
    void BeginFolder(const CString& name) { m_folder = m_set->Add(std::make_unique<CMediaTemplateFolder>(name)); }
    CMediaTemplate* Add(const CString& name, const Picture& picture, const Settings& settings) {
        return m_set->AddNewTemplate(Make(m_type, name, picture, settings), m_folder);
    }
    // One for each size at each rate of television.
    template<class MakeSettings>
    void AddSizes(const char16_t* name, std::initializer_list<CSize> sizes, MakeSettings settings,
                  const char16_t* category = u"") {
        for (const CSize& size : sizes) {
            for (const double rate : TelevisionRates) {
                const Picture picture{size, rate};
                CMediaTemplate* const added = Add(NameOf(name, picture), picture, settings(picture));
                if (*category) {
                    added->SetCategory(category);
                }
            }
        }
    }

    // For usual and wide films; those in a high quality are found by their category.
    void AddPlayer(OrvanMP4Type type, CSize usual, CSize wide, double rate) {
        for (const std::size_t standard : {0, 1}) {
            for (const bool isWide : {false, true}) {
                const CString name = NameOf(mp4TypeNames.GetName(type), Standards[standard], isWide);
                const CSize small(320, isWide ? 180 : 240);
                Settings settings = PlayerSettings(type, rate);
                settings.emplace_back(GUID_OptionVideoStandard, Standards[standard]);
                CMediaTemplate* const high =
                    Add(name + u", high quality", {isWide ? wide : usual, TelevisionRates[standard]}, settings);
                high->SetCategory(high->GetCategory() + u";HIGH");
                settings.emplace_back(GUID_OptionVideoBitrate, rate / 2);
                Add(name, {small, TelevisionRates[standard]}, settings);
            }
        }
    }

    void AddMp4() {
        BeginFolder(u"High definition");
        AddSizes(u"HD ", {{1920, 1080}, {1280, 720}}, Mp4Settings);
        BeginFolder(u"Small files");
        AddSizes(u"Wide ", {{854, 480}}, Mp4Settings);
        AddSizes(u"", {{640, 480}}, Mp4Settings);
        BeginFolder(u"iPod");
        AddPlayer(MP4_iPod, {640, 480}, {640, 360}, 1.5e6);
        BeginFolder(u"PSP");
        AddPlayer(MP4_PSP, {352, 264}, {480, 270}, 1e6);
    }

    void AddDisc(OrvanMpegType type, OrvanOutputMediaId medium, InterlaceType fields, double rate) {
        for (const OrvanAnalogVideoStandardOutput standard : Standards) {
            for (const bool isWide : {false, true}) {
                Add(NameOf(mpegTypeNames.GetName(type), standard, isWide), PictureOf(standard, medium + isWide, fields),
                    MpegSettings(type, rate, standard));
            }
        }
    }
    void AddDiscs() {
        BeginFolder(u"DVD");
        AddDisc(Mpeg_DVD, OutputMedia_DVD, Interlace_TopFirst, 6e6);
        BeginFolder(u"Video CD");
        AddDisc(Mpeg_VCD, OutputMedia_VCD, Interlace_None, 1.15e6);
        AddDisc(Mpeg_SVCD, OutputMedia_SVCD, Interlace_TopFirst, 2.3e6);
    }

    void AddMpeg() {
        const auto generic = [](OrvanMpegType type) {
            return [=](const Picture& picture) { return MpegSettings(type, GoodBitRate(picture, 4)); };
        };
        BeginFolder(u"High definition");
        AddSizes(u"HD ", {{1920, 1080}, {1280, 720}}, generic(Mpeg_2));
        BeginFolder(u"HDV");
        for (const OrvanAnalogVideoStandardOutput standard : Standards) {
            Add(NameOf(u"HDV 720p", standard, false), PictureOf(standard, OutputMedia_HD720, Interlace_None),
                MpegSettings(Mpeg_HDV1, 18.3e6));
            Add(NameOf(u"HDV 1080i", standard, false), PictureOf(standard, OutputMedia_HD1080, Interlace_TopFirst),
                MpegSettings(Mpeg_HDV2, 25e6));
        }
        BeginFolder(u"MPEG-1");
        AddSizes(u"MPEG-1 ", {{640, 360}, {320, 240}}, generic(Mpeg_1));
    }

    void AddAvi() {
        BeginFolder(u"DV");
        for (const OrvanAnalogVideoStandardOutput standard : Standards) {
            for (const bool isWide : {false, true}) {
                const Picture picture = PictureOf(standard, OutputMedia_DV + isWide, Interlace_BottomFirst);
                Add(NameOf(u"DV", standard, isWide), picture, AviSettings(DvCompressor))->SetCategory(u"DV");
            }
        }
        BeginFolder(u"Other");
        const Picture picture{{1280, 720}, 25};
        Add(u"Motion JPEG 1280 x 720", picture, AviSettings(MjpegCompressor));
        Add(u"MPEG-4 1280 x 720", picture, AviSettings(Mpeg4Compressor));
        Add(u"Uncompressed 1280 x 720", picture, AviSettings(u""));
    }

    void AddMov() {
        const auto with = [](const char16_t* compressor) {
            return [=](const Picture& picture) { return MovSettings(picture, compressor); };
        };
        BeginFolder(u"Small files");
        AddSizes(u"H.264 ", {{1920, 1080}, {1280, 720}}, with(H264Compressor));
        BeginFolder(u"Easy to edit");
        AddSizes(u"Motion JPEG ", {{1920, 1080}, {1280, 720}}, with(MjpegCompressor));
    }

    void AddWmv() {
        const auto settings = [](const Picture& picture) { return WmSettings(picture, 128'000); };
        AddSizes(u"HD ", {{1280, 720}}, settings);
        AddSizes(u"", {{640, 480}, {320, 240}}, settings);
        BeginFolder(u"YouTube");
        AddSizes(u"YouTube high ", {{1280, 720}, {960, 720}}, settings, u"YOUTUBE;HIGH");
        AddSizes(u"YouTube low ", {{640, 360}, {480, 360}}, settings, u"YOUTUBE;LOW");
    }

    void AddWma() {
        Add(u"High quality, 192 kbit/s", noPicture, WmSettings(noPicture, 192'000));
        Add(u"Small, 64 kbit/s", noPicture, WmSettings(noPicture, 64'000));
    }

    void AddWav() {
        Add(u"48 kHz stereo", noPicture, {});
        Add(u"CD, 44.1 kHz stereo", noPicture, {{GUID_OptionSamplingRate, 44'100}});
        Add(u"Speech, 22 kHz mono", noPicture, {{GUID_OptionSamplingRate, 22'050}, {GUID_OptionChannels, 1}});
    }

    const CExportFileTypeInfo& m_type;
    std::unique_ptr<CMediaTemplates> m_set = std::make_unique<CMediaTemplates>();
    CMediaTemplateFolder* m_folder = nullptr; // that is being filled
};

} // namespace

std::unique_ptr<CMediaTemplates> CreateShippedTemplates(const CExportFileTypeInfo& type) {
    return SetMaker(type).MakeSet();
}

std::unique_ptr<CMediaTemplate> CreateProjectTemplate(const CExportFileTypeInfo& type, const CVideoStreamInfo& video,
                                                      const CAudioStreamInfo& audio) {
    const CString name = ListText(u"Same as the project");
    const CDIBFormat& format = video.GetDIBFormat();
    // Encoders halve the colours, so they want even sizes.
    const Picture picture{{format.GetWidth() & ~1, format.GetHeight() & ~1},
                          video.GetFrameRate(),
                          format.GetPixelAspectRatio(),
                          video.GetInterlacingType()};
    const CSize square(static_cast<int>(std::lround(format.GetSquareWidth())), format.GetHeight());
    const Picture forScreens{picture.size, picture.rate, picture.pixelAspect}; // which would show fields as combs
    const auto withSampleRate = [rate = audio.GetPCMFormat().GetSampleRate()](Settings settings) {
        settings.emplace_back(GUID_OptionSamplingRate, rate);
        return settings;
    };
    const auto isItsRate = [&](double rate) { return std::fabs(rate - picture.rate) < 0.001; };
    switch (type.GetOptionsType()) {
    case CExportOptions::Mp4:
        return Make(type, name, forScreens, withSampleRate(Mp4Settings(picture)));
    case CExportOptions::Mpeg:
        return std::ranges::any_of(DX::Mpg::GetFrameRates(), isItsRate)
                   ? Make(type, name, picture, MpegSettings(Mpeg_2, GoodBitRate(picture, 4)))
                   : nullptr;
    case CExportOptions::Avi:
        return Make(type, name, forScreens, withSampleRate(AviSettings(MjpegCompressor)));
    case CExportOptions::QuickTime:
        return Make(type, name, forScreens, withSampleRate(MovSettings(picture, H264Compressor)));
    case CExportOptions::ImageList:
        return Make(type, name, {square, picture.rate}, {});
    case CExportOptions::Wav:
        return Make(type, name, noPicture, withSampleRate({}));
    case CExportOptions::WindowsMediaVideo:
    case CExportOptions::WindowsMediaAudio:
        return type.HasVideo() ? Make(type, name, forScreens, WmSettings(picture, 160'000)) : nullptr;
    }
    return nullptr;
}

} // namespace OrvanAV
