#pragma once

// Times frames of 1920 x 1080 from memory through our graph, or through FFmpeg's. The argument is the number of
// threads.

#include "engine/video/tests/MemoryEngine.h"
#include "engine/video/tests/Scene.h"

#include <benchmark/benchmark.h>
#include <omp.h>

extern "C" {
#include <libavfilter/avfilter.h>
#include <libavfilter/buffersink.h>
}

// The film is 40 seconds of the files "a" and "b".
inline void TimeFilm(benchmark::State& state, OrvanAV::Rec::AV::Video::CRecTree& film) {
    OrvanAV::MemoryEngine engine(CSize(1920, 1080));
    engine.AddFile(u"a", [](int x, int y) { return x * y; });
    engine.AddFile(u"b", [](int x, int y) { return x + 1000 * y; });
    const int threads = static_cast<int>(state.range());
    omp_set_num_threads(threads);
    int frame = 0;
    for ([[maybe_unused]] auto _ : state) {
        if (!RenderFrame(engine, *film.GetRecList(), engine.format, 1 + frame++ % 998, threads)) {
            return state.SkipWithError("no frame");
        }
    }
}

// Filters that give one picture for ever.
inline std::string StillFile(const std::string& format) {
    return "testsrc2=s=1920x1080:r=1000,format=" + format + ",trim=end_frame=1,loop=-1:1,fps=1000";
}

inline void TimeFilters(benchmark::State& state, const std::string& filters) {
    AVFilterGraph* graph = avfilter_graph_alloc();
    graph->nb_threads = static_cast<int>(state.range());
    AVFrame* frame = av_frame_alloc();
    const std::string text = filters + ",buffersink@out";
    if (avfilter_graph_parse_ptr(graph, text.c_str(), nullptr, nullptr, nullptr) < 0 ||
        avfilter_graph_config(graph, nullptr) < 0) {
        state.SkipWithError("the filters do not fit together");
    }
    for ([[maybe_unused]] auto _ : state) {
        av_buffersink_get_frame(avfilter_graph_get_filter(graph, "buffersink@out"), frame);
        av_frame_unref(frame);
    }
    av_frame_free(&frame);
    avfilter_graph_free(&graph);
}

inline void OnOneAndEight(benchmark::internal::Benchmark* run) {
    run->Arg(1)->Arg(8)->Unit(benchmark::kMillisecond)->UseRealTime();
}
