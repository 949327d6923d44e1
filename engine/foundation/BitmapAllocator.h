#pragma once

#include "engine/foundation/Bitmap.h"

namespace OrvanAV {

// Makes bitmaps on one allocator, if need be all of the same kind: then a smaller one gets the common size, and one
// that does not fit is refused.
class CBitmapAllocator {
public:
    static constexpr int Any = -1;

    explicit CBitmapAllocator(CMemAllocator* allocator = GetMemAllocator()) : m_allocator(allocator) {}

    void SetConstraints(int width, int height, int topDown, PixelFormat format); // each may be Any

    // topDown: 1, 0, or Any for rows from the bottom up. False when the bitmap cannot be made.
    bool CreateBitmapConstrained(Kernel::CPtr<CBitmap>& bitmap, int width, int height, PixelFormat format, bool zero,
                                 int topDown, CMemBlock* memory = nullptr) const;
    bool CreateBitmap(Kernel::CPtr<CBitmap>& bitmap, int width, int height, PixelFormat format, bool zero, int topDown,
                      CMemBlock* memory = nullptr) const;

private:
    CMemAllocator* m_allocator;
    int m_width = Any;
    int m_height = Any;
    int m_bitsPerPixel = Any;
    int m_topDown = Any;
};

} // namespace OrvanAV
