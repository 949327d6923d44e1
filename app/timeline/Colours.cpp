#include "app/timeline/Colours.h"

#include "platform/kernel/Colours.h"
#include "platform/windows/DC.h"

#include <algorithm>

namespace TimelineUI {

COLORREF Lighter(COLORREF colour, double by) {
    double hue = 0, saturation = 0, lightness = 0;
    Kernel::RGBToHSL(colour, hue, saturation, lightness);
    return Kernel::HSLToRGB(hue, saturation, std::clamp(lightness + by, 0.0, 1.0));
}

void DrawFrame(CDC& dc, const CRect& rect, COLORREF colour, int width) {
    const int across = std::min<int>(width, rect.Width());
    dc.FillSolidRect(rect.left, rect.top, rect.Width(), width, colour);
    dc.FillSolidRect(rect.left, rect.bottom - width, rect.Width(), width, colour);
    dc.FillSolidRect(rect.left, rect.top, across, rect.Height(), colour);
    dc.FillSolidRect(rect.right - across, rect.top, across, rect.Height(), colour);
}

void Tint(CDC& dc, const CRect& rect, COLORREF colour, int opacity) {
    const BYTE pixel[] = {GetBValue(colour), GetGValue(colour), GetRValue(colour), 255};
    if (!rect.IsRectEmpty()) {
        dc.DrawPixels({pixel, 1, 1, sizeof pixel}, rect, opacity);
    }
}

void DrawLabel(CDC& dc, const CString& text, CRect rect, UINT format) {
    format |= DT_SINGLELINE | DT_NOPREFIX;
    CRect shadow = rect + CPoint(1, 1);
    dc.SetTextColor(RGB(0, 0, 0));
    dc.DrawText(text, &shadow, format);
    dc.SetTextColor(RGB(255, 255, 255));
    dc.DrawText(text, &rect, format);
}

} // namespace TimelineUI
