#pragma once

#include "engine/foundation/BitmapAllocator.h"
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
