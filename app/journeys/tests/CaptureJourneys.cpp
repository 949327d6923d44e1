// Recordings that find their way into the film.

#include "app/document/AudioObjects.h"
#include "app/document/Film.h"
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
    WaitForSound(WaitForWindow("Record Narration"));
    Key("Return");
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

} // namespace
