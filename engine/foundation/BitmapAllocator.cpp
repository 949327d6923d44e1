#include "engine/foundation/BitmapAllocator.h"

namespace OrvanAV {

void CBitmapAllocator::SetConstraints(int width, int height, int topDown, PixelFormat format) {
    m_width = width;
    m_height = height;
    m_topDown = topDown;
    m_bitsPerPixel = BitsPerPixel(format);
}

bool CBitmapAllocator::CreateBitmapConstrained(Kernel::CPtr<CBitmap>& bitmap, int width, int height, PixelFormat format,
                                               bool zero, int topDown, CMemBlock* memory) const {
    const auto fits = [](int constraint, int value) { return constraint == Any || value <= constraint; };
    const auto is = [](int constraint, int value) { return constraint == Any || value == constraint; };
    if ((topDown != Any && !is(m_topDown, topDown)) || !fits(m_width, width) || !fits(m_height, height) ||
        !is(m_bitsPerPixel, BitsPerPixel(format))) {
        return false;
    }
    return CreateBitmap(bitmap, std::max(width, m_width), std::max(height, m_height), format, zero, topDown, memory);
}

bool CBitmapAllocator::CreateBitmap(Kernel::CPtr<CBitmap>& bitmap, int width, int height, PixelFormat format, bool zero,
                                    int topDown, CMemBlock* memory) const {
    const Kernel::CPtr<CBitmap> made = new CBitmap(m_allocator);
    if (!made->CreateEx(width, height, format, zero, topDown == 1, memory)) {
        return false;
    }
    bitmap = made;
    return true;
}

} // namespace OrvanAV
