#include "app/document/ImportXml.h"

#include "app/document/DocumentEngine.h"
#include "app/document/DrawObjects.h"
#include "app/document/EnvelopeKinds.h"
#include "app/document/FilmUpgrades.h"
#include "app/document/KestravaDoc.h"
#include "app/document/MediaPaths.h"
#include "engine/effects/ColourParams.h"
#include "engine/foundation/TimeText.h"
#include "platform/common/FileName.h"
#include "platform/common/ReadWhole.h"
#include "platform/common/XMLUtils.h"

#include <cstdio>
#include <pugixml.hpp>

using namespace OrvanAV;
using namespace Timeline;
using OCXMLUtils::CAttributeMap;

namespace {

constexpr std::string_view Header = R"(<OrvanXML version="1.0">)";
constexpr UINT AudioTrackText = 231, VideoTrackText = 232;

// A file of the first version was always complete: what is missing or unreadable ends the import.
struct Refused {};

pugi::xml_node Required(const pugi::xml_node& node, const char* name) {
    if (!OCXMLUtils::ValidateNodeName(node, name)) {
        throw Refused();
    }
    return node;
}

pugi::xml_node FindMember(const pugi::xml_node& clip, const char* name) {
    pugi::xml_node member = clip.first_child();
    while (OCXMLUtils::ValidateNodeName(member, "member") &&
           std::string_view(member.attribute("name").value()) != name) {
        member = member.next_sibling();
    }
    return OCXMLUtils::ValidateNodeName(member, "member") ? member : pugi::xml_node();
}

CTPos ReadTime(const CAttributeMap& attributes, const char* name) {
    bool understood = false;
    return UI::StringToTPos(attributes.GetString(name), understood);
}

// --- Streams ---------------------------------------------------------------------------------------------------------
CVideoStreamInfo ReadVideoStreamInfo(const pugi::xml_node& element) {
    const CAttributeMap attributes(Required(element, "videostreaminfo"));
    int width = 0, height = 0;
    if (std::sscanf(attributes.GetString("FrameSize", u"(0, 0)").ToUtf8().c_str(), "(%d, %d)", &width, &height) != 2) {
        throw Refused();
    }
    CDIBFormat format(CSize(width, height));
    format.SetPixelAspectRatio(attributes.GetDouble("PixelAspectRatio", 1));
    CVideoStreamInfo stream;
    stream.SetDIBFormat(format);
    stream.SetFrameRate(attributes.GetDouble("FrameRate", 1));
    stream.SetSampleCount(
        static_cast<std::int32_t>(ReadTime(attributes, "Duration").GetSamplesAtRate(stream.GetFrameRate())));
    const CString fields = attributes.GetString("InterlacingType");
    stream.SetInterlacingType(fields == u"TopFirst"      ? Interlace_TopFirst
                              : fields == u"BottomFirst" ? Interlace_BottomFirst
                                                         : Interlace_None);
    return stream;
}

CAudioStreamInfo ReadAudioStreamInfo(const pugi::xml_node& element) {
    const CAttributeMap attributes(Required(element, "audiostreaminfo"));
    CAudioStreamInfo stream(CPCMFormat(attributes.GetLong("SampleRate", 44'100),
                                       attributes.GetLong("BitsPerSample", 16), attributes.GetLong("Channels", 2)));
    stream.SetSampleCount(static_cast<std::int32_t>(
        ReadTime(attributes, "Duration").GetSamplesAtRate(stream.GetPCMFormat().GetSampleRate())));
    return stream;
}

// --- Clips -----------------------------------------------------------------------------------------------------------
void ReadFileSource(const pugi::xml_node& element, CFileSource& source) {
    const CAttributeMap attributes(element);
    source.SetFile(Resolve(attributes.GetString("FilenamePersistant")), attributes.GetLong("StreamIndex"));
    source.SetRepeatMode(attributes.GetBool("RepeatMode") ? CFileSource::RepeatStatic : CFileSource::RepeatLoop);
}

void ReadMediaRange(const pugi::xml_node& element, CFileSource& source) {
    const CAttributeMap attributes(element);
    source.SetMediaRange({ReadTime(attributes, "InPoint"), ReadTime(attributes, "OutPoint")}, false);
    source.SetMediaStart(source.GetMediaRange(false).GetLeft());
}

void ReadTimeObject(const pugi::xml_node& element, CSource& clip) {
    const CAttributeMap attributes(element);
    clip.SetRange({ReadTime(attributes, "StartPoint"), ReadTime(attributes, "StopPoint")});
    clip.SetName(attributes.GetString("Name"));
    clip.SetLinkID(attributes.GetLong("LinkId", CSource::NotLinked));
    if (const pugi::xml_node member = FindMember(element, "Transform")) {
        const CAttributeMap transform(member);
        clip.SetTimeMap(
            {transform.GetDouble("Scale", 1), CTDur(Seconds(transform.GetDouble("Translate") * 1e-7)).GetSamples()});
    }
}

// A fade in, the level of the clip, a fade out.
void BuildLevelEnvelope(Timeline::CNodeEnvelope& envelope, const CAttributeMap& attributes, const CTRange& clip,
                        double start, double main, double end) {
    const CTDur in(ReadTime(attributes, "InTime")), out(ReadTime(attributes, "OutTime"));
    envelope.RemoveAllKeys();
    if (in != 0) {
        envelope.GetFunction().AddKey(clip.GetLeft(), start);
    }
    envelope.GetFunction().AddKey(clip.GetLeft() + in, main);
    if (out != 0) {
        envelope.GetFunction().AddKey(clip.GetRight() - out, main);
        envelope.GetFunction().AddKey(clip.GetRight(), end);
    }
}

std::unique_ptr<CVideoSource> ReadVideoFile(const pugi::xml_node& element) {
    auto clip = std::make_unique<CVideoFileSource>();
    ReadFileSource(element, *clip);
    CVideoStreamInfo stream =
        ReadVideoStreamInfo(Required(FindMember(element, "VideoStreamInfo"), "member").first_child());
    int index = -1;
    const auto file =
        GetFileFormats(GetOpenDocument() ? GetOpenDocument()->GetRenderEngine() : nullptr, clip->GetFileName());
    if (const CVideoStreamInfo* const found = file ? file->GetPrimaryVideo(&index) : nullptr) {
        const CVideoStreamInfo chosen = std::exchange(stream, *found);
        stream.GetDIBFormat().SetPixelAspectRatio(chosen.GetDIBFormat().GetPixelAspectRatio());
        stream.SetInterlacingType(chosen.GetInterlacingType());
        clip->SetFile(clip->GetFileName(), index);
    }
    clip->SetStreamInfo(stream);
    if (clip->HasTimedStream()) {
        ReadMediaRange(element, *clip);
    }
    return clip;
}

std::unique_ptr<CVideoSource> ReadMadePicture(const char* paramsClass, const CString& kindName) {
    const std::unique_ptr<CKeyframeEnvelope> params = CreateParamsEnvelope(paramsClass, kindName);
    return params ? std::make_unique<CVideoProcSource>(*params) : nullptr;
}

std::unique_ptr<CVideoSource> ReadColour(const pugi::xml_node& element) {
    const auto colour = static_cast<DWORD>(CAttributeMap(element).GetLong("Colour")); // red in the low byte
    const Kernel::CPtr<Sources::CColourParams> params(new Sources::CColourParams);
    params->SetARGB(0xFF000000 | GetRValue(colour) << 16 | GetGValue(colour) << 8 | GetBValue(colour));
    return std::make_unique<CVideoProcSource>(CKeyframeEnvelope(nullptr, params, u"ColourSource"));
}

void ImportVideoTrack(const pugi::xml_node& element, CTimeObject& track, bool fades) {
    for (const pugi::xml_node& child : Required(element, "video_track")) {
        const std::string_view name = child.name();
        std::unique_ptr<CVideoSource> clip;
        if (name == "video_clip") {
            clip = ReadVideoFile(child);
        } else if (name == "title_clip") {
            clip = ReadMadePicture("class OrvanAV::Sources::CTextParams", u"TextSource");
        } else if (name == "colour_entity") {
            clip = ReadColour(child);
        }
        if (!clip) {
            continue;
        }
        ReadTimeObject(child, *clip);
        if (const pugi::xml_node member = FindMember(child, "OpacityEnvelope")) {
            const CAttributeMap levels(member);
            auto opacity = std::make_unique<COpacityEnvelope>();
            BuildLevelEnvelope(*opacity, levels, clip->GetRange(), levels.GetDouble("StartLevel"),
                               levels.GetDouble("MainLevel", 1), levels.GetDouble("EndLevel"));
            opacity->SetMuted(!fades);
            clip->GetEnvelopeGroup()->SetEnvelope(std::move(opacity));
        }
        track.AddChild(clip.release());
    }
}

void ImportAudioTrack(const pugi::xml_node& element, CTimeObject& track) {
    for (const pugi::xml_node& child : Required(element, "audio_track")) {
        if (std::string_view(child.name()) != "audio_clip") {
            continue;
        }
        auto clip = std::make_unique<CAudioFileSource>();
        ReadFileSource(child, *clip);
        clip->SetStreamInfo(
            ReadAudioStreamInfo(Required(FindMember(child, "AudioStreamInfo"), "member").first_child()));
        int index = -1;
        const auto file =
            GetFileFormats(GetOpenDocument() ? GetOpenDocument()->GetRenderEngine() : nullptr, clip->GetFileName());
        if (const CAudioStreamInfo* const found = file ? file->GetPrimaryAudio(&index) : nullptr) {
            clip->SetStreamInfo(*found);
            clip->SetFile(clip->GetFileName(), index);
        }
        ReadMediaRange(child, *clip);
        ReadTimeObject(child, *clip);
        if (const pugi::xml_node member = FindMember(child, "GainEnvelope")) {
            const CAttributeMap levels(member);
            const auto level = [&](const char* name, double decibels) {
                return dB20ToFaderPosSafe(levels.GetDouble(name, decibels));
            };
            auto volume = std::make_unique<Timeline::CVolumeEnvelope>();
            BuildLevelEnvelope(*volume, levels, clip->GetRange(), level("DblStartLevel", -65), level("DblMainLevel", 0),
                               level("DblEndLevel", -65));
            clip->GetEnvelopeGroup()->SetEnvelope(std::move(volume));
        }
        track.AddChild(clip.release());
    }
}

// --- The film --------------------------------------------------------------------------------------------------------
template<class Track>
Track& AddTrack(CKestravaTimeline& timeline, CTimeObject& master, UINT name) {
    auto track = std::make_unique<Track>();
    track->SetName(CreateTimeObjectName(timeline, name));
    master.AddChild(track.get());
    return *track.release();
}

void ImportTimeline(const pugi::xml_node& element, CKestravaTimeline& timeline) {
    SetStoredProjectFolder(CAttributeMap(element).GetString("OldFilePath"));
    CVideoMaster& video = *timeline.GetVideoMaster();
    CAudioMaster& audio = *timeline.GetAudioMaster();
    AddTrack<CVideoTrack>(timeline, video, VideoTrackText);
    AddTrack<CAudioTrack>(timeline, audio, AudioTrackText);
    AddTrack<CAudioTrack>(timeline, audio, AudioTrackText);

    const pugi::xml_node videoGroup = Required(element.first_child(), "video_group");
    const pugi::xml_node format = Required(videoGroup.first_child(), "member");
    const pugi::xml_node composition = Required(format.next_sibling(), "video_composition");
    CTimeObject& front = *video.GetChild();
    CTimeObject& back = *front.GetRightSibling();
    // The two that were cut against each other, and the one over them, whose clips fade.
    ImportVideoTrack(composition.first_child(), back, false);
    ImportVideoTrack(composition.first_child().next_sibling(), back, false);
    ImportVideoTrack(composition.next_sibling(), front, true);
    video.SetStreamInfo(ReadVideoStreamInfo(format.first_child()));

    const pugi::xml_node audioGroup = Required(videoGroup.next_sibling(), "audio_group");
    pugi::xml_node part = audioGroup.first_child();
    if (OCXMLUtils::ValidateNodeName(part, "member")) {
        audio.SetStreamInfo(ReadAudioStreamInfo(part.first_child()));
        part = part.next_sibling();
    }
    for (CTimeObject* track = audio.GetChild(); track; track = track->GetRightSibling()) {
        ImportAudioTrack(part, *track);
        part = part.next_sibling();
    }
}

// Empty when the file does not begin as it must.
std::string ReadText(const CString& path) {
    CFile file;
    std::string text(Header.size(), ' ');
    if (!file.Open(path, CFile::modeRead | CFile::shareDenyWrite) || !ReadWhole(file, text.data(), text.size()) ||
        text != Header) {
        return {};
    }
    text.resize(file.GetLength());
    file.SeekToBegin();
    return ReadWhole(file, text.data(), text.size()) ? text : std::string();
}

} // namespace

std::unique_ptr<Film> ImportXmlFilm(const CString& path) {
    const std::string text = ReadText(path);
    pugi::xml_document document;
    if (text.empty() || !document.load_string(CString::FromAnsi(text).ToUtf8().c_str())) {
        return nullptr;
    }
    std::unique_ptr<Film> film = CreateFilm();
    const FilmScope scope(film.get());
    const PathScope paths(OCFileName::GetPath(path));
    try {
        ImportTimeline(Required(document.first_child().first_child(), "timeline"), *film->timeline);
    } catch (const Refused&) {
        return nullptr;
    }
    film->timeline->GetLinkIDs().InitializeFromTimeline(*film->timeline);
    TrimClipsToMedia(*film->timeline);
    ConvertTextSources(*film->timeline); // into titles that can be typed on
    film->isConverted = true;
    return film;
}
