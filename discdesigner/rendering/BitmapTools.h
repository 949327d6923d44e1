#pragma once

#include "platform/drawing/LtBitmap.h"

// The largest rectangle of a shape that fits into another one, in its middle. A smaller one grows only when it may.
CRect FitRectPreservingAspect(const CSize& size, const CRect& into, bool enlarge);

// The smallest rectangle of the size's shape that covers the other, with the same centre.
CRect CoverPreservingAspect(const CSize& size, const CRect& covered);

// A picture in the middle of an empty one, smaller if need be.
Kernel::CPtr<OrvanGDI::CLtBitmap> PutInMiddle(const Kernel::CBaseBitmap& picture, const CSize& size);

// Lays a colour over a part of a bitmap, whose own opacity stays.
void BlendColourRect(Kernel::CBaseBitmap& bitmap, const CRect& area, COLORREF colour, int opacity);
// The same along the inside of a rectangle, within the clip.
void BlendFrame(Kernel::CBaseBitmap& bitmap, const CRect& outer, int width, const CRect& clip, COLORREF colour,
                int opacity);
// The soft shadow of a sheet, to the lower right of it.
void DrawShadow(Kernel::CBaseBitmap& bitmap, const CRect& sheet, int width, const CRect& clip);
