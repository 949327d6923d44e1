#include "engine/templates/TemplateChoice.h"

#include "engine/templates/OptionIds.h"
#include "engine/templates/TemplateInterpreters.h"
#include "platform/media/WmProfile.h"

#include <cmath>

namespace OrvanAV {

namespace {

using Settings = std::initializer_list<std::pair<GUID, CGraphOptions::Value>>;

Kernel::CPtr<CGraphOptions> MakeOptions(Settings settings) {
    const Kernel::CPtr<CGraphOptions> options(new CGraphOptions);
    for (const auto& [id, value] : settings) {
        options->RegisterOption(id, {.value = value});
    }
    return options;
}

Kernel::CPtr<CGraphOptions> MakeStreamOptions(const CSize& size, double rate, double pixelAspect, std::int32_t fields,
                                              std::int32_t sampleRate) {
    return MakeOptions({{GUID_OptionVideoExport, false},
                        {GUID_OptionSize, size},
                        {GUID_OptionFramerate, rate},
                        {GUID_OptionPixelAspectRatio, pixelAspect},
                        {GUID_OptionInterlacing, fields},
                        {GUID_OptionAudioExport, false},
                        {GUID_OptionChannels, 0},
                        {GUID_OptionSamplingRate, sampleRate},
                        {GUID_OptionBitdepth, 0}});
}

Kernel::CPtr<CGraphOptions> MakeStreamOptions(const CVideoStreamInfo& video, const CAudioStreamInfo& audio) {
    const CDIBFormat& picture = video.GetDIBFormat();
    return MakeStreamOptions(picture.GetFrameSize(), video.GetFrameRate(), picture.GetPixelAspectRatio(),
                             video.GetInterlacingType(), audio.GetPCMFormat().GetSampleRate());
}

CMediaTemplateVisitorInterpreter StreamInterpreter(CGraphOptions& options) {
    return {{.videoStream = CMTInterpreterVideoStream, .audioStream = CMTInterpreterAudioStream}, options};
}

// Windows Media has size and rate in its profile.
Kernel::CPtr<CGraphOptions> ReadWindowsMedia(const CMediaTemplate& from) {
    const Kernel::CPtr<CGraphOptions> options = MakeStreamOptions({320, 240}, 25, 0, 0, 44'100);
    options->RegisterOption(GUID_OptionWindowsMediaProfile, {.value = CString()});
    CMediaTemplateVisitorWmv(*options).Read(from);
    WmProfile profile;
    if (profile.FromXml(options->GetOr(GUID_OptionWindowsMediaProfile, CString())) && profile.HasVideo()) {
        options->Set(GUID_OptionSize, profile.size);
        options->Set(GUID_OptionFramerate, profile.frameRate);
        if (profile.pixelAspect > 0) {
            options->Set(GUID_OptionPixelAspectRatio, profile.pixelAspect);
        }
        if (profile.fields != 0) {
            options->Set(GUID_OptionInterlacing, profile.fields);
        }
    }
    return options;
}

} // namespace

// --- Films -----------------------------------------------------------------------------------------------------------
void CMTStreamInfo::GetStreamSettings(const CMediaTemplate& from, CVideoStreamInfo& video, CAudioStreamInfo& audio) {
    Kernel::CPtr<CGraphOptions> options;
    if (from.GetType().CompareNoCase(u"WMV") == 0 || from.GetType().CompareNoCase(u"WMA") == 0) {
        options = ReadWindowsMedia(from);
    } else {
        options = MakeStreamOptions({}, 0, 0, 0, 0);
        StreamInterpreter(*options).Read(from);
    }
    video.SetFrameRate(options->GetOr(GUID_OptionFramerate, 0.0));
    video.SetInterlacingType(static_cast<InterlaceType>(options->GetOr(GUID_OptionInterlacing, 0)));
    video.GetDIBFormat().SetFrameSize(options->GetOr(GUID_OptionSize, CSize()));
    video.GetDIBFormat().SetPixelAspectRatio(options->GetOr(GUID_OptionPixelAspectRatio, 0.0));
    audio.GetPCMFormat().SetSampleRate(options->GetOr(GUID_OptionSamplingRate, 0));
}

void CMTStreamInfo::SetStreamSettings(const CVideoStreamInfo& video, const CAudioStreamInfo& audio,
                                      CMediaTemplate& into) {
    StreamInterpreter(*MakeStreamOptions(video, audio)).Write(into);
}

std::unique_ptr<CMediaTemplate> CMTStreamInfo::CreateTemplate(const CString& name, const CVideoStreamInfo& video,
                                                              const CAudioStreamInfo& audio) {
    return StreamInterpreter(*MakeStreamOptions(video, audio)).Create(name);
}

bool CompareMediaTemplateFormats(const CMediaTemplate& candidate, const CVideoStreamInfo& video,
                                 const CAudioStreamInfo& audio, FrameAspectRatio shape, int& score) {
    CVideoStreamInfo itsVideo;
    CAudioStreamInfo itsAudio;
    CMTStreamInfo::GetStreamSettings(candidate, itsVideo, itsAudio);
    const CDIBFormat &its = itsVideo.GetDIBFormat(), &wanted = video.GetDIBFormat();
    const auto isNear = [](double a, double b) { return std::fabs(a - b) <= 0.001; };
    const bool isSameSize = its.GetFrameSize() == wanted.GetFrameSize();
    const int same = isSameSize + isNear(itsVideo.GetFrameRate(), video.GetFrameRate()) +
                     isNear(its.GetPixelAspectRatio(), wanted.GetPixelAspectRatio()) +
                     (itsVideo.GetInterlacingType() == video.GetInterlacingType()) +
                     (itsAudio.GetPCMFormat().GetSampleRate() == audio.GetPCMFormat().GetSampleRate());
    const bool enlarges = !isSameSize && wanted.GetSquareWidth() < its.GetSquareWidth();
    const bool isSameShape = shape != Aspect_Other && GetFrameAspectRatio(its) == shape;
    score = same + isSameShape - enlarges;
    return same == 5;
}

const CMediaTemplate* CMTStreamInfoMatch::MatchTemplate(const CMediaTemplates* set, const CVideoStreamInfo& video,
                                                        const CAudioStreamInfo& audio, const CMediaTemplate* start,
                                                        bool exactOnly) const {
    const FrameAspectRatio shape = GetFrameAspectRatio(video.GetDIBFormat());
    const CMediaTemplate* nearest = nullptr;
    int best = -1;
    for (const CMediaTemplate* const candidate : List(set)) {
        int score = 0;
        if (start) {
            start = candidate == start ? nullptr : start;
        } else if (CompareMediaTemplateFormats(*candidate, video, audio, shape, score)) {
            return candidate;
        }
        if (!exactOnly && score > best) {
            nearest = candidate;
            best = score;
        }
    }
    return nearest;
}

CMediaTemplate* CMTStreamInfoMatch::MatchTemplate(CMediaTemplates* set, const CVideoStreamInfo& video,
                                                  const CAudioStreamInfo& audio, const CMediaTemplate* start,
                                                  bool exactOnly) const {
    return const_cast<CMediaTemplate*>(
        MatchTemplate(static_cast<const CMediaTemplates*>(set), video, audio, start, exactOnly));
}

// --- Discs -----------------------------------------------------------------------------------------------------------
CMTBurningInfo CMTBurningInfo::GetInfo(const CMediaTemplate& from) {
    const Kernel::CPtr<CGraphOptions> options =
        MakeOptions({{GUID_OptionMpgType, 0}, {GUID_OptionVideoStandard, 0}, {GUID_OptionPixelAspectRatio, 0.0}});
    CMediaTemplateVisitorInterpreter({.videoStream = CMTInterpreterVideoStreamMpg}, *options).Read(from);
    return {static_cast<OrvanMpegType>(options->GetOr(GUID_OptionMpgType, 0)),
            static_cast<OrvanAnalogVideoStandardOutput>(options->GetOr(GUID_OptionVideoStandard, 0)),
            options->GetOr(GUID_OptionPixelAspectRatio, 0.0)};
}

const CMediaTemplate* CMatchBurningMediaTemplate::MatchTemplate(const CMediaTemplates* set, OrvanMpegType disc,
                                                                OrvanAnalogVideoStandardOutput standard, bool isWide,
                                                                const CMediaTemplate* start, bool skipCustom) const {
    if (disc != Mpeg_VCD && disc != Mpeg_SVCD && disc != Mpeg_DVD) {
        return nullptr;
    }
    const int medium = disc == Mpeg_VCD ? OutputMedia_VCD : disc == Mpeg_SVCD ? OutputMedia_SVCD : OutputMedia_DVD;
    const tagVideoRender* const render =
        GetStandardVideoRender(standard, static_cast<OrvanOutputMediaId>(medium + isWide));
    if (!render) {
        return nullptr;
    }
    for (const CMediaTemplate* const candidate : List(set)) {
        if (start) {
            start = candidate == start ? nullptr : start;
        } else if (!skipCustom || !candidate->IsCustomTemplate()) {
            const CMTBurningInfo info = CMTBurningInfo::GetInfo(*candidate);
            if (info.type == disc && info.standard == standard &&
                std::fabs(info.pixelAspect - render->pixelAspect) <= 0.0001) {
                return candidate;
            }
        }
    }
    return nullptr;
}

} // namespace OrvanAV
