// Gradients over 1920 x 1080 on one processor, beside Qt's painter. A background is drawn anew for every frame.

#include "platform/drawing/Fill.h"

#include <QImage>
#include <QPainter>
#include <benchmark/benchmark.h>
#include <omp.h>

using namespace OrvanGDI;

namespace {

constexpr int Width = 1920, Height = 1080;

template<class Gradient>
void Ours(benchmark::State& state) {
    omp_set_num_threads(1);
    Gradient gradient;
    gradient.SetColourIntPairs({{CRGBColour(RGB(255, 0, 0)), 0}, {CRGBColour(RGB(0, 0, 255)), 10000}});
    CLtBitmap bitmap(Width, Height, 32);
    for (auto _ : state) {
        gradient.Draw(bitmap, O2DLtScale(Width / 1000.0, Height / 1000.0));
    }
}

// In strips, which it does not share among threads.
void Qts(benchmark::State& state, QGradient gradient) {
    constexpr int Strip = 30;
    gradient.setStops({{0, Qt::red}, {1, Qt::blue}});
    QImage image(Width, Height, QImage::Format_ARGB32_Premultiplied);
    for (auto _ : state) {
        QPainter painter(&image);
        for (int y = 0; y < Height; y += Strip) {
            painter.fillRect(0, y, Width, Strip, gradient);
        }
    }
}

BENCHMARK(Ours<CFillLinear>)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Qts, linear, QLinearGradient(0, 0, Width, 0))->Unit(benchmark::kMillisecond);
BENCHMARK(Ours<CFillEllipse>)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Qts, round, QRadialGradient(Width / 2, Height / 2, Width / 2))->Unit(benchmark::kMillisecond);
BENCHMARK(Ours<CFillConical>)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Qts, conical, QConicalGradient(Width / 2, Height / 2, 0))->Unit(benchmark::kMillisecond);

} // namespace
