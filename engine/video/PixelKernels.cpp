#include "engine/video/PixelKernels.h"

#include "engine/foundation/Rounding.h"
#include "platform/kernel/Processor.h"
#include "platform/raster/Blend.h"
#include "platform/raster/PixelRows.h"

#include <algorithm>
#include <cstring>

namespace OrvanAV {
namespace {

using Kernel::CBaseBitmap;

// By value, unlike those of the library, which keep loops from being vectorised.
template<class T>
constexpr T Least(T a, T b) {
    return a < b ? a : b;
}
template<class T>
constexpr T Most(T a, T b) {
    return a < b ? b : a;
}
constexpr DWORD Select(bool first, DWORD a, DWORD b) { // computes both, without a branch
    const DWORD mask = 0 - DWORD{first};
    return (a & mask) | (b & ~mask);
}
constexpr BYTE Clamp(int value) {
    return static_cast<BYTE>(Least(Most(value, 0), 255));
}

} // namespace

// --- Single rows -----------------------------------------------------------------------------------------------------
PIXEL_LOOP void AverageRows(BYTE* to, const BYTE* from, std::ptrdiff_t down, int count) {
    const BYTE* const next = from + down;
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        to[i] = static_cast<BYTE>((from[i] + next[i] + 1) >> 1);
    }
}

PIXEL_LOOP void InterpolateRowsCubic(BYTE* to, const BYTE* from, std::ptrdiff_t down, int count) {
    const BYTE *const above = from - down, *const next = from + down, *const below = next + down;
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        to[i] = Clamp((9 * (from[i] + next[i]) - (above[i] + below[i]) + 8) >> 4);
    }
}

PIXEL_LOOP void InterpolateRowsSharpCubic(BYTE* to, const BYTE* from, std::ptrdiff_t down, int count) {
    const BYTE *const above = from - down, *const next = from + down, *const below = next + down;
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        to[i] = Clamp((5 * (from[i] + next[i]) - (above[i] + below[i]) + 4) >> 3);
    }
}

PIXEL_LOOP void MedianRows(BYTE* to, const BYTE* from, std::ptrdiff_t down, int count) {
    const BYTE *const above = from - down, *const below = from + down;
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        const BYTE low = Least(above[i], below[i]), high = Most(above[i], below[i]);
        to[i] = Least(Most(from[i], low), high);
    }
}

PIXEL_LOOP void AccumulateRowWeighted(BYTE* to, const BYTE* from, int weight, int count) {
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        to[i] = Clamp((64 * to[i] + ((from[i] * weight) >> 9) + 32) >> 6);
    }
}

// --- Rows of a bitmap ------------------------------------------------------------------------------------------------
namespace {

// The rows of a bitmap, from a column on.
class Source {
public:
    Source(const CBaseBitmap& bitmap, int x) : m_top(bitmap.GetBits(CPoint(x, 0))), m_down(bitmap.GetRowByteInc()) {}
    explicit operator bool() const { return m_top; }
    const BYTE* operator[](int row) const { return m_top + row * m_down; }
    std::ptrdiff_t Down(int rows) const { return rows * m_down; }

private:
    const BYTE* const m_top;
    const std::ptrdiff_t m_down;
};

// Gives each row to a function: where to write, the source, and the number of the row there. Pictures beyond HD are
// shared among threads, for smaller ones waking these takes longer; not within one bitmap, where the order counts.
template<class Function>
void ForRows(CBaseBitmap& to, int toX, int toY, int width, int toStep, int rows, const CBaseBitmap& from, int fromX,
             int fromY, int fromStep, Function&& function) {
    BYTE* const target = to.GetBits(CPoint(toX, toY));
    const Source source(from, fromX);
    if (width <= 0 || !target || !source) {
        return;
    }
    const std::ptrdiff_t down = std::ptrdiff_t{toStep} * to.GetRowByteInc();
    const bool shared = &to != &from && std::int64_t{width} * rows > 4'000'000;
#pragma omp parallel for if (shared)
    for (int row = 0; row < rows; ++row) {
        function(target + row * down, source, fromY + row * fromStep);
    }
}

bool CanConvert(const CBaseBitmap& to, const CBaseBitmap& from) {
    const int toBytes = to.GetBytesPerPixel(), fromBytes = from.GetBytesPerPixel();
    return toBytes == fromBytes || (toBytes >= 3 && fromBytes >= 3);
}
// Of a row in both bitmaps; 0, so that nothing is written, when their pixels differ.
int CountBytes(const CBaseBitmap& to, const CBaseBitmap& from, int width) {
    return to.GetBytesPerPixel() == from.GetBytesPerPixel() ? width * from.GetBytesPerPixel() : 0;
}

// The rows that can be read.
struct Bounds {
    int first, end;
    Bounds(const CBaseBitmap& bitmap, int from, int to)
        : first(std::max(from, 0)), end(to < 0 ? bitmap.Height() : to) {}
};

} // namespace

