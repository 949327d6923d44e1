#pragma once

// CRgn: an area made of rectangles, as windows use it for what must be repainted and device contexts for where they
// may draw.

#include "platform/windows/GdiObjects.h"

#include <vector>

class CDC;

// What a region is after an operation.
inline constexpr int ERROR_REGION = 0;
inline constexpr int NULLREGION = 1;    // empty
inline constexpr int SIMPLEREGION = 2;  // one rectangle
inline constexpr int COMPLEXREGION = 3; // several

// How two regions are combined.
inline constexpr int RGN_AND = 1;
inline constexpr int RGN_OR = 2;
inline constexpr int RGN_XOR = 3;
inline constexpr int RGN_DIFF = 4;
inline constexpr int RGN_COPY = 5;

class CRgn : public CGdiObject {
public:
    CRgn() = default;
    explicit CRgn(const RECT& rect) { SetRectRgn(rect); }
    explicit CRgn(const std::vector<CRect>& rects); // they may overlap

    void SetRectRgn(const CRect& rect);
    // Becomes `a` combined with `b`; RGN_COPY takes `a` alone. Either may be this region.
    int CombineRgn(const CRgn* a, const CRgn* b, int mode);
    int CopyRgn(const CRgn* other) { return CombineRgn(other, nullptr, RGN_COPY); }
    int OffsetRgn(int dx, int dy);
    int OffsetRgn(const POINT& by) { return OffsetRgn(by.x, by.y); }

    int GetRgnBox(RECT* box) const;            // the smallest rectangle around it
    bool RectInRegion(const RECT& rect) const; // whether any part of it lies inside

    // Rectangles that do not overlap, from top to bottom and from left to right.
    const std::vector<CRect>& GetRects() const { return m_rects; }

private:
    int Kind() const;

    std::vector<CRect> m_rects;
};

// The clip box of a device context in device coordinates, for code that changes the clip region and selects this one
// back afterwards.
class CClipRectRgn : public CRgn {
public:
    explicit CClipRectRgn(const CDC& dc);
};
