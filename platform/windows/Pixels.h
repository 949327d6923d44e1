#pragma once

// Pixels that lie in somebody's memory. A pixel has a byte of blue, green and red each, and perhaps a fourth; one byte
// alone is a grey.

#include "platform/base/Rect.h"

#include <cmath>

template<class Byte>
struct Pixels {
    Byte* bits = nullptr; // the pixel at the top left
    int width = 0;
    int height = 0;
    std::ptrdiff_t stride = 0; // bytes to the row below; negative where rows are stored from the bottom up
    int bytesPerPixel = 4;
    bool hasAlpha = false; // the fourth byte is an opacity; the colours are not multiplied by it
    // The same picture with twice the pixels in each direction, for fine screens, or null. Its rows lie 2 * stride
    // apart.
    Byte* doubled = nullptr;

    Byte* At(int x, int y) const { return bits + y * stride + x * bytesPerPixel; }
    CRect Bounds() const { return {0, 0, width, height}; }

    // What of `area` lies inside.
    Pixels Part(const CRect& area) const {
        const CRect inside = area & Bounds();
        Pixels part = *this;
        part.bits = inside.IsRectEmpty() ? nullptr : At(inside.left, inside.top);
        part.doubled =
            part.bits && doubled ? doubled + 4 * inside.top * stride + 2 * inside.left * bytesPerPixel : nullptr;
        part.width = inside.Width();
        part.height = inside.Height();
        return part;
    }

    Pixels Doubled() const { return {doubled, 2 * width, 2 * height, 2 * stride, bytesPerPixel, hasAlpha}; }

    operator Pixels<const Byte>() const { return {bits, width, height, stride, bytesPerPixel, hasAlpha, doubled}; }
};

using PixelView = Pixels<const BYTE>; // to read
using PixelSurface = Pixels<BYTE>;    // to draw on

// What is drawn on. On a fine screen each step of a place takes more than one pixel, perhaps a step and a quarter.
struct Surface {
    PixelSurface pixels;
    CSize size; // in steps
    double scale = 1;

    Surface() = default;
    Surface(const PixelSurface& all) : pixels(all), size(all.width, all.height) {}
    Surface(const PixelSurface& all, const CSize& itsSize, double itsScale)
        : pixels(all), size(itsSize), scale(itsScale) {}

    CRect Bounds() const { return CRect(CPoint(), size); }
    Surface Part(const CRect& area) const { return {pixels.Part(ToPixels(area)), (area & Bounds()).Size(), scale}; }

    // Edges are rounded, not sizes, so what meets here meets there. The last edge is that of the pixels.
    CRect ToPixels(const CRect& rect) const {
        const auto edge = [this](int place, int end, int last) {
            return scale == 1 ? place : place == end ? last : static_cast<int>(std::floor(place * scale + 0.5));
        };
        return {edge(rect.left, size.cx, pixels.width), edge(rect.top, size.cy, pixels.height),
                edge(rect.right, size.cx, pixels.width), edge(rect.bottom, size.cy, pixels.height)};
    }
    CRect Around(const CRect& changed) const { // all steps that these pixels touch
        const auto before = [this](int pixel) { return static_cast<int>(std::floor(pixel / scale)); };
        const auto behind = [this](int pixel) { return static_cast<int>(std::ceil(pixel / scale)); };
        return {before(changed.left), before(changed.top), behind(changed.right), behind(changed.bottom)};
    }
};

// Where `part` of a picture comes to lie when all of `from` is stretched to `to`.
constexpr CRect MapPart(const CRect& part, const CRect& from, const CRect& to) {
    const auto map = [](std::int64_t place, int length, int newLength) {
        return length ? static_cast<int>(place * newLength / length) : 0;
    };
    return {to.left + map(part.left - from.left, from.Width(), to.Width()),
            to.top + map(part.top - from.top, from.Height(), to.Height()),
            to.left + map(part.right - from.left, from.Width(), to.Width()),
            to.top + map(part.bottom - from.top, from.Height(), to.Height())};
}
