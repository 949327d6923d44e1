// One move of the mouse during each kind of drag, in a film of 5,000 clips: the edit, the timeline painted anew, and
// the film described to the preview. It must take less than 16 ms of the user interface's thread (the column CPU). The
// second number says how many seconds of the film the timeline shows. A file is made in the current folder. Start it
// with QT_QPA_PLATFORM=offscreen and OMP_WAIT_POLICY=passive, and with an XDG_CONFIG_HOME of its own. All of it takes
// minutes; the usual drags, with --benchmark_filter='(move|trim)/60', some seconds.

#include "app/document/AudioObjects.h"
#include "app/document/KestravaDoc.h"
#include "app/document/VideoObjects.h"
#include "app/edits/SelectionHolder.h"
#include "app/program/MainWindow.h"
#include "app/shell/KestravaApp.h"
#include "app/shell/MainFrame.h"
#include "app/timeline/TimelineControl.h"
#include "app/timeline/TrackMediaStrip.h"
#include "app/timeline/tools/ToolLayout.h"
#include "platform/windows/TestInput.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

#include <benchmark/benchmark.h>
#include <filesystem>

using namespace OrvanAV;
using namespace Timeline;

namespace {

constexpr int Pairs = 2'500;
constexpr double Length = 8, Distance = 7; // each fades into the next one

CTimeObject* Track(bool video) {
    const CKestravaTimeline& timeline = *GetOpenDocument()->GetTimeline();
    return video ? timeline.GetVideoMaster()->GetChild() : timeline.GetAudioMaster()->GetChild();
}

// All on one track of each kind, which is the worst for snapping and cross-fades.
void OpenLargeFilm() {
    const std::filesystem::path path = std::filesystem::absolute("drag.mp4");
    if (!exists(path) && std::system("ffmpeg -nostdin -v error -f lavfi -i testsrc2=r=25:d=20:s=1280x720 -f lavfi -i "
                                     "sine=d=20 -preset fast -pix_fmt yuv420p drag.mp4") != 0) {
        std::abort();
    }
    TestInput::Start();
    (new CKestravaApp)->InitInstance();
    GetMainFrame()->MoveWindow(0, 0, 1600, 900);
    ShowStoryboard(nullptr);
    CKestravaDoc& film = *GetOpenDocument();
    Track(true)->GetParent()->AddChild(new CVideoTrack);
    CVideoFileSource picture;
    CAudioFileSource sound;
    for (CFileSource* file : std::initializer_list<CFileSource*>{&picture, &sound}) {
        file->SetFileName(CString::FromUtf8(path.string()));
        file->RefreshFromFile(film.GetRenderEngine());
        file->SetMediaRange({CTPos(Seconds(6)), CTPos(Seconds(6 + Length))}, true);
    }
    for (int pair = 0; pair < Pairs; ++pair) {
        const std::int32_t link = film.GetTimeline()->GetLinkIDs().Allocate();
        for (const bool video : {true, false}) {
            CSource* const clip = CloneAs<CSource>(video ? static_cast<CSource&>(picture) : sound).release();
            clip->SetRange({CTPos(0), CTPos(Seconds(Length))});
            clip->SetTimeMap({1, CTPos(Seconds(pair * Distance)).GetSamples()});
            clip->SetLinkID(link);
            clip->GetInTransition()->SetDuration(CTDur(Seconds(Length - Distance)));
            Track(video)->AddChild(clip);
        }
    }
    film.SendHint(Hint_AfterChange);
    TestInput::HandleMessages();
}

enum class Grip { Body, End, Transition, Nothing };

// The third clip is selected, with so many behind it.
void Drag(benchmark::State& state, Grip grip, int down = 0, int key = 0, int selected = 1, bool playing = false) {
    if (!GetOpenDocument()) {
        OpenLargeFilm();
    }
    TimelineUI::Control& timeline = *GetTimelineControl();
    const TimelineUI::TrackMediaStrip& strip = *timeline.GetToolLayout().FindTrackStrip(Track(true));
    auto clips = std::make_unique<SourceSelection>();
    for (CTimeObject* clip = Track(true)->GetChild()->GetRightSibling()->GetRightSibling(); clip && selected-- > 0;
         clip = clip->GetRightSibling()) {
        clips->Add(static_cast<CSource*>(clip));
    }
    SelectionHolder::Current()->Select(std::move(clips));
    GetOpenDocument()->Seek(CTPos(Seconds(2.5 * Distance)));
    timeline.ZoomToRange({CTPos(0), CTPos(Seconds(60))});
    SendCommand(playing ? ID_PLAY : ID_PAUSE);
    TestInput::HandleMessages(300);

    const double time = 2 * Distance + (grip == Grip::End ? Length - 0.05 : grip == Grip::Transition ? 1 : Length / 2);
    const int height = strip.GetRect().Height();
    const CPoint press = strip.LocalToScreen({timeline.TimeToX(Seconds(time)), grip == Grip::Transition ? height - 8
                                                                               : grip == Grip::Nothing  ? height + 20
                                                                                                        : 10});
    if (key) {
        TestInput::Hold(key);
    }
    TestInput::Move(press);
    TestInput::Press();
    TestInput::Move(press + CSize(20, down));
    timeline.ZoomToRange({CTPos(0), CTPos(Seconds(static_cast<double>(state.range(0))))});
    int step = 0;
    for (auto _ : state) {
        TestInput::Move(press + CSize(12 + ++step % 8 * 6, down));
    }
    if (!timeline.GetToolLayout().IsDragging()) {
        state.SkipWithError("nothing was dragged");
    }
    TestInput::Key(VK_ESCAPE);
    TestInput::Release();
    if (key) {
        TestInput::Hold(key, false);
    }
}

void Zooms(benchmark::internal::Benchmark* drag) {
    drag->Arg(60)->Arg(static_cast<int>(Pairs * Distance))->Iterations(100)->Unit(benchmark::kMillisecond);
}

BENCHMARK_CAPTURE(Drag, move, Grip::Body)->Apply(Zooms);
BENCHMARK_CAPTURE(Drag, toOtherTrack, Grip::Body, 70)->Apply(Zooms);
BENCHMARK_CAPTURE(Drag, trim, Grip::End)->Apply(Zooms);
BENCHMARK_CAPTURE(Drag, stretch, Grip::End, 0, VK_CONTROL)->Apply(Zooms);
BENCHMARK_CAPTURE(Drag, transition, Grip::Transition)->Apply(Zooms);
BENCHMARK_CAPTURE(Drag, band, Grip::Nothing, -60)->Apply(Zooms);
BENCHMARK_CAPTURE(Drag, move500, Grip::Body, 0, 0, 250)->Apply(Zooms);
BENCHMARK_CAPTURE(Drag, whilePlaying, Grip::Body, 0, 0, 1, true)->Apply(Zooms);
BENCHMARK_CAPTURE(Drag, moveAll, Grip::Body, 0, 0, Pairs)->Apply(Zooms);

} // namespace
