// A film of many clips: written to its file, and opened.

#include "app/document/tests/ExampleFilm.h"

#include "platform/base/Path.h"

#include <benchmark/benchmark.h>

namespace {

CString FilmPath() {
    return GetTempPathW() + u"benchmark.ksf";
}

void Save(benchmark::State& state) {
    const std::unique_ptr<Film> film = CreateLargeFilm(static_cast<int>(state.range(0)));
    Report report;
    for (auto _ : state) {
        if (!WriteFilm(*film, FilmPath(), report)) {
            state.SkipWithError("not written");
        }
    }
}

void Open(benchmark::State& state) {
    Report report;
    WriteFilm(*CreateLargeFilm(static_cast<int>(state.range(0))), FilmPath(), report);
    for (auto _ : state) {
        if (!ReadFilm(FilmPath(), report)) {
            state.SkipWithError("not read");
        }
    }
}

BENCHMARK(Save)->Arg(500)->Arg(5000)->Unit(benchmark::kMillisecond);
BENCHMARK(Open)->Arg(500)->Arg(5000)->Unit(benchmark::kMillisecond);

} // namespace
