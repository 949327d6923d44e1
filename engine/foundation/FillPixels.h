#pragma once

// Fills of shapes and letters as pixels, and how they come through a mask onto pictures of 32 bits. The mask has a byte
// for each pixel, 255 where the shape covers it all. Rectangles that belong together are equally large and lie inside
// their bitmaps. A fill of nothing changes nothing.

#include "engine/foundation/BitmapAllocator.h"
#include "platform/drawing/Fill.h"

namespace OrvanAV {

// The pixels of a fill, or the opacities of a transparency, for an area of a given size. One colour takes no memory.
class CFillPixels {
public:
    // The transform leads from the fill's controls to the area.
    CFillPixels(const OrvanGDI::CFill* fill, const CSize& size, const O2DLtGeneral& transform,
                CBitmapAllocator* allocator);
    CFillPixels(const CFillPixels&) = delete;
    CFillPixels& operator=(const CFillPixels&) = delete;

    bool IsNone() const { return m_none; } // nothing is to be drawn, or there was no memory
    // Blue, green and red; or an opacity.
    const BYTE* GetRow(int y) const { return m_pixels + y * m_rowStep; }
    int GetStep() const { return m_step; } // bytes to the next pixel: 0 when all are the same

private:
    Kernel::CPtr<CBitmap> m_bitmap;
    DWORD m_value = 0; // of every pixel, when there is no bitmap
    const BYTE* m_pixels = reinterpret_cast<const BYTE*>(&m_value);
    int m_step = 0;
    std::ptrdiff_t m_rowStep = 0;
    bool m_none = false;
};

// The whole bitmap takes its colours from one fill and its alpha from another.
void ComposeColourAndAlpha(Kernel::CBaseBitmap& to, const CFillPixels& colour, const CFillPixels& alpha);
// Writes the shape of a mask in a colour, and forgets what was there.
void FillMaskedColour(Kernel::CBaseBitmap& to, const Kernel::CBaseBitmap& mask, const CRect& toRect,
                      const CRect& maskRect, const CFillPixels& colour, const CFillPixels& alpha);
// Lays a colour over a background. What the mask leaves out is not written: `to` holds the background there already, or
// is the background. With keepAlpha the opacity of the background stays.
void BlendNormalMasked(Kernel::CBaseBitmap& to, const Kernel::CBaseBitmap& background, const Kernel::CBaseBitmap& mask,
                       const CRect& toRect, const CRect& backgroundRect, const CRect& maskRect,
                       const CFillPixels& colour, const CFillPixels& alpha, BYTE opacity, bool keepAlpha);

// Squares that stand for nothing, each cellMask (a power of two) wide.
void FillChequerboard(Kernel::CBaseBitmap& bitmap, COLORREF first, COLORREF second, int cellMask);

} // namespace OrvanAV
