#include "engine/effects/RowOps.h"

#include "platform/raster/PixelRows.h"

namespace OrvanAV::Effects {

void ForRows(int threads, int count, const std::function<void(int row)>& function) {
#pragma omp parallel for schedule(static) num_threads(std::max(threads, 1))
    for (int row = 0; row < count; ++row) {
        function(row);
    }
}

CmdResult CRowOp::ExecuteBitmaps(CBitmap& output, CBitmap& input, CBitmapAllocator*, const CRect& outputRect,
                                 const CRect& inputRect) {
    const PixelSurface to = output.GetSurface().Part(outputRect);
    const PixelView from = input.GetPixels().Part(inputRect);
    if (!to.bits || !from.bits) {
        return outputRect.IsRectEmpty() ? CmdDone : CmdFailed;
    }
    if (to.bytesPerPixel < 3 || from.bytesPerPixel < 3) {
        return CmdFailed;
    }
    ForRows(m_threadCount, to.height, [&](int y) {
        if (to.bits == from.bits && to.bytesPerPixel == 4) {
            return MapRow(reinterpret_cast<DWORD*>(to.At(0, y)), to.width);
        }
        DWORD pixels[512];
        auto* const bytes = reinterpret_cast<BYTE*>(pixels);
        for (int x = 0; x < to.width; x += std::ssize(pixels)) {
            const int count = std::min<int>(to.width - x, std::ssize(pixels));
            ConvertRow(bytes, 4, from.At(x, y), from.bytesPerPixel, count);
            MapRow(pixels, count);
            ConvertRow(to.At(x, y), to.bytesPerPixel, bytes, 4, count);
        }
    });
    return CmdDone;
}

bool AddAlpha(INPLACESTRUCT& work, int threads) {
    CBitmap& bitmap = *work.bitmap;
    if (bitmap.GetBitsPerPixel() != 32) {
        const Kernel::CPtr<CBitmap> wide = new CBitmap(bitmap.GetAlloc());
        if (!wide->CreateEx(bitmap.Width(), bitmap.Height(), PixelFormat::Bgra32, false, true)) {
            return false;
        }
        wide->BitBlt(0, 0, bitmap.Width(), bitmap.Height(), bitmap, 0, 0);
        work.bitmap = wide;
    } else if (!IsDrawnWithAlpha(bitmap.GetPixelFormat())) {
        const PixelSurface pixels = bitmap.GetSurface();
        ForRows(threads, pixels.height,
                [&](int y) { MakeOpaque(reinterpret_cast<DWORD*>(pixels.At(0, y)), pixels.width); });
    }
    work.bitmap->SetPixelFormat(PixelFormat::Bgra32);
    return true;
}

} // namespace OrvanAV::Effects
