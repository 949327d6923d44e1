// Frames of 1920 x 1080: their colours converted, beside libswscale doing the same, and their memory.

#include "engine/foundation/ColourSpaceConverter.h"
#include "engine/foundation/MediaFrame.h"

#include <benchmark/benchmark.h>
#include <omp.h>

extern "C" {
#include <libavutil/frame.h>
#include <libavutil/opt.h>
#include <libswscale/swscale.h>
}

namespace {

constexpr int Width = 1920, Height = 1080;

void Convert(benchmark::State& state) {
    omp_set_num_threads(static_cast<int>(state.range(0)));
    OrvanAV::CBitmap from, to;
    from.Create(Width, Height, 32);
    to.Create(Width, Height, 32);
    from.Clear(0xFF80A0C0);
    for (auto _ : state) {
        OrvanAV::CColourSpaceConverter::Convert(from, to);
    }
}

void ConvertWithSwscale(benchmark::State& state) { // which has planes instead of such pixels
    const auto make = [](AVPixelFormat format) {
        AVFrame* const frame = av_frame_alloc();
        frame->width = Width;
        frame->height = Height;
        frame->format = format;
        av_frame_get_buffer(frame, 0);
        return frame;
    };
    AVFrame *from = make(AV_PIX_FMT_YUVA444P), *to = make(AV_PIX_FMT_BGRA);
    SwsContext* const context = sws_alloc_context();
    for (const auto& [name, value] : {std::pair("srcw", Width),
                                      {"dstw", Width},
                                      {"srch", Height},
                                      {"dsth", Height},
                                      {"src_format", AV_PIX_FMT_YUVA444P},
                                      {"dst_format", AV_PIX_FMT_BGRA},
                                      {"threads", static_cast<int>(state.range(0))}}) {
        av_opt_set_int(context, name, value, 0);
    }
    if (sws_init_context(context, nullptr, nullptr) < 0) {
        state.SkipWithError("no such conversion");
    }
    for (auto _ : state) {
        sws_scale_frame(context, to, from);
    }
    sws_freeContext(context);
    av_frame_free(&from);
    av_frame_free(&to);
}

// As the pipeline does it: a few frames are always under way.
void MakeAndDrop(benchmark::State& state) {
    Kernel::CPtr<OrvanAV::CBitmap> underWay[16];
    std::size_t next = 0;
    for (auto _ : state) {
        const Kernel::CPtr<OrvanAV::CBitmap> bitmap = new OrvanAV::CBitmap;
        bitmap->CreateUninit(Width, Height, PixelFormat::Bgra32);
        benchmark::DoNotOptimize(*bitmap->GetBits() = 1);
        underWay[next++ % std::size(underWay)] = bitmap;
    }
}

BENCHMARK(Convert)->Arg(1)->Arg(4)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(ConvertWithSwscale)->Arg(1)->Arg(4)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(MakeAndDrop)->Unit(benchmark::kMicrosecond);

} // namespace
