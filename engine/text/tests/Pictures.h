#pragma once

#include "engine/foundation/BitmapAllocator.h"
#include "platform/drawing/Fill.h"
#include "platform/drawing/FilterManager.h"
#include "platform/raster/LayerEffects.h"
#include "platform/windows/TestInput.h"

#include <gtest/gtest.h>

namespace OrvanAV {

class WithFonts : public testing::Test {
protected:
    WithFonts() { TestInput::Start(); }
};

inline Kernel::CPtr<CBitmap> MakeBitmap(int width, int height) { // transparent
    Kernel::CPtr<CBitmap> bitmap;
    CBitmapAllocator().CreateBitmap(bitmap, width, height, PixelFormat::Bgra32, true, 1);
    return bitmap;
}

inline DWORD GetPixel(const Kernel::CBaseBitmap& bitmap, int x, int y) {
    return *reinterpret_cast<const DWORD*>(bitmap.GetBits(CPoint(x, y)));
}

inline CRect GetPainted(const Kernel::CBaseBitmap& bitmap) {
    CRect box;
    for (int y = 0; y < bitmap.Height(); ++y) {
        for (int x = 0; x < bitmap.Width(); ++x) {
            if (GetPixel(bitmap, x, y) >> 24) {
                box |= CRect(x, y, x + 1, y + 1);
            }
        }
    }
    return box;
}

// How many pixels differ plainly, as they look before grey.
inline int CountDifferences(const Kernel::CBaseBitmap& a, const Kernel::CBaseBitmap& b, const CPoint& inB = {},
                            int tolerance = 40) {
    const auto seen = [](DWORD pixel, int shift) { return (int(pixel >> shift & 255) - 128) * int(pixel >> 24) / 255; };
    int count = 0;
    for (int y = 0; y < a.Height(); ++y) {
        for (int x = 0; x < a.Width(); ++x) {
            const DWORD first = GetPixel(a, x, y), second = GetPixel(b, x + inB.x, y + inB.y);
            count += std::ranges::any_of(
                std::array{0, 8, 16}, [&](int by) { return std::abs(seen(first, by) - seen(second, by)) > tolerance; });
        }
    }
    return count;
}

// A picture that differs is written to the folder in which the test runs. If it is right, it is the new reference.
inline void ExpectReference(const Kernel::CBaseBitmap& picture, const char* name, int mostPixels, int tolerance = 40) {
    const CString file = CString::FromUtf8(name) + u".png";
    const auto reference = OrvanGDI::FilterManager().Load(CString::FromUtf8(TEST_DATA "/") + file, 32);
    if (!reference || reference->Size() != picture.Size() ||
        CountDifferences(picture, *reference, {}, tolerance) > mostPixels) {
        OrvanGDI::FilterManager().Save(picture, file);
        ADD_FAILURE() << name;
    }
}

template<class Gradient>
Gradient MakeGradient(COLORREF from, COLORREF to) {
    Gradient gradient;
    gradient.SetColourIntPairs({{OrvanGDI::CRGBColour(from), 0}, {OrvanGDI::CRGBColour(to), 10000}});
    return gradient;
}

inline CLayerEffects MakeShadow(double distance, double radius, double angle = 0) { // black
    CShadowEffect shadow(Effect::OuterShadow);
    shadow.SetOn(true);
    shadow.SetAngle(angle);
    shadow.SetDistance(distance);
    shadow.SetRadius(radius);
    shadow.SetPrimaryOpacity(255);
    CLayerEffects effects;
    effects.SetEffect(shadow);
    return effects;
}

} // namespace OrvanAV
