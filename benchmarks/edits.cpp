// An edit near the start of a film of many clips, and its undo. Everything behind it moves. People feel what takes
// longer than 20 ms.

#include "app/document/tests/ExampleFilm.h"
#include "app/edits/ClipEdits.h"
#include "app/edits/DeleteCmds.h"
#include "app/edits/Paster.h"
#include "app/edits/tests/EditedFilm.h"
#include "ui/program/AppAttributesMgr.h"

#include <benchmark/benchmark.h>

using namespace OrvanAV;
using namespace Timeline;

namespace {

class LargeFilm : public EditedFilm {
public:
    explicit LargeFilm(const benchmark::State& state) {
        document.GetFilm().timeline.swap(CreateLargeFilm(static_cast<int>(state.range(0)))->timeline);
        GetAppAttributesMgr().Set(u"Rippling", true);
        GetAppAttributesMgr().Set(u"RippleMode", RippleCmd::Mode_All);
        SourceSelectionCreator(clips).Traverse(document.GetTimeline());
        first.Add(clips.GetAt(0));
        AddLinkedClips(first);
    }
    SourceSelection clips, first;
};

void Trim(benchmark::State& state) {
    LargeFilm film(state);
    for (auto _ : state) {
        RippleEdit edit(film.first);
        const Kernel::CPtr<TrimCmd> trim = new TrimCmd;
        trim->SetSelection(film.first);
        trim->SetStartOrEnd(false, CTDur(Seconds(-1)));
        edit.GetTransaction().Do(trim);
        edit.Finish();
        edit.GetTransaction().Close();
        film.document.Undo();
    }
}

void Delete(benchmark::State& state) {
    LargeFilm film(state);
    for (auto _ : state) {
        film.Do(new DeleteSourceCmd(film.first));
        film.document.Undo();
    }
}

void Paste(benchmark::State& state) {
    LargeFilm film(state);
    for (auto _ : state) {
        PasteAt(film.first, 0);
        film.document.Undo();
    }
}

void MoveAll(benchmark::State& state) {
    LargeFilm film(state);
    for (auto _ : state) {
        const Kernel::CPtr<CMoveSizeCmd> move = new CMoveSizeCmd({1, TicksPerSecond});
        move->SetSelection(film.clips);
        film.Do(move);
        film.document.Undo();
    }
}

BENCHMARK(Trim)->Arg(500)->Arg(5000)->Unit(benchmark::kMillisecond);
BENCHMARK(Delete)->Arg(500)->Arg(5000)->Unit(benchmark::kMillisecond);
BENCHMARK(Paste)->Arg(500)->Arg(5000)->Unit(benchmark::kMillisecond);
BENCHMARK(MoveAll)->Arg(500)->Arg(5000)->Unit(benchmark::kMillisecond);

} // namespace
