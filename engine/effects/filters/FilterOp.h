#pragma once

// What the operations of the filters share.

#include "engine/effects/EffectSettings.h"
#include "engine/effects/RowOps.h"
#include "engine/foundation/Rounding.h"

namespace OrvanAV::Effects {

// An operation that reads all it needs from its copy of the set that it was given last.
template<class Params, class Base = CEffectOp>
class TFilterOp : public Base {
public:
    void Set(const Params& params) { m_params = params; } // with its time and its transform

protected:
    Params m_params;
};

// Lets films store a class of sets, and ties it to its operation.
#define ENTER_FILTER(Params, Op)                                                                                       \
    ENTER_EFFECT(Params)                                                                                               \
    CParamsTarget* Params::CreateTarget() const {                                                                      \
        return new Op;                                                                                                 \
    }                                                                                                                  \
    bool Params::SetIntoTarget(CParamsTarget* target) const {                                                          \
        return SetInto<Op>(target, *this);                                                                             \
    }

// Pixels of four bytes, found by their places in the frame.
template<class Byte>
struct PlacedPixels {
    Pixels<Byte> pixels;
    CPoint place; // of the one at the top left

    auto* At(int x, int y) const {
        using Pixel = std::conditional_t<std::is_const_v<Byte>, const DWORD, DWORD>;
        return reinterpret_cast<Pixel*>(pixels.At(x - place.x, y - place.y));
    }
    Pixels<Byte> Part(const CRect& rect) const { return pixels.Part(rect - place); }
    DWORD GetMissingAlpha() const { return pixels.hasAlpha ? 0 : 0xFF000000; } // what makes a pixel complete
};
inline PlacedPixels<const BYTE> ToRead(const CBitmap& bitmap, const CRect& bitmapRect) {
    return {bitmap.GetPixels(), bitmapRect.TopLeft()};
}
inline PlacedPixels<BYTE> ToWrite(CBitmap& bitmap, const CRect& bitmapRect) {
    return {bitmap.GetSurface(), bitmapRect.TopLeft()};
}

// Null, and false, when there is no memory.
Kernel::CPtr<CBitmap> MakeBitmapBeside(const CBitmap& other, const CSize& size, PixelFormat format); // not cleared
bool GiveFourBytes(Kernel::CPtr<CBitmap>& bitmap); // one with fewer for a pixel is replaced by a copy

// Halves go up. Beyond the limit, which whoever multiplies the result chooses, nothing would look different.
inline int RoundWithin(double value, int limit) {
    return static_cast<int>(std::clamp<std::int64_t>(RoundHalfUp(value), -limit, limit));
}

// In a PIXEL_LOOP: several at once. A loop that makes function objects itself would do one after the other.
template<class Function>
[[gnu::always_inline, gnu::flatten]] inline void ForPixels(int count, const Function function) {
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        function(i);
    }
}
constexpr DWORD ToByte(int value) {
    return static_cast<DWORD>(Limit(value, 0, 255));
}
// A pixel with the alpha of another; `colourAt` answers the byte that lies 0, 8 or 16 bits up.
template<class Function>
constexpr DWORD WithColours(DWORD withAlpha, Function&& colourAt) {
    return colourAt(0) | colourAt(8) << 8 | colourAt(16) << 16 | (withAlpha & 0xFF000000);
}
constexpr int ByteAt(DWORD pixel, int shift) {
    return static_cast<int>(pixel >> shift & 255);
}

} // namespace OrvanAV::Effects
