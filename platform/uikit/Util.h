#pragma once

// Colours and areas that many windows draw.

#include "platform/windows/Pixels.h"

class CDC;

namespace OUIUtil {

COLORREF GetColourShade(COLORREF colour, double brightness);   // 1: as it is; 0: black
COLORREF GetColourBlend(COLORREF a, COLORREF b, double share); // so much of `a`, the rest of `b`
void DrawGradient(CDC& dc, const CRect& rect, COLORREF from, COLORREF to, bool leftToRight = false); // or downwards
// Over a rectangle of any size: the corners as they are, edges and middle stretched.
void DrawStretched(CDC& dc, const PixelView& picture, const CRect& rect, int corner);
// Behind a flat button that the pointer is over, or that is pressed or checked.
void DrawButtonFrame(CDC& dc, const CRect& rect, bool down);

} // namespace OUIUtil
