#pragma once

// Points, sizes and rectangles of whole pixels. A rectangle's right and bottom edges lie outside it.

#include "platform/base/Types.h"

#include <algorithm>

class CSize : public SIZE {
public:
    constexpr CSize() = default;
    constexpr CSize(int width, int height) : SIZE{width, height} {}
    constexpr CSize(const SIZE& size) : SIZE(size) {}

    friend constexpr bool operator==(const CSize& a, const CSize& b) { return a.cx == b.cx && a.cy == b.cy; }
    friend constexpr CSize operator+(const CSize& a, const CSize& b) { return {a.cx + b.cx, a.cy + b.cy}; }
    friend constexpr CSize operator-(const CSize& a, const CSize& b) { return {a.cx - b.cx, a.cy - b.cy}; }
    friend constexpr CSize operator-(const CSize& a) { return {-a.cx, -a.cy}; }
};

class CPoint : public POINT {
public:
    constexpr CPoint() = default;
    constexpr CPoint(int x, int y) : POINT{x, y} {}
    constexpr CPoint(const POINT& point) : POINT(point) {}
    // The two signed halves of a mouse message's parameter.
    constexpr explicit CPoint(LPARAM halves) : POINT{GET_X_LPARAM(halves), GET_Y_LPARAM(halves)} {}

    constexpr void Offset(int dx, int dy) { x += dx, y += dy; }
    constexpr void Offset(const SIZE& by) { Offset(by.cx, by.cy); }
    constexpr CPoint& operator+=(const SIZE& by) { return Offset(by), *this; }
    constexpr CPoint& operator-=(const SIZE& by) { return Offset(-by.cx, -by.cy), *this; }

    friend constexpr bool operator==(const CPoint& a, const CPoint& b) { return a.x == b.x && a.y == b.y; }
    friend constexpr CPoint operator+(const CPoint& a, const CSize& b) { return {a.x + b.cx, a.y + b.cy}; }
    friend constexpr CPoint operator-(const CPoint& a, const CSize& b) { return {a.x - b.cx, a.y - b.cy}; }
    friend constexpr CPoint operator+(const CPoint& a, const CPoint& b) { return {a.x + b.x, a.y + b.y}; }
    friend constexpr CSize operator-(const CPoint& a, const CPoint& b) { return {a.x - b.x, a.y - b.y}; }
    friend constexpr CPoint operator-(const CPoint& a) { return {-a.x, -a.y}; }
};

class CRect : public RECT {
public:
    constexpr CRect() = default;
    constexpr CRect(int left, int top, int right, int bottom) : RECT{left, top, right, bottom} {}
    constexpr CRect(const RECT& rect) : RECT(rect) {}
    constexpr CRect(const POINT& topLeft, const SIZE& size)
        : RECT{topLeft.x, topLeft.y, topLeft.x + size.cx, topLeft.y + size.cy} {}
    constexpr CRect(const POINT& topLeft, const POINT& bottomRight)
        : RECT{topLeft.x, topLeft.y, bottomRight.x, bottomRight.y} {}

    constexpr int Width() const { return right - left; }
    constexpr int Height() const { return bottom - top; }
    constexpr CSize Size() const { return {Width(), Height()}; }
    constexpr CPoint TopLeft() const { return {left, top}; }
    constexpr CPoint BottomRight() const { return {right, bottom}; }
    constexpr CPoint CenterPoint() const { return {(left + right) / 2, (top + bottom) / 2}; }
    constexpr bool IsRectEmpty() const { return left >= right || top >= bottom; }
    constexpr bool PtInRect(const POINT& p) const { return p.x >= left && p.x < right && p.y >= top && p.y < bottom; }

    constexpr void SetRect(int l, int t, int r, int b) { left = l, top = t, right = r, bottom = b; }
    constexpr void InflateRect(int dx, int dy) { InflateRect(dx, dy, dx, dy); }
    constexpr void InflateRect(int l, int t, int r, int b) { left -= l, top -= t, right += r, bottom += b; }
    constexpr void DeflateRect(int dx, int dy) { InflateRect(-dx, -dy); }
    constexpr void DeflateRect(int l, int t, int r, int b) { InflateRect(-l, -t, -r, -b); }
    constexpr void OffsetRect(int dx, int dy) { left += dx, right += dx, top += dy, bottom += dy; }
    constexpr void OffsetRect(const POINT& by) { OffsetRect(by.x, by.y); }
    constexpr void MoveToXY(int x, int y) { OffsetRect(x - left, y - top); }
    constexpr void NormalizeRect() {
        if (left > right) {
            std::swap(left, right);
        }
        if (top > bottom) {
            std::swap(top, bottom);
        }
    }
    // The part that both share, or an empty rectangle and false.
    constexpr bool IntersectRect(const RECT& a, const RECT& b) {
        const CRect both(std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right),
                         std::min(a.bottom, b.bottom));
        *this = both.IsRectEmpty() ? CRect() : both;
        return !IsRectEmpty();
    }
    // The smallest rectangle around both; an empty one adds nothing.
    constexpr bool UnionRect(const RECT& a, const RECT& b) {
        if (CRect(a).IsRectEmpty()) {
            *this = CRect(b).IsRectEmpty() ? CRect() : CRect(b);
        } else if (CRect(b).IsRectEmpty()) {
            *this = a;
        } else {
            *this = CRect(std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right),
                          std::max(a.bottom, b.bottom));
        }
        return !IsRectEmpty();
    }
    constexpr CRect& operator&=(const RECT& other) { return IntersectRect(*this, other), *this; }
    constexpr CRect& operator|=(const RECT& other) { return UnionRect(*this, other), *this; }
    constexpr CRect& operator+=(const POINT& by) { return OffsetRect(by), *this; }
    constexpr CRect& operator-=(const POINT& by) { return OffsetRect(-by.x, -by.y), *this; }

    friend constexpr CRect operator&(CRect a, const CRect& b) { return a &= b; }
    friend constexpr CRect operator|(CRect a, const CRect& b) { return a |= b; }
    friend constexpr CRect operator+(CRect a, const POINT& by) { return a += by; }
    friend constexpr CRect operator-(CRect a, const POINT& by) { return a -= by; }
    friend constexpr bool operator==(const CRect& a, const CRect& b) {
        return a.left == b.left && a.top == b.top && a.right == b.right && a.bottom == b.bottom;
    }
};
