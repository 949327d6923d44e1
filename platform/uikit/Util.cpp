#include "platform/uikit/Util.h"

#include "platform/windows/DC.h"
#include "platform/windows/Look.h"

#include <cmath>

namespace OUIUtil {

COLORREF GetColourShade(COLORREF colour, double brightness) {
    return GetColourBlend(colour, RGB(0, 0, 0), brightness);
}

COLORREF GetColourBlend(COLORREF a, COLORREF b, double share) {
    const auto mix = [=](int one, int other) {
        return static_cast<int>(std::lround(one * share + other * (1 - share)));
    };
    return RGB(mix(GetRValue(a), GetRValue(b)), mix(GetGValue(a), GetGValue(b)), mix(GetBValue(a), GetBValue(b)));
}

void DrawGradient(CDC& dc, const CRect& rect, COLORREF from, COLORREF to, bool leftToRight) {
    const int steps = leftToRight ? rect.Width() : rect.Height();
    for (int step = 0; step < steps; ++step) {
        const COLORREF colour = GetColourBlend(to, from, steps > 1 ? static_cast<double>(step) / (steps - 1) : 0);
        if (leftToRight) {
            dc.FillSolidRect(rect.left + step, rect.top, 1, rect.Height(), colour);
        } else {
            dc.FillSolidRect(rect.left, rect.top + step, rect.Width(), 1, colour);
        }
    }
}

void DrawButtonFrame(CDC& dc, const CRect& rect, bool down) {
    const COLORREF face = GetSysColor(COLOR_3DFACE);
    const COLORREF highlight = GetSysColor(COLOR_HIGHLIGHT);
    dc.FillSolidRect(&rect, GetColourBlend(highlight, face, down ? 0.35 : 0.15));
    const COLORREF edge = GetColourBlend(highlight, face, 0.6);
    dc.Draw3dRect(&rect, edge, edge);
}

} // namespace OUIUtil
