#pragma once

// Pixels that lie in somebody's memory, to be drawn from. A pixel has a byte of blue, green and red each, and perhaps a
// fourth; one byte alone is a grey.

#include "platform/base/Rect.h"

struct PixelView {
    const BYTE* bits = nullptr; // the pixel at the top left
    int width = 0;
    int height = 0;
    std::ptrdiff_t stride = 0; // bytes to the row below; negative where rows are stored from the bottom up
    int bytesPerPixel = 4;
    bool hasAlpha = false; // the fourth byte is an opacity; the colours are not multiplied by it

    // What of `area` lies inside.
    PixelView Part(const CRect& area) const {
        const CRect inside = area & CRect(0, 0, width, height);
        PixelView part = *this;
        part.bits = inside.IsRectEmpty() ? nullptr : bits + inside.top * stride + inside.left * bytesPerPixel;
        part.width = inside.Width();
        part.height = inside.Height();
        return part;
    }
};
