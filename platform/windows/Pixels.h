#pragma once

// Pixels that lie in somebody's memory. A pixel has a byte of blue, green and red each, and perhaps a fourth; one byte
// alone is a grey.

#include "platform/base/Rect.h"

template<class Byte>
struct Pixels {
    Byte* bits = nullptr; // the pixel at the top left
    int width = 0;
    int height = 0;
    std::ptrdiff_t stride = 0; // bytes to the row below; negative where rows are stored from the bottom up
    int bytesPerPixel = 4;
    bool hasAlpha = false; // the fourth byte is an opacity; the colours are not multiplied by it

    Byte* At(int x, int y) const { return bits + y * stride + x * bytesPerPixel; }
    CRect Bounds() const { return {0, 0, width, height}; }

    // What of `area` lies inside.
    Pixels Part(const CRect& area) const {
        const CRect inside = area & Bounds();
        Pixels part = *this;
        part.bits = inside.IsRectEmpty() ? nullptr : At(inside.left, inside.top);
        part.width = inside.Width();
        part.height = inside.Height();
        return part;
    }

    operator Pixels<const Byte>() const { return {bits, width, height, stride, bytesPerPixel, hasAlpha}; }
};

using PixelView = Pixels<const BYTE>; // to read
using PixelSurface = Pixels<BYTE>;    // to draw on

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
