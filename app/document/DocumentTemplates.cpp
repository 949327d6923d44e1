#include "app/document/DocumentTemplates.h"

#include "app/document/AudioObjects.h"
#include "app/document/Film.h"
#include "app/document/VideoObjects.h"
#include "engine/foundation/PictureUtilities.h"
#include "engine/templates/TemplateChoice.h"
#include "platform/base/Path.h"
#include "platform/base/Translation.h"
#include "platform/common/AppUserFile.h"
#include "platform/common/FileName.h"
#include "ui/program/AppAttributesMgr.h"

using namespace OrvanAV;

namespace {

constexpr int SampleRate = 48'000;
constexpr struct {
    const char16_t* name;
    CSize size;
    double frameRate;
    double pixelAspect = 1;
    InterlaceType interlacing = Interlace_None;
} Formats[] = {
    {ListText(u"HD 1080p, 24 frames"), {1920, 1080}, 24},
    {ListText(u"HD 1080p, 25 frames"), {1920, 1080}, 25},
    {ListText(u"HD 1080p, 29.97 frames"), {1920, 1080}, 29.97},
    {ListText(u"HD 1080p, 30 frames"), {1920, 1080}, 30},
    {ListText(u"HD 1080p, 50 frames"), {1920, 1080}, 50},
    {ListText(u"HD 1080p, 59.94 frames"), {1920, 1080}, 59.94},
    {ListText(u"HD 1080p, 60 frames"), {1920, 1080}, 60},
    {ListText(u"HD 720p, 25 frames"), {1280, 720}, 25},
    {ListText(u"HD 720p, 29.97 frames"), {1280, 720}, 29.97},
    {ListText(u"Upright HD, 25 frames"), {1080, 1920}, 25},
    {ListText(u"Upright HD, 30 frames"), {1080, 1920}, 30},
    {ListText(u"4K, 25 frames"), {3840, 2160}, 25},
    {ListText(u"4K, 29.97 frames"), {3840, 2160}, 29.97},
    {ListText(u"4K, 30 frames"), {3840, 2160}, 30},
    {ListText(u"PAL DVD"), {720, 576}, 25, PixelAspect::Pal, Interlace_BottomFirst},
    {ListText(u"PAL DVD Widescreen"), {720, 576}, 25, PixelAspect::PalWide, Interlace_BottomFirst},
    {ListText(u"NTSC DVD"), {720, 480}, 29.97, PixelAspect::Ntsc, Interlace_BottomFirst},
    {ListText(u"NTSC DVD Widescreen"), {720, 480}, 29.97, PixelAspect::NtscWide, Interlace_BottomFirst},
};

std::unique_ptr<CMediaTemplates> CreateOwnTemplates() {
    auto templates = std::make_unique<CMediaTemplates>();
    for (const auto& format : Formats) {
        CVideoStreamInfo video;
        video.GetDIBFormat().SetFrameSize(format.size);
        video.GetDIBFormat().SetPixelAspectRatio(format.pixelAspect);
        video.SetFrameRate(format.frameRate);
        video.SetInterlacingType(format.interlacing);
        const CAudioStreamInfo audio{CPCMFormat(SampleRate)};
        templates->AddNewTemplate(CMTStreamInfo::CreateTemplate(format.name, video, audio))->SetCustomTemplate(false);
    }
    return templates;
}

CString GetPath() {
    CString path;
    OCAppUserFile::Instance().GetUserRegFile(u"Settings", u"DocSettings", path);
    return path;
}

CString GetDefaultName() {
    return GetAppAttributesMgr().GetString(u"Default Document Template");
}

// False: the user's default is not there.
bool ReadDefaultTemplate(CVideoStreamInfo& video, CAudioStreamInfo& audio) {
    if (GetDefaultName().IsEmpty()) {
        return false;
    }
    CPersistentMediaTemplates templates;
    LoadDocumentTemplates(templates);
    const CMediaTemplate* const chosen =
        CMediaTemplateVisitorGetTemplateFromName::StaticGetTemplate(templates.GetMediaTemplates(), GetDefaultName());
    if (chosen) {
        ReadDocumentTemplate(*chosen, video, audio);
    }
    return chosen != nullptr;
}

} // namespace

bool LoadDocumentTemplates(CPersistentMediaTemplates& templates) {
    return templates.LoadTemplates(GetPath(), CreateOwnTemplates());
}

bool SaveDocumentTemplates(CPersistentMediaTemplates& templates) {
    return templates.SaveTemplates(GetPath());
}

void ReadDocumentTemplate(const CMediaTemplate& from, CVideoStreamInfo& video, CAudioStreamInfo& audio) {
    CMTStreamInfo::GetStreamSettings(from, video, audio);
    LimitProjectFormats(video, audio);
}

CSize LimitFrameSize(const CSize& size) {
    constexpr int Least = 16, Most = 4096;
    const double factor = std::min(1.0, static_cast<double>(Most) / std::max(size.cx, size.cy));
    const auto side = [&](int length) {
        return factor < 1 ? std::max(2 * static_cast<int>(std::lround(length * factor / 2)), Least)
                          : std::max(length, Least);
    };
    return {side(size.cx), side(size.cy)};
}

void LimitProjectFormats(CVideoStreamInfo& video, CAudioStreamInfo& audio) {
    const auto limit = [](double value, double least, double most) {
        return value >= least ? std::min(value, most) : least;
    };
    CDIBFormat& frame = video.GetDIBFormat();
    frame.SetFrameSize(LimitFrameSize(frame.GetFrameSize()));
    frame.SetPixelAspectRatio(limit(frame.GetPixelAspectRatio(), 0.25, 4));
    video.SetFrameRate(limit(video.GetFrameRate(), 1, 120));
    video.SetInterlacingType(std::clamp(video.GetInterlacingType(), Interlace_None, Interlace_BottomFirst));
    audio.GetPCMFormat().SetSampleRate(std::clamp(audio.GetPCMFormat().GetSampleRate(), 8000, 192'000));
}

bool IsDefaultDocumentTemplateWide() {
    CVideoStreamInfo video;
    CAudioStreamInfo audio;
    return ReadDefaultTemplate(video, audio) &&
           video.GetDIBFormat().GetSquareWidth() > 1.5 * video.GetDIBFormat().GetHeight();
}

void ApplyDefaultDocumentTemplate(Film& film) {
    CVideoStreamInfo video = *film.timeline->GetVideoMaster()->GetStreamInfo();
    CAudioStreamInfo audio = *film.timeline->GetAudioMaster()->GetStreamInfo();
    if (ReadDefaultTemplate(video, audio)) {
        film.timeline->GetVideoMaster()->SetStreamInfo(video);
        film.timeline->GetAudioMaster()->SetStreamInfo(audio);
        film.settingsTemplate = GetDefaultName();
    }
}
