#pragma once

// Images that exist only as a recipe. They are put together from simpler ones, and only what shows in the end is ever
// worked out, a row at a time, while it is in the processor's cache. Pixels are 0xAARRGGBB, with colours that are not
// multiplied by alpha. Several threads may ask one image for rows at the same time.

#include "platform/windows/Pixels.h"

#include <functional>

namespace OrvanAV::Compositors {

// Pixels side by side.
struct Run {
    static constexpr int Longest = 2048; // so that the stack has room for them

    int y, left, right;
    int Count() const { return right - left; }
};

using Image = std::function<void(const Run& run, DWORD* pixels)>;
using Mask = std::function<void(const Run& run, BYTE* shares)>; // of the second of two images, 0 to 255

// An image whose pixels lie in memory. Beside its rectangle it is transparent.
struct Picture {
    PixelView pixels;
    CRect rect;

    void operator()(const Run& run, DWORD* to) const;
    Picture Within(const CRect& part) const;
};

Image Flat(DWORD colour);
Image Wiped(Image from, Image to, Mask mask);
Image Faded(Image from, Image to, double share);

// Both answer colours without alpha. The part of the second is in 256ths; light and white run from 0 to 1.
inline DWORD MixColours(DWORD first, DWORD second, DWORD part) {
    const DWORD redAndBlue = (first & 0xFF00FF) * (256 - part) + (second & 0xFF00FF) * part + 0x800080;
    const DWORD green = (first & 0xFF00) * (256 - part) + (second & 0xFF00) * part + 0x8000;
    return (redAndBlue >> 8 & 0xFF00FF) | (green >> 8 & 0xFF00);
}
inline DWORD Lit(DWORD colour, float light, float white) {
    return MixColours(MixColours(0, colour, DWORD(int(light * 256 + 0.5f))), 0xFFFFFF, DWORD(int(white * 256)));
}

// Lets pixels wander to others, alpha included. The more transparent a pixel is, the less its colour counts.
void MixRow(DWORD* pixels, const DWORD* others, const BYTE* shares, int count);

// The surface has 32 bits a pixel and begins at the origin. Answers whether all of it became opaque.
bool Paint(const Image& image, const PixelSurface& surface, const CPoint& origin);

// All that lies on one side of a straight line.
struct HalfPlane {
    double perX, perY, atOrigin; // how far inside a place is

    double GetDepth(int x, int y) const {
        return perX * (x + 0.5) + perY * (y + 0.5) + atOrigin;
    } // of a pixel's middle
    Run Clip(Run run, double leastDepth) const;
};

// The depth of a half plane along a run, for loops over its pixels.
struct Slope {
    Slope(const HalfPlane& plane, const Run& run)
        : first(float(plane.GetDepth(run.left, run.y))), step(float(plane.perX)) {}
    float operator()(int i) const { return first + step * float(i); }

    float first, step;
};

} // namespace OrvanAV::Compositors
