// Frames of 1920 x 1080 from memory through the whole graph, from the description on, beside FFmpeg's filters making
// the same picture. The argument is the number of threads. Start it with OMP_WAIT_POLICY=passive, as the program runs.

#include "engine/video/tests/MemoryEngine.h"
#include "engine/video/tests/Scene.h"

#include <benchmark/benchmark.h>
#include <omp.h>

extern "C" {
#include <libavfilter/avfilter.h>
#include <libavfilter/buffersink.h>
}

using namespace OrvanAV;

namespace {

enum Picture { Cut, CrossFade, Overlay };

void Ours(benchmark::State& state, Picture picture) {
    MemoryEngine engine(CSize(1920, 1080));
    engine.AddFile(u"a", [](int x, int y) { return x * y; });
    engine.AddFile(u"b", [](int x, int y) { return x + 1000 * y; });
    Rec::AV::Video::CRecTree film;
    PlaceCrossFade(film, u"a", u"b", 40, picture == CrossFade ? 40 : 0);
    if (picture == Overlay) {
        PlaceOverlay(film, u"b", 40);
    }
    const int threads = static_cast<int>(state.range());
    omp_set_num_threads(threads);
    int frame = 0;
    for ([[maybe_unused]] auto _ : state) {
        if (!RenderFrame(engine, *film.GetRecList(), engine.format, 1 + frame++ % 998, threads)) {
            return state.SkipWithError("no frame");
        }
    }
}

// Its pictures are planes of red, green and blue, which these filters take as they are.
void Ffmpeg(benchmark::State& state, Picture picture) {
    const std::string file = "testsrc2=s=1920x1080:r=1000,format=gbrp,trim=end_frame=1,loop=-1:1,fps=1000";
    const std::string both = file + "[a];" + file + "[b];";
    const std::string filters[] = {
        file, both + "[a][b]xfade=fade:duration=60",
        both + "[b]scale=960:540:flags=bilinear,format=gbrap,colorchannelmixer=aa=0.75,"
               "rotate=0.5:ow=rotw(0.5):oh=roth(0.5):c=none[o];[a][o]overlay=400:70:format=gbrp"};
    AVFilterGraph* graph = avfilter_graph_alloc();
    graph->nb_threads = static_cast<int>(state.range());
    AVFrame* frame = av_frame_alloc();
    const std::string text = filters[picture] + ",buffersink@out";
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

void OnOneAndEight(benchmark::internal::Benchmark* run) {
    run->Arg(1)->Arg(8)->Unit(benchmark::kMillisecond)->UseRealTime();
}

} // namespace

BENCHMARK_CAPTURE(Ours, cut, Cut)->Apply(OnOneAndEight);
BENCHMARK_CAPTURE(Ffmpeg, cut, Cut)->Apply(OnOneAndEight);
BENCHMARK_CAPTURE(Ours, cross_fade, CrossFade)->Apply(OnOneAndEight);
BENCHMARK_CAPTURE(Ffmpeg, cross_fade, CrossFade)->Apply(OnOneAndEight);
BENCHMARK_CAPTURE(Ours, overlay, Overlay)->Apply(OnOneAndEight);
BENCHMARK_CAPTURE(Ffmpeg, overlay, Overlay)->Apply(OnOneAndEight);
