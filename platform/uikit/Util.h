#pragma once

// Colours and areas that many windows draw.

#include "platform/base/Rect.h"

class CDC;

namespace OUIUtil {

COLORREF GetColourShade(COLORREF colour, double brightness);   // 1: as it is; 0: black
COLORREF GetColourBlend(COLORREF a, COLORREF b, double share); // so much of `a`, the rest of `b`
void DrawGradient(CDC& dc, const CRect& rect, COLORREF from, COLORREF to, bool leftToRight = false); // or downwards
// Behind a flat button that the pointer is over, or that is pressed or checked.
void DrawButtonFrame(CDC& dc, const CRect& rect, bool down);

} // namespace OUIUtil
