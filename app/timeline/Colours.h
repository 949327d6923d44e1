#pragma once

// The colours that several boxes of the timeline share, and small ways to paint with them.

#include "platform/base/Rect.h"

class CDC;
class CString;

namespace TimelineUI {

inline constexpr COLORREF SelectedColour = RGB(72, 72, 255);
inline constexpr COLORREF LinkedColour = RGB(166, 166, 255); // of clips that go along with the selected ones
inline constexpr COLORREF OwnerColour = RGB(255, 128, 0);    // of the object that the selected attribute belongs to

COLORREF Lighter(COLORREF colour, double by);                           // lightness runs from 0 to 1
void DrawFrame(CDC& dc, const CRect& rect, COLORREF colour, int width); // inside the rectangle
void Tint(CDC& dc, const CRect& rect, COLORREF colour, int opacity);    // 255: nothing shines through
void DrawLabel(CDC& dc, const CString& text, CRect rect, UINT format);  // one line that can be read on any picture

} // namespace TimelineUI
