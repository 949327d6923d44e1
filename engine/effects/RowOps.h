#pragma once

// For operations that go through a picture row by row. A pixel is blue, green, red and alpha, from the low byte up.

#include "engine/effects/EffectParams.h"
#include "platform/kernel/Processor.h"

#include <functional>

namespace OrvanAV::Effects {

// Each thread gets one block of the rows.
void ForRows(int threads, int count, const std::function<void(int row)>& function);

constexpr int Blue(DWORD pixel) {
    return pixel & 255;
}
constexpr int Green(DWORD pixel) {
    return pixel >> 8 & 255;
}
constexpr int Red(DWORD pixel) {
    return pixel >> 16 & 255;
}
constexpr int Alpha(DWORD pixel) {
    return pixel >> 24;
}
constexpr DWORD MakePixel(DWORD blue, DWORD green, DWORD red, DWORD alpha) {
    return blue | green << 8 | red << 16 | alpha << 24;
}
// Of a picture with alpha. Where nothing is seen there still are colours, as the green of a screen that was keyed out.
constexpr DWORD WithoutHiddenColours(DWORD pixel) {
    return pixel >> 24 ? pixel : 0;
}
constexpr int Luminance(DWORD pixel) {
    return (119538 * Blue(pixel) + 615514 * Green(pixel) + 313524 * Red(pixel) + 524288) >> 20;
}

// By value: the references of std::min and its kin keep a loop from doing several pixels at once.
template<class T>
constexpr T Smaller(T a, T b) {
    return a < b ? a : b;
}
template<class T>
constexpr T Larger(T a, T b) {
    return a > b ? a : b;
}
template<class T>
constexpr T Limit(T value, T least, T most) {
    return Smaller(Larger(value, least), most);
}

// Changes each pixel by itself.
class CRowOp : public CEffectOp {
protected:
    // On several threads at once. The fourth byte means nothing in a picture without alpha.
    virtual void MapRow(DWORD* pixels, int count) const = 0;

    CmdResult ExecuteBitmaps(CBitmap& output, CBitmap& input, CBitmapAllocator*, const CRect& outputRect,
                             const CRect& inputRect) override;
};

// For operations that make parts of a picture transparent: gives it an alpha channel, all opaque, if it has none.
// False: there is no memory.
bool AddAlpha(INPLACESTRUCT& work, int threads);

// SetIntoTarget for an operation that takes what it needs from the whole set.
template<class Op, class Params>
bool SetInto(CParamsTarget* target, const Params& params) {
    Op* const op = dynamic_cast<Op*>(target);
    if (op) {
        op->Set(params);
    }
    return op;
}

} // namespace OrvanAV::Effects
