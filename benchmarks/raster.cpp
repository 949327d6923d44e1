// Blending and scaling pictures of 1920 x 1080, beside Qt's painter doing the same. Both use all processors, so compare
// the time on the clock. Start it with OMP_WAIT_POLICY=passive, as the program runs.

#include "platform/raster/Blend.h"
#include "platform/raster/LayerEffects.h"
#include "platform/raster/MemoryBitmap.h"

#include <QImage>
#include <QPainter>
#include <benchmark/benchmark.h>
#include <omp.h>

namespace {

constexpr int Width = 1920, Height = 1080;
const CRect All(0, 0, Width, Height);

void Fill(Kernel::CBaseBitmap& bitmap, DWORD alpha) {
    for (int y = 0; y < Height; ++y) {
        auto* const row = reinterpret_cast<DWORD*>(bitmap.GetBits(CPoint(0, y)));
        for (int x = 0; x < Width; ++x) {
            row[x] = (static_cast<DWORD>(x * 7 + y * 13) & 0xFFFFFF) | alpha << 24;
        }
    }
}

O2DLtGeneral GetPlace(int degrees) { // half as large, in the middle
    return O2DLtTranslate(-Width / 2, -Height / 2) + O2DLtScale(0.5, 0.5) + O2DLtRotate(degrees * 100) +
           O2DLtTranslate(Width / 2, Height / 2);
}

void Ours(benchmark::State& state, Texture::Blender blender, DWORD alpha, const O2DLtGeneral& place, int sampler) {
    CRasterMemoryBitmap to(Width, Height, 32), from(Width, Height, 32);
    Fill(to, 255);
    Fill(from, alpha);
    for (auto _ : state) {
        Texture::XfBlend(to, from, place.GetInverse(), All, All, nullptr, blender, 0.5f, true, sampler);
    }
}

void Qts(benchmark::State& state, QImage::Format format, DWORD alpha, const O2DLtGeneral& place) {
    CRasterMemoryBitmap pixels(Width, Height, 32);
    Fill(pixels, alpha);
    const QImage from = QImage(pixels.GetBits(), Width, Height, QImage::Format_ARGB32).convertToFormat(format);
    QImage to = from.copy();
    for (auto _ : state) {
        QPainter painter(&to);
        painter.setOpacity(0.5);
        painter.setRenderHints(QPainter::SmoothPixmapTransform | QPainter::Antialiasing);
        painter.setTransform(
            QTransform(place.GetM11(), place.GetM21(), place.GetM12(), place.GetM22(), place.GetM13(), place.GetM23()));
        painter.drawImage(0, 0, from);
    }
}

void Effects(benchmark::State& state, Effect::Type type) {
    omp_set_num_threads(1);
    CRasterMemoryBitmap to(Width, Height, 32);
    const Kernel::CPtr<CRasterMemoryBitmap> layer = new CRasterMemoryBitmap(Width, Height, 32);
    layer->Clear(0xFF3070D0, {200, 200, Width - 200, Height - 200});
    CLayerEffects effects;
    effects.GetEffect(type)->SetOn(true);
    for (auto _ : state) {
        effects.Open(layer);
        effects.Draw(to);
        effects.Close();
    }
}

BENCHMARK_CAPTURE(Ours, cross_fade, Texture::CrossFade, 255, {}, 0);
BENCHMARK_CAPTURE(Qts, cross_fade, QImage::Format_RGB32, 255, {});
BENCHMARK_CAPTURE(Ours, with_alpha, Texture::Normal, 100, {}, 0);
BENCHMARK_CAPTURE(Qts, with_alpha, QImage::Format_ARGB32_Premultiplied, 100, {});
BENCHMARK_CAPTURE(Ours, half, Texture::Normal, 255, GetPlace(0), 0);
BENCHMARK_CAPTURE(Ours, half_best, Texture::Normal, 255, GetPlace(0), 1);
BENCHMARK_CAPTURE(Qts, half, QImage::Format_RGB32, 255, GetPlace(0));
BENCHMARK_CAPTURE(Ours, turned, Texture::Normal, 255, GetPlace(30), 0);
BENCHMARK_CAPTURE(Ours, turned_best, Texture::Normal, 255, GetPlace(30), 1);
BENCHMARK_CAPTURE(Qts, turned, QImage::Format_RGB32, 255, GetPlace(30));
BENCHMARK_CAPTURE(Effects, shadow, Effect::OuterShadow);
BENCHMARK_CAPTURE(Effects, bevel, Effect::BevelEmboss);

} // namespace