void CopyRows(CBaseBitmap& to, int toX, int toY, int width, int toStep, int rows, const CBaseBitmap& from, int fromX,
              int fromY, int fromStep) {
    if (CanConvert(to, from)) {
        const int toBytes = to.GetBytesPerPixel(), fromBytes = from.GetBytesPerPixel();
        ForRows(to, toX, toY, width, toStep, rows, from, fromX, fromY, fromStep,
                [=](BYTE* target, const Source& source, int row) {
                    ConvertRow(target, toBytes, source[row], fromBytes, width);
                });
    }
}

void AverageFieldRows(CBaseBitmap& to, int toX, int toY, int width, int toStep, int rows, const CBaseBitmap& from,
                      int fromX, int fromY, int fromStep, int distance) {
    const int bytes = CountBytes(to, from, width);
    ForRows(to, toX, toY, width, toStep, rows, from, fromX, fromY, fromStep,
            [=](BYTE* target, const Source& source, int row) {
                AverageRows(target, source[row], source.Down(distance), bytes);
            });
}

void MedianFieldRows(CBaseBitmap& to, int toX, int toY, int width, int toStep, int rows, const CBaseBitmap& from,
                     int fromX, int fromY, int fromStep, int distance, int first, int end) {
    const Bounds bounds(from, first, end);
    const int bytes = CountBytes(to, from, width);
    ForRows(to, toX, toY, width, toStep, rows, from, fromX, fromY, fromStep,
            [=](BYTE* target, const Source& source, int row) {
                if (row >= bounds.first + distance && row < bounds.end - distance) {
                    MedianRows(target, source[row], source.Down(distance), bytes);
                } else {
                    const int nearest = row < bounds.first + distance ? bounds.first : bounds.end - 1;
                    std::memmove(target, source[nearest], static_cast<std::size_t>(bytes));
                }
            });
}

void InterpolateFieldRows(CBaseBitmap& to, int toX, int toY, int width, int toStep, int rows, const CBaseBitmap& from,
                          int fromX, int fromY, int fromStep, int distance, int type, int first, int end) {
    if (type < RowInterpolation_Copy || type > RowInterpolation_SharpCubic) {
        return;
    }
    const Bounds bounds(from, first, end);
    const int bytes = CountBytes(to, from, width);
    ForRows(to, toX, toY, width, toStep, rows, from, fromX, fromY, fromStep,
            [=](BYTE* target, const Source& source, int row) {
                const std::ptrdiff_t down = source.Down(distance);
                const bool inside = row >= bounds.first && row < bounds.end;
                if (inside && type >= RowInterpolation_Cubic && row >= bounds.first + distance &&
                    row < bounds.end - 2 * distance) {
                    const auto interpolate =
                        type == RowInterpolation_Cubic ? InterpolateRowsCubic : InterpolateRowsSharpCubic;
                    interpolate(target, source[row], down, bytes);
                } else if (inside && type != RowInterpolation_Copy && row < bounds.end - distance) {
                    AverageRows(target, source[row], down, bytes);
                } else {
                    const int nearest = inside && type == RowInterpolation_Copy ? row
                                        : row < bounds.first                    ? bounds.first
                                                                                : bounds.end - 1;
                    std::memmove(target, source[nearest], static_cast<std::size_t>(bytes));
                }
            });
}

// --- Whole pictures --------------------------------------------------------------------------------------------------
void FillBitmapRect(CBaseBitmap& bitmap, int x, int y, int width, int height, DWORD colour) {
    if (bitmap.GetBytesPerPixel() >= 3) {
        bitmap.Clear(colour, CRect(CPoint(x, y), CSize(width, height)));
    }
}

void CopyBitmapOffset(CBaseBitmap& to, const CBaseBitmap& from, int dx, int dy, const CRect* part) {
    if (to.GetBytesPerPixel() != from.GetBytesPerPixel()) {
        return;
    }
    const CRect all(0, 0, to.Width(), to.Height());
    CRect area(0, 0, from.Width(), from.Height());
    if (part) {
        area &= *part;
    }
    area = (area + CPoint(dx, dy)) & all;
    const auto clear = [&](const CRect& rect) { to.Clear(0, rect); };
    clear({0, 0, all.right, area.top});
    clear({0, area.top, area.left, area.bottom});
    clear({area.right, area.top, all.right, area.bottom});
    clear({0, area.bottom, all.right, all.bottom});
    CopyRows(to, area.left, area.top, area.Width(), 1, area.Height(), from, area.left - dx, area.top - dy, 1);
}

