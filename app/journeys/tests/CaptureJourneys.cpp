// Recordings that find their way into the film.

#include "app/document/AudioObjects.h"
#include "app/document/Film.h"
#include "app/document/SourceRangeMap.h"
#include "app/journeys/tests/Journey.h"

using namespace Timeline;

namespace {

class CaptureJourney : public Journey {
protected:
    CaptureJourney() { ConnectDevices(); }

    // The level meter at the right begins to move.
    void WaitForSound(const CRect& meter) {
        const CPoint foot = meter.BottomRight() - CSize(24, 26);
        WaitUntil("the microphone", [&] { return GetScreen().GetPixel(foot).red < 200; });
    }
    const CTrack* FindNarration(const std::unique_ptr<Film>& film) const {
        return film->timeline->GetAudioMaster()->FindTrack(u"Narration");
    }
};

TEST_F(CaptureJourney, Narrates) {
    Start({MakeFilm("holiday.ksf", {MakeClip("sea.mp4", {Cyan, Yellow}, 2)})});
    WaitForWindow("holiday.ksf");
    WaitForPatch(Cyan, PreviewArea());
    Key("alt+t n");
    WaitForWindow("Record Narration");
    Key("Return"); // at once: it begins as soon as the microphone is found
    WaitForPatch(Yellow, PreviewArea());
    Key("Return Escape");
    WaitForWindow("holiday.ksf *");
    Key("ctrl+s");
    WaitForWindow("holiday.ksf");
    const std::unique_ptr<Film> narrated = ReadFilm(File("holiday.ksf"));
    ASSERT_TRUE(FindNarration(narrated));
    const OrvanAV::CTRange clip = FindNarration(narrated)->GetChild()->GetTimelineRange();
    EXPECT_LT(clip.GetLeft(), OrvanAV::CTPos(OrvanAV::Seconds(0.5)));
    EXPECT_GT(clip.GetRight(), OrvanAV::CTPos(OrvanAV::Seconds(2.0)));

    Key("ctrl+z");
    WaitForWindow("holiday.ksf *");
    Key("ctrl+s");
    WaitForWindow("holiday.ksf");
    EXPECT_FALSE(FindNarration(ReadFilm(File("holiday.ksf"))));
    EXPECT_TRUE(std::filesystem::exists(File("Documents/Kestrava/Narration001.wav")));
}

TEST_F(CaptureJourney, SavesWhatIsSpokenWithItsFilm) {
    Start({MakeFilm("holiday.ksf", {MakeClip("sea.mp4", {Cyan, Yellow}, 2)})});
    WaitForWindow("holiday.ksf");
    WaitForPatch(Cyan, PreviewArea());
    Key("alt+t n");
    WaitForSound(WaitForWindow("Record Narration"));
    Key("Return");
    WaitForPatch(Yellow, PreviewArea());
    Key("ctrl+n");
    WaitForWindow("Welcome");
    Key("Return");
    WaitForWindow("Kestrava"); // it asks whether to save the changes
    Key("Return");
    WaitUntil("the narration", [&] { return FindNarration(ReadFilm(File("holiday.ksf"))); });
}

TEST_F(CaptureJourney, SpeaksTheBeginningAgain) {
    Start({MakeFilm("holiday.ksf", {MakeClip("sea.mp4", {Cyan, Yellow, Magenta}, 2)})});
    WaitForWindow("holiday.ksf");
    const auto startSpeaking = [&] {
        WaitForPatch(Cyan, PreviewArea());
        Key("alt+t n");
        WaitForSound(WaitForWindow("Record Narration"));
        Key("Return");
    };
    startSpeaking();
    WaitForPatch(Magenta, PreviewArea());
    Key("Return Escape");
    WaitForWindow("holiday.ksf *");
    Key("Home");
    startSpeaking();
    WaitForPatch(Magenta, PreviewArea());
    Key("alt+a"); // it has gone wrong
    WaitForPatch(Cyan, PreviewArea());
    WaitForPatch(Yellow, PreviewArea());
    Key("Return Escape");
    WaitForWindow("holiday.ksf *");
    Key("ctrl+s");
    WaitForWindow("holiday.ksf");
    const std::unique_ptr<Film> narrated = ReadFilm(File("holiday.ksf"));
    ASSERT_TRUE(FindNarration(narrated));
    std::vector<std::pair<CString, OrvanAV::CTRange>> clips;
    for (const auto& [place, clip] : SourceRangeMap(*FindNarration(narrated))) {
        clips.emplace_back(clip->GetName(), place);
    }
    ASSERT_EQ(clips.size(), 2u);
    EXPECT_EQ(clips[0].first, u"Narration003.wav");
    EXPECT_EQ(clips[1].first, u"Narration001.wav"); // goes on behind it
    EXPECT_EQ(clips[0].second.GetRight(), clips[1].second.GetLeft());
    EXPECT_LT(clips[1].second.GetLeft(), OrvanAV::CTPos(OrvanAV::Seconds(3.9)));
}

TEST_F(CaptureJourney, RecordsACamera) {
    const CRect frame = StartEmpty();
    Key("alt+f c");
    const CRect dialog = WaitForWindow("Capture");
    WaitForPatch(Green, dialog);
    Key("Return");
    const Path recording = File("Documents/Kestrava/Capture001.wmv");
    WaitForFile(recording);
    WaitUntil("something in it", [&] { return std::filesystem::file_size(recording) > 20'000; });
    Key("Return Escape");
    WaitForWindow("Untitled *");
    WaitForPatch(Green, {frame.right - 630, 0, frame.right, frame.bottom}); // in the media pane
}

TEST_F(CaptureJourney, FindsACrashedRecording) {
    StartEmpty();
    Key("alt+f c");
    WaitForPatch(Green, WaitForWindow("Capture"));
    Key("Return");
    const Path recording = File("Documents/Kestrava/Capture001.wmv");
    WaitForFile(recording);
    WaitUntil("something in it", [&] { return std::filesystem::file_size(recording) > 20'000; });
    Crash();
    Start();
    constexpr int Widest = 700; // of a message: the main window begins with that name, too
    WaitUntil("the message", [&] { return GetTitle() == "Kestrava" && GetWindowRect().Width() < Widest; });
    Key("Return");
    const CRect frame = WaitForWindow("Untitled *");
    WaitForPatch(Green, {frame.right - 630, 0, frame.right, frame.bottom}); // in the media pane
}

TEST_F(CaptureJourney, RipsACD) {
    StartEmpty();
    Key("alt+f d");
    WaitForWindow("Rip CD");
    Key("Return");
    WaitForFile(File("Documents/Kestrava/First_Song 001.wav"));
    WaitForFile(File("Documents/Kestrava/Capture001.wav"));
    Key("Escape");
    WaitForWindow("Untitled *");
}

} // namespace
