#pragma once

#include "platform/base/Types.h"
#include "platform/raster/RasterTypes.h"

// How rows of pixels come onto others. A pixel is blue, green, red and alpha, from the low byte up; its colours are not
// multiplied by alpha.

// v / 255 to the nearest, for products of two bytes. The same everywhere, so that all ways to draw agree.
constexpr DWORD Div255(DWORD v) {
    return (v + (v >> 8) + 128) >> 8;
}

// Between pixels of three and four bytes, or the same. What had no alpha becomes opaque.
void ConvertRow(BYTE* to, int toBytes, const BYTE* from, int fromBytes, int count);
void MakeOpaque(DWORD* pixels, int count);
void ShowBeforeBlack(DWORD* pixels, int count); // opaque afterwards

struct BlendWay {
    void (*blend)(DWORD* to, const DWORD* from, int count, int opacity);
    bool opacityInAlpha; // the layer's opacity was multiplied into its alpha before; it changes nothing where that is 0
    bool replaces = false; // what was there before does not matter
};
BlendWay GetBlendWay(BlendMode::Type mode);
