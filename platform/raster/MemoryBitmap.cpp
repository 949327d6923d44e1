#include "platform/raster/MemoryBitmap.h"

bool CRasterMemoryBitmap::Attach(const BITMAPINFOHEADER& header, BYTE* bits) {
    const int depth = header.biBitCount;
    if (!bits || header.biCompression || header.biWidth <= 0 || !header.biHeight || header.biHeight == INT32_MIN ||
        (depth != 8 && depth != 24 && depth != 32)) {
        return false;
    }
    const bool bottomUp = header.biHeight > 0;
    PixelMemory::Attach(bits, header.biWidth, std::abs(header.biHeight), depth,
                        bottomUp ? Kernel::BitmapOrigin::BottomUp : Kernel::BitmapOrigin::TopDown);
    return true;
}
