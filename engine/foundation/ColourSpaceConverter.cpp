#include "engine/foundation/ColourSpaceConverter.h"

#include "platform/kernel/Processor.h"

#include <algorithm>

namespace OrvanAV {
namespace {

constexpr DWORD Clamp(int value) {
    return static_cast<DWORD>(value < 0 ? 0 : value > 255 ? 255 : value);
}

// 601 studio range, in 256ths.
constexpr DWORD ConvertPixel(DWORD pixel) {
    const int cr = static_cast<int>(pixel & 255) - 128, cb = static_cast<int>(pixel >> 8 & 255) - 128;
    const int grey = 298 * (static_cast<int>(pixel >> 16 & 255) - 16);
    return Clamp((grey + 516 * cb) >> 8) | Clamp((grey - 100 * cb - 208 * cr) >> 8) << 8 |
           Clamp((grey + 409 * cr) >> 8) << 16 | (pixel & 0xFF000000);
}

PIXEL_LOOP void ConvertRow(const DWORD* from, DWORD* to, int count) {
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        to[i] = ConvertPixel(from[i]);
    }
}
void ConvertRow(const DWORD* from, DWORD* to, int count, int step) {
    for (int i = 0; i < count; ++i) {
        to[i] = ConvertPixel(from[i * step]);
    }
}

} // namespace

void CColourSpaceConverter::Convert(const Kernel::CBaseBitmap& source, Kernel::CBaseBitmap& destination, int step,
                                    Rows rows) {
    ConvertRect(source, {CPoint(), source.Size()}, destination, {CPoint(), destination.Size()}, step, rows);
}

void CColourSpaceConverter::ConvertRect(const Kernel::CBaseBitmap& source, const CRect& sourceRect,
                                        Kernel::CBaseBitmap& destination, const CRect& destinationRect, int step,
                                        Rows rows) {
    const PixelView from = source.GetPixels();
    const PixelSurface to = destination.GetSurface();
    const int width = destinationRect.Width(), height = destinationRect.Height();
#pragma omp parallel for if (std::int64_t{width} * height > 4'000'000) // below, waking the threads takes longer
    for (int y = 0; y < height; ++y) {
        const int row = rows == AllRows ? y : rows == EvenRows ? y & ~1 : std::min(y | 1, height - 1);
        const auto* const pixels =
            reinterpret_cast<const DWORD*>(from.At(sourceRect.left, sourceRect.top + row * step));
        auto* const target = reinterpret_cast<DWORD*>(to.At(destinationRect.left, destinationRect.top + y));
        if (step == 1) {
            ConvertRow(pixels, target, width);
        } else {
            ConvertRow(pixels, target, width, step);
        }
    }
}

} // namespace OrvanAV
