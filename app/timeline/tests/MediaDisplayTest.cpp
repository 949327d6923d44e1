// Posters and waveforms of real files, as they reach the screen.

#include "app/program/MainWindow.h"
#include "app/shell/tests/OpenFilm.h"
#include "app/timeline/Strip.h"
#include "app/timeline/TimelineControl.h"
#include "engine/playback/RenderEngine.h"
#include "engine/servers/PosterServer.h"
#include "platform/media/tests/TestMedia.h"
#include "platform/windows/DC.h"

using namespace OrvanAV;
using namespace Timeline;

namespace {

class MediaOnStrips : public OpenFilm {
protected:
    void Show(double seconds) {
        Document().SendHint(Hint_AfterChange);
        TestInput::HandleMessages();
        control.ZoomToRange({CTPos(0), CTPos(Seconds(seconds))});
    }
    COLORREF ColourAt(const CSource& clip, int x, int y) {
        control.UpdateWindow();
        return CClientDC(&control).GetPixel(control.FindMediaStrip(clip.GetParent())->LocalToAncestor({x, y}));
    }

    TimelineUI::Control& control = *GetTimelineControl();
};

TEST_F(MediaOnStrips, TheWaveformIsWhereTheClipPlaysIt) {
    const CString path =
        MakeMedia("third-second.wav", "-f lavfi -i 'aevalsrc=between(t\\,2\\,3)*sin(2*PI*t*2000):s=48000:d=5'");
    auto* const clip = new CAudioFileSource;
    Document().GetTimeline()->GetAudioMaster()->GetChild()->AddChild(clip);
    clip->SetFileName(path);
    clip->RefreshFromFile(Document().GetRenderEngine());
    clip->SetMediaRange({CTPos(Seconds(2)), CTPos(Seconds(4))}, true);
    clip->SetRange({CTPos(0), CTPos(Seconds(4))});
    const auto drawn = [&] {
        std::string seconds;
        for (const double time : {0.7, 1.5, 2.5, 3.5}) {
            seconds += ColourAt(*clip, control.TimeToX(CTPos(Seconds(time))), 45) == RGB(100, 118, 215) ? '#' : '-';
        }
        return seconds;
    };
    const struct {
        CFileSource::RepeatMode mode;
        bool reversed;
        std::string expected;
    } cases[] = {{CFileSource::RepeatStatic, false, "#---"},
                 {CFileSource::RepeatLoop, false, "#-#-"},
                 {CFileSource::RepeatLoop, true, "-#-#"}};
    for (const double shown : {4.0, 12.0}) { // from the sound itself, and from a peak file that a task has made
        for (const auto& test : cases) {
            clip->SetRepeatMode(test.mode);
            clip->SetReverse(test.reversed);
            Show(shown);
            EXPECT_TRUE(WaitUntil([&] { return drawn() == test.expected; })) << shown << ": " << drawn();
        }
    }
}

TEST_F(MediaOnStrips, PostersRunFromTheFirstFrameToTheLast) {
    CSource& clip = AddClip(
        MakeMedia("red-blue.mp4", "-f lavfi -i 'color=red:s=160x120:d=4,drawbox=c=blue:t=fill:enable=gt(t\\,2)'"));
    clip.SetTimeMap({1, CTPos(Seconds(3)).GetSamples()});
    Show(8);
    EXPECT_TRUE(WaitUntil([&] {
        const COLORREF first = ColourAt(clip, control.TimeToX(CTPos(Seconds(3))) + 50, 45);
        const COLORREF last = ColourAt(clip, control.TimeToX(CTPos(Seconds(7))) - 40, 45);
        return GetRValue(first) > GetBValue(first) + 200 && GetBValue(last) > GetRValue(last) + 200;
    }));

    // What has scrolled away is called off.
    control.ZoomToRange({CTPos(Seconds(3)), CTPos(Seconds(4))});
    control.UpdateWindow();
    control.ScrollTo(20'000, TimelineUI::BaseTimelineControl::AtEnd::GoOn);
    EXPECT_EQ(Document().GetRenderEngine()->GetPosterServer(1)->GetOrderCount(), 0);
}

} // namespace