namespace {

// Gives a row to a function in pixels of another size, in pieces where it has to be converted.
template<class Function>
void WithPixels(int bytes, const BYTE* from, int fromBytes, int width, Function&& function) {
    if (bytes == fromBytes) {
        return function(0, from, width);
    }
    constexpr int most = 1024;
    BYTE converted[most * 4];
    for (int at = 0; at < width; at += most) {
        const int count = std::min(width - at, most);
        ConvertRow(converted, bytes, from + at * fromBytes, fromBytes, count);
        function(at, converted, count);
    }
}

// Beyond this the products of a pixel would leave 32 bits.
int FixedWeight(double weight, int one) {
    return static_cast<int>(RoundHalfUp(std::clamp(weight, -128.0, 128.0) * one));
}

// Colours are an average, by opacity and weight; opacities add up. 256 is the full weight.
PIXEL_LOOP void AccumulateAlphaRow(DWORD* to, const DWORD* from, int weight, int pixels) {
    constexpr int opaque = 65152; // 254.5 * 256
#pragma omp simd
    for (int i = 0; i < pixels; ++i) {
        const DWORD above = from[i], below = to[i];
        const int more = static_cast<int>(above >> 24) * weight, old = static_cast<int>(below >> 24) * 256;
        const int sum = more + old;
        const auto mix = [&](int shift) {
            const int product =
                static_cast<int>(above >> shift & 255) * more + static_cast<int>(below >> shift & 255) * old;
            const int colour = Least(Most(product, 0), 255 * 255 * 256); // floats are exact up to there
            const int part = static_cast<int>(static_cast<float>(colour) / static_cast<float>(Most(sum, 1)));
            const DWORD full = Div255(static_cast<DWORD>(colour + 128) >> 8);
            return Select(sum < opaque, static_cast<DWORD>(Least(part, 255)), full) << shift;
        };
        const DWORD alpha = static_cast<DWORD>(Least((sum + 128) >> 8, 255));
        to[i] = Select(sum > 0, mix(0) | mix(8) | mix(16) | alpha << 24, below);
    }
}

} // namespace

void AccumulateBitmapWeighted(CBaseBitmap& to, int x, int y, int width, int height, const CBaseBitmap& from,
                              double weight, int fromX, int fromY) {
    if (to.HasAlphaChannel()) {
        return AccumulateAlphaWeighted(to, x, y, width, height, from, weight, fromX, fromY);
    }
    if (CanConvert(to, from)) {
        const int bytes = to.GetBytesPerPixel(), fromBytes = from.GetBytesPerPixel();
        const int fixed = FixedWeight(weight, 32768);
        ForRows(to, x, y, width, 1, height, from, fromX, fromY, 1, [=](BYTE* target, const Source& source, int row) {
            WithPixels(bytes, source[row], fromBytes, width, [=](int at, const BYTE* pixels, int count) {
                AccumulateRowWeighted(target + at * bytes, pixels, fixed, count * bytes);
            });
        });
    }
}

void AccumulateAlphaWeighted(CBaseBitmap& to, int x, int y, int width, int height, const CBaseBitmap& from,
                             double weight, int fromX, int fromY) {
    if (to.GetBytesPerPixel() == 4 && CanConvert(to, from)) {
        const int fromBytes = from.GetBytesPerPixel(), fixed = FixedWeight(weight, 256);
        ForRows(to, x, y, width, 1, height, from, fromX, fromY, 1, [=](BYTE* target, const Source& source, int row) {
            WithPixels(4, source[row], fromBytes, width, [=](int at, const BYTE* pixels, int count) {
                AccumulateAlphaRow(reinterpret_cast<DWORD*>(target) + at, reinterpret_cast<const DWORD*>(pixels), fixed,
                                   count);
            });
        });
    }
}

void BlendBitmapToBlack(CBaseBitmap& to, int x, int y, int width, int height, const CBaseBitmap& from, int fromX,
                        int fromY) {
    if (from.GetBytesPerPixel() == 4 && to.GetBytesPerPixel() >= 3) {
        Texture::BlendToBlack(to, from, CRect(CPoint(x, y), CSize(width, height)), CPoint(fromX, fromY));
    }
}

} // namespace OrvanAV
