#include "engine/video/PixelKernels.h"

#include "platform/kernel/Processor.h"
#include "platform/raster/Blend.h"
#include "platform/raster/PixelRows.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <vector>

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

// A row of sums, each channel apart. Colours are multiplied by alpha.
struct Sums {
    explicit Sums(int width) : blue(static_cast<std::size_t>(width)), green(blue), red(blue), alpha(blue) {}
    std::vector<float> blue, green, red, alpha;
};

PIXEL_LOOP void AddWeighted(Sums& sums, int at, const DWORD* pixels, DWORD missingAlpha, float weight, int count) {
    float *const blue = sums.blue.data() + at, *const green = sums.green.data() + at;
    float *const red = sums.red.data() + at, *const alpha = sums.alpha.data() + at;
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        const DWORD pixel = pixels[i] | missingAlpha;
        const auto channel = [=](int shift) { return static_cast<float>(static_cast<int>(pixel >> shift & 255)); };
        const float part = channel(24) * weight;
        blue[i] += channel(0) * part;
        green[i] += channel(8) * part;
        red[i] += channel(16) * part;
        alpha[i] += part;
    }
}

// Leaves the sums empty.
PIXEL_LOOP void TakePixels(DWORD* pixels, Sums& sums, int count) {
    float *const blue = sums.blue.data(), *const green = sums.green.data();
    float *const red = sums.red.data(), *const alpha = sums.alpha.data();
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        const auto round = [](float value) { return DWORD{Clamp(static_cast<int>(value + 0.5f))}; };
        const float factor = 1 / (std::fabs(alpha[i]) + 1e-3f);
        pixels[i] = round(blue[i] * factor) | round(green[i] * factor) << 8 | round(red[i] * factor) << 16 |
                    round(alpha[i]) << 24;
        blue[i] = green[i] = red[i] = alpha[i] = 0;
    }
}

} // namespace

void SumPictures(const PixelSurface& to, std::span<const WeightedPicture> pictures) {
#pragma omp parallel if (std::int64_t{to.width} * to.height * std::ssize(pictures) > 4'000'000)
    {
        Sums sums(to.width);
        std::vector<DWORD> row(static_cast<std::size_t>(to.width));
        auto* const rowBytes = reinterpret_cast<BYTE*>(row.data());
#pragma omp for
        for (int y = 0; y < to.height; ++y) {
            for (const auto& [pixels, place, weight] : pictures) {
                if (y < place.y || y >= place.y + pixels.height) {
                    continue;
                }
                const BYTE* from = pixels.At(0, y - place.y);
                if (pixels.bytesPerPixel != 4) {
                    ConvertRow(rowBytes, 4, std::exchange(from, rowBytes), pixels.bytesPerPixel, pixels.width);
                }
                AddWeighted(sums, place.x, reinterpret_cast<const DWORD*>(from), pixels.hasAlpha ? 0 : 0xFF000000,
                            static_cast<float>(weight), pixels.width);
            }
            TakePixels(row.data(), sums, to.width);
            ConvertRow(to.At(0, y), to.bytesPerPixel, rowBytes, 4, to.width);
        }
    }
}

void BlendBitmapToBlack(CBaseBitmap& to, int x, int y, int width, int height, const CBaseBitmap& from, int fromX,
                        int fromY) {
    if (from.GetBytesPerPixel() == 4 && to.GetBytesPerPixel() >= 3) {
        Texture::BlendToBlack(to, from, CRect(CPoint(x, y), CSize(width, height)), CPoint(fromX, fromY));
    }
}

} // namespace OrvanAV
