#include "engine/effects/filters/FilterOp.h"

namespace OrvanAV::Effects {

Kernel::CPtr<CBitmap> MakeBitmapBeside(const CBitmap& other, const CSize& size, PixelFormat format) {
    const Kernel::CPtr<CBitmap> bitmap = new CBitmap(other.GetAlloc());
    return bitmap->CreateEx(size.cx, size.cy, format, false, true) ? bitmap : nullptr;
}

bool GiveFourBytes(Kernel::CPtr<CBitmap>& bitmap) {
    if (bitmap->GetBytesPerPixel() != 4) {
        const Kernel::CPtr<CBitmap> copy = MakeBitmapBeside(*bitmap, bitmap->Size(), PixelFormat::Bgr32);
        if (!copy) {
            return false;
        }
        copy->BitBlt(0, 0, copy->Width(), copy->Height(), *bitmap, 0, 0);
        bitmap = copy;
    }
    return true;
}

} // namespace OrvanAV::Effects
