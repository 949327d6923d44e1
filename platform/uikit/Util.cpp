#include "platform/uikit/Util.h"

#include "platform/windows/DC.h"
#include "platform/windows/Look.h"

#include <algorithm>
#include <array>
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
    const auto colourAt = [&](int step) {
        return GetColourBlend(to, from, steps > 1 ? static_cast<double>(step) / (steps - 1) : 0);
    };
    for (int first = 0, end = 0; first < steps; first = end) { // each colour at once
        const COLORREF colour = colourAt(first);
        while (++end < steps && colourAt(end) == colour) {
        }
        if (leftToRight) {
            dc.FillSolidRect(rect.left + first, rect.top, end - first, rect.Height(), colour);
        } else {
            dc.FillSolidRect(rect.left, rect.top + first, rect.Width(), end - first, colour);
        }
    }
}

void DrawStretched(CDC& dc, const PixelView& picture, const CRect& rect, int corner) {
    const auto cuts = [=](int first, int end, int most) {
        const int edge = std::min(corner, most / 2);
        return std::array{first, first + edge, end - edge, end};
    };
    const auto fromX = cuts(0, picture.width, picture.width);
    const auto fromY = cuts(0, picture.height, picture.height);
    const auto toX = cuts(rect.left, rect.right, picture.width);
    const auto toY = cuts(rect.top, rect.bottom, picture.height);
    for (std::size_t y = 0; y < 3; ++y) {
        for (std::size_t x = 0; x < 3; ++x) {
            const CRect part(fromX[x], fromY[y], fromX[x + 1], fromY[y + 1]);
            const CRect place(toX[x], toY[y], toX[x + 1], toY[y + 1]);
            if (!part.IsRectEmpty() && !place.IsRectEmpty()) {
                dc.DrawPixels(picture.Part(part), place);
            }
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
