#pragma once

#include "platform/geometry/DblPoint.h"

// A rectangle whose edges lie anywhere, also between pixels.
struct O2DDblRect {
    double left = 0, right = 0, top = 0, bottom = 0; // in the order of its record

    constexpr O2DDblRect() = default;
    constexpr O2DDblRect(double left, double top, double right, double bottom) // in the order of CRect
        : left(left), right(right), top(top), bottom(bottom) {}
    constexpr O2DDblRect(const CRect& rect) : O2DDblRect(rect.left, rect.top, rect.right, rect.bottom) {}

    constexpr double Width() const { return right - left; }
    constexpr double Height() const { return bottom - top; }
    constexpr O2DDblPoint CenterPoint() const { return {(left + right) / 2, (top + bottom) / 2}; }
    constexpr bool IsRectEmpty() const { return left >= right || top >= bottom; }

    void NormalizeRect();
    void Inflate(double dx, double dy); // moves each side outwards; negative amounts inwards
    void Offset(double dx, double dy);

    CRect Round() const;    // each edge to the nearest pixel
    CRect RoundOut() const; // the smallest whole rectangle around this one
    CRect Ceil() const { return RoundOut(); }
    // The pixels of this rectangle when its edges are fractions, 0 to 1, of the outer one's sides.
    CRect GetMappedRect(const CRect& outer) const;

    void Serialize(CArchive& archive);

    friend constexpr bool operator==(const O2DDblRect&, const O2DDblRect&) = default;
};
