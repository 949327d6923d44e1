// The timeline with a film of many clips on 20 tracks, in a window of 1920 x 900: one step of scrolling or zooming, or
// one edit, each until it is painted. 60 frames a second leave 16 ms. The clips show a real file, which is made in the
// current folder, as are the settings. Start it with QT_QPA_PLATFORM=offscreen OMP_WAIT_POLICY=passive.

#include "app/document/KestravaDoc.h"
#include "app/document/SelectionCreators.h"
#include "app/document/tests/ExampleFilm.h"
#include "app/edits/PositionCmds.h"
#include "app/edits/Selected.h"
#include "app/program/MainWindow.h"
#include "app/shell/KestravaApp.h"
#include "app/storyboard/StoryboardControl.h"
#include "app/storyboard/StoryboardLayout.h"
#include "app/timeline/TimelineControl.h"
#include "engine/foundation/MediaFileStreams.h"
#include "engine/playback/RenderEngine.h"
#include "platform/base/Path.h"
#include "platform/windows/TestInput.h"
#include "platform/windows/WinApp.h"

#include <benchmark/benchmark.h>
#include <filesystem>

using namespace OrvanAV;
using namespace Timeline;

namespace {

// The program, started once. The answer is the file that all clips play.
CString Start() {
    const std::filesystem::path folder = std::filesystem::absolute("timeline-benchmark"), clip = folder / "clip.mp4";
    std::filesystem::create_directories(folder);
    for (const char* const name : {"XDG_CONFIG_HOME", "XDG_CACHE_HOME", "XDG_DATA_HOME"}) {
        setenv(name, folder.c_str(), 1);
    }
    const std::string make = "ffmpeg -nostdin -v error -y -f lavfi -i testsrc2=r=25:d=4:s=640x360 -f lavfi -i "
                             "anoisesrc=r=48000:d=4 -ac 2 -pix_fmt yuv420p '" +
                             clip.string() + "'";
    TestInput::Start();
    if (std::system(make.c_str()) != 0 || !(new CKestravaApp)->InitInstance()) {
        std::abort();
    }
    return CString::FromUtf8(clip.string());
}

// The arguments: how many clips, and how many seconds of them the window shows. 0: all.
class ShownFilm {
public:
    explicit ShownFilm(const benchmark::State& state) {
        document.SendHint(Hint_DocumentEmptied);
        document.GetCmdStack().Clear();
        document.GetFilm().timeline.swap(CreateLargeFilm(static_cast<int>(state.range(0)))->timeline);
        Kernel::CPtr<CMediaFileStreamsInfo> streams;
        document.GetRenderEngine()->GetFileFormats(streams, path, 10'000);
        for (CFileSource* const clip : document.GetTimeline()->GetFileSources()) {
            bool offline = false;
            clip->SetFileName(path);
            clip->UpdateFromFileInfo(*streams, false, true, offline);
            clip->SetMediaRange({CTPos(0), CTPos(Seconds(4))}, true);
        }
        SourceSelectionCreator(clips).Traverse(document.GetTimeline());
        document.SendHint(Hint_NewDocument);
        ShowStoryboard(nullptr);
        TestInput::HandleMessages();
        control.MoveWindow(0, 0, 1920, 900);
        control.ZoomToRange(state.range(1) ? CTRange(CTPos(0), CTPos(Seconds(static_cast<double>(state.range(1)))))
                                           : document.GetExtent());
        TestInput::HandleMessages(2'000); // for the first posters and waveforms
    }

    // What the servers have sent meanwhile is handled too.
    void Paint() {
        control.UpdateWindow();
        TestInput::HandleMessages();
    }
    static const CString& GetPath() {
        static const CString path = Start();
        return path;
    }

    const CString path = GetPath();
    CKestravaDoc& document = *GetOpenDocument();
    TimelineUI::Control& control = *GetTimelineControl();
    SourceSelection clips;
};

void Scroll(benchmark::State& state) {
    ShownFilm film(state);
    int step = 0;
    for (auto _ : state) {
        film.control.ScrollTo(++step % 40 * 20);
        film.Paint();
    }
}

void Zoom(benchmark::State& state) {
    ShownFilm film(state);
    int step = 0;
    for (auto _ : state) {
        film.control.ZoomBy(step++ % 8 < 4 ? 1 : -1, true);
        film.Paint();
    }
}

// Until the program would answer.
void Open(benchmark::State& state) {
    ShownFilm film(state);
    const CString paths[] = {GetTempPathW() + u"benchmark0.ksf", GetTempPathW() + u"benchmark1.ksf"};
    for (const CString& path : paths) {
        film.document.SaveCopy(path);
    }
    film.document.SetModifiedFlag(false);
    int step = 0;
    for (auto _ : state) {
        if (!AfxGetApp()->OpenDocumentFile(paths[++step % 2])) {
            state.SkipWithError("not opened");
        }
        TestInput::HandleMessages();
    }
}

void SelectAll(benchmark::State& state) {
    ShownFilm film(state);
    for (auto _ : state) {
        SelectAndNotify(film.clips.Clone());
        film.Paint();
    }
}

// All pictures, whose properties are shown, and in between a track, which has others.
void SelectPictures(benchmark::State& state) {
    ShownFilm film(state);
    AVSourceGetter kinds;
    film.clips.Traverse(kinds);
    const TrackSelection track(dynamic_cast<CTrack&>(*film.clips.GetAt(0)->GetParent()));
    int step = 0;
    for (auto _ : state) {
        SelectAndNotify(step++ % 2 ? track.Clone() : kinds.pictures.Clone());
        film.Paint();
        AfxGetApp()->OnIdle(0);
    }
}

// Until the timeline shows it. Dragging has a benchmark of its own.
void Edit(benchmark::State& state) {
    ShownFilm film(state);
    int step = 0;
    for (auto _ : state) {
        const Kernel::CPtr<CMoveSizeCmd> move = new CMoveSizeCmd({1, step++ % 2 ? -TicksPerSecond : TicksPerSecond});
        move->SetSelection(SourceSelection(*film.clips.GetAt(0)));
        ExecuteCmd(move, &film.document);
        film.Paint();
    }
}

// What follows when the edits pause: the engine gets the whole film anew.
void Describe(benchmark::State& state) {
    ShownFilm film(state);
    for (auto _ : state) {
        film.document.UpdateRender();
    }
}

// The same clips in one row, each picture with its sound.
class ShownStoryboard : public ShownFilm {
public:
    explicit ShownStoryboard(const benchmark::State& state) : ShownFilm(state) {
        document.SendHint(Hint_DocumentEmptied);
        AVSourceGetter sorted;
        clips.Traverse(sorted);
        for (const SourceSelection* row : {&sorted.sounds, &sorted.pictures}) {
            CTimeObject* const track = row->GetAt(0)->GetParent();
            for (int index = 0; index < row->GetCount(); ++index) {
                CSource* const clip = row->GetAt(index);
                clip->Detach();
                track->AddChild(clip);
                clip->SetRange({CTPos(0), CTPos(Seconds(4))});
                clip->SetTimeMap({1, 3 * TicksPerSecond * index});
                clip->SetLinkID(index);
            }
        }
        document.SendHint(Hint_NewDocument);
        ShowStoryboard(static_cast<CTrack*>(sorted.pictures.GetAt(0)->GetParent()));
        board.MoveWindow(0, 0, 1920, 900);
        TestInput::HandleMessages(2'000);
    }
    void Paint() {
        board.UpdateWindow();
        TestInput::HandleMessages();
    }

    Storyboard::Control& board = *GetStoryboardControl();
};

void StoryboardScroll(benchmark::State& state) {
    ShownStoryboard film(state);
    int step = 0;
    for (auto _ : state) {
        film.board.GetLayout().ScrollTo({100'000 + ++step % 40 * 20, 0});
        film.Paint();
    }
    state.counters["slots"] = film.board.GetLayout().GetGrid().count;
}

// The first transition gets longer and shorter: all others move.
void StoryboardEdit(benchmark::State& state) {
    ShownStoryboard film(state);
    int step = 0;
    for (auto _ : state) {
        StoryboardSlotList slots = film.board.GetLayout().Edit();
        slots.SetTransitionDuration(SourceSelection(*slots[1].clip), Seconds(1 + ++step % 2));
        film.Paint();
    }
}

void Sizes(benchmark::internal::Benchmark* each) {
    each->ArgNames({"clips", "seconds"})->ArgsProduct({{500, 5000}, {30, 250, 0}})->Unit(benchmark::kMillisecond);
}
BENCHMARK(Scroll)->Apply(Sizes);
BENCHMARK(Zoom)->Apply(Sizes);
BENCHMARK(Open)->Args({500, 0})->Args({5000, 0})->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(SelectAll)->Apply(Sizes);
BENCHMARK(SelectPictures)->Apply(Sizes);
BENCHMARK(Edit)->Apply(Sizes);
BENCHMARK(StoryboardScroll)->Args({10'000, 30})->Unit(benchmark::kMillisecond);
BENCHMARK(StoryboardEdit)->Args({10'000, 30})->Unit(benchmark::kMillisecond);
BENCHMARK(Describe)->Args({500, 0})->Args({5000, 0})->Unit(benchmark::kMillisecond);

} // namespace
