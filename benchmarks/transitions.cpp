// Every transition at 1920 x 1080 on one thread, from memory through the whole graph; the mean over its course. None
// should take more than a few cross-fades (XFade).

#include "engine/transitions/tests/TransitionNames.h"
#include "engine/video/tests/MemoryEngine.h"

#include <benchmark/benchmark.h>
#include <omp.h>

using namespace OrvanAV;

namespace {

void Play(benchmark::State& state, const char* name) {
    MemoryEngine engine(CSize(1920, 1080));
    engine.AddFile(u"a", [](int x, int y) { return x * y; });
    engine.AddFile(u"b", [](int x, int y) { return x + 1000 * y; });
    Rec::AV::Video::CRecTree film;
    PlaceTransition(film, *CreateTransition(name), u"a", u"b", 1, 1);
    omp_set_num_threads(1);
    int frame = 0;
    for ([[maybe_unused]] auto _ : state) {
        if (!RenderFrame(engine, *film.GetRecList(), engine.format, 1 + frame++ * 7 % 24)) {
            return state.SkipWithError("no frame");
        }
    }
}

[[maybe_unused]] const bool entered = [] {
    for (const char* name : TransitionNames) {
        benchmark::RegisterBenchmark(name, Play, name)->Iterations(48)->Unit(benchmark::kMillisecond);
    }
    return true;
}();

} // namespace
