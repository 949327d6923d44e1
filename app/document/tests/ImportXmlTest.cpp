#include "app/document/ImportXml.h"
#include "app/document/EnvelopeKinds.h"
#include "app/document/VideoObjects.h"
#include "platform/base/File.h"
#include "platform/base/Path.h"

#include <gtest/gtest.h>

using namespace OrvanAV;
using namespace Timeline;

namespace {

constexpr const char* VideoClip = R"xml(
  <video_clip StartPoint="0:00:00" StopPoint="0:00:05" Name="Sea" LinkId="3" FilenamePersistant="sea.avi"
              InPoint="0:00:02" OutPoint="0:00:07">
    <member name="VideoStreamInfo"><videostreaminfo FrameSize="(720, 576)" FrameRate="25" Duration="0:01:00"/></member>
    <member name="Transform" Scale="1" Translate="10000000"/>
    <member name="OpacityEnvelope" InTime="0:00:01"/>
  </video_clip>)xml";
constexpr const char* AudioClip = R"xml(
  <audio_clip StartPoint="0" StopPoint="0:00:05" Name="Waves" FilenamePersistant="sea.avi" OutPoint="0:00:05">
    <member name="AudioStreamInfo"><audiostreaminfo SampleRate="48000" Duration="0:01:00"/></member>
    <member name="GainEnvelope"/>
  </audio_clip>)xml";

// The film's elements in order; a test takes some away.
struct Parts {
    std::string header = R"xml(<OrvanXML version="1.0">)xml";
    std::string videoMember = R"xml(<member><videostreaminfo FrameSize="(640, 480)" FrameRate="30"/></member>)xml";
    std::string composition = std::string("<video_track>") + VideoClip + "</video_track><video_track/>";
    std::string overlay = std::string("<video_track>") + VideoClip + "<unknown/></video_track>";
    std::string audio = std::string("<audio_track/><audio_track>") + AudioClip + "</audio_track><audio_track/>";
};

std::unique_ptr<Film> Import(const Parts& parts) {
    const std::string text = parts.header + "\n <timeline><video_group>" + parts.videoMember + "<video_composition>" +
                             parts.composition + "</video_composition>" + parts.overlay +
                             "</video_group><audio_group>" + parts.audio + "</audio_group></timeline></OrvanXML>";
    const CString path = GetTempPathW() + u"old.ksf";
    CFile(path, CFile::modeCreate | CFile::modeWrite).Write(text.data(), static_cast<UINT>(text.size()));
    return ImportXmlFilm(path);
}

TEST(FirstProjects, BecomeFilms) {
    const std::unique_ptr<Film> film = Import({});
    ASSERT_TRUE(film);
    const FilmScope scope(film.get());
    const CVideoMaster& video = *film->timeline->GetVideoMaster();
    EXPECT_EQ(video.GetStreamInfo()->GetDIBFormat().GetFrameSize(), CSize(640, 480));
    EXPECT_EQ(video.GetChildCount(), 2);
    EXPECT_EQ(film->timeline->GetAudioMaster()->GetChildCount(), 3);

    for (const CTimeObject* track : {video.GetChild(), video.GetChild()->GetRightSibling()}) {
        ASSERT_EQ(track->GetChildCount(), 1);
        const auto& clip = dynamic_cast<const CVideoFileSource&>(*track->GetChild());
        EXPECT_EQ(clip.GetName(), u"Sea");
        EXPECT_EQ(clip.GetLinkID(), 3);
        EXPECT_EQ(clip.GetTimelineRange(), CTRange(CTPos(Seconds(1)), CTPos(Seconds(6))));
        EXPECT_EQ(clip.GetMediaRange(false), CTRange(CTPos(Seconds(2)), CTPos(Seconds(7))));
        const auto& opacity = dynamic_cast<COpacityEnvelope&>(*clip.GetEnvelopeGroup()->GetEnvelope(0));
        EXPECT_EQ(opacity.GetKeyCount(), 2);
        EXPECT_DOUBLE_EQ(opacity.Evaluate(CTPos(Seconds(0.5))), 0.5);
        EXPECT_EQ(opacity.IsMuted(), track != video.GetChild()) << "only the track in front fades";
    }
    const CTimeObject& sounds = *film->timeline->GetAudioMaster()->GetChild()->GetRightSibling();
    const auto& sound = dynamic_cast<const CAudioFileSource&>(*sounds.GetChild());
    EXPECT_EQ(sound.GetStreamInfo()->GetPCMFormat().GetSampleRate(), 48'000);
    EXPECT_EQ(sound.GetEnvelopeGroup()->GetEnvelope(0)->GetKeyCount(), 1);
}

TEST(FirstProjects, KeepThePlacesOfTheirTitles) {
    Parts parts;
    parts.overlay = R"xml(<video_track><title_clip StartPoint="0:00:01" StopPoint="0:00:03"/></video_track>)xml";
    const std::unique_ptr<Film> film = Import(parts);
    ASSERT_TRUE(film);
    const CTimeObject& track = *film->timeline->GetVideoMaster()->GetChild();
    ASSERT_EQ(track.GetChildCount(), 1);
    EXPECT_EQ(track.GetChild()->GetTimelineRange(), CTRange(CTPos(Seconds(1)), CTPos(Seconds(3))));
}

TEST(FirstProjects, MustBeComplete) {
    const std::pair<const char*, std::function<void(Parts&)>> cases[] = {
        {"another header",
         [](Parts& parts) { parts.header = R"xml(<?xml version="1.0"?><OrvanXML version="1.0">)xml"; }},
        {"no format", [](Parts& parts) { parts.videoMember.clear(); }},
        {"a wrong size",
         [](Parts& parts) { parts.videoMember = R"xml(<member><videostreaminfo FrameSize="640x480"/></member>)xml"; }},
        {"one track below", [](Parts& parts) { parts.composition = "<video_track/>"; }},
        {"none above", [](Parts& parts) { parts.overlay.clear(); }},
        {"no sound", [](Parts& parts) { parts.audio.clear(); }},
        {"a clip without stream", [](Parts& parts) { parts.overlay = "<video_track><video_clip/></video_track>"; }},
        {"no XML", [](Parts& parts) { parts.audio = "<audio_track"; }},
    };
    for (const auto& [name, change] : cases) {
        Parts parts;
        change(parts);
        EXPECT_FALSE(Import(parts)) << name;
    }
}

} // namespace
