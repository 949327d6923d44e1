#pragma once

#include "platform/base/Rect.h"

#include <algorithm>
#include <cmath>

class CArchive;

// The nearest whole number, halves upwards. What is far outside stays within limits whose difference still fits.
inline int RoundToInt(double value) {
    return std::isnan(value) ? 0 : static_cast<int>(std::clamp(std::floor(value + 0.5), -1e9, 1e9));
}

inline bool IsWhole(double value, double tolerance) {
    return std::abs(value - std::floor(value + 0.5)) <= tolerance;
}

// A point or a vector; y grows downwards.
struct O2DDblPoint {
    double x = 0, y = 0;

    constexpr O2DDblPoint() = default;
    constexpr O2DDblPoint(double x, double y) : x(x), y(y) {}
    constexpr O2DDblPoint(const CPoint& point) : x(point.x), y(point.y) {}
    explicit operator CPoint() const { return {RoundToInt(x), RoundToInt(y)}; }

    void Serialize(CArchive& archive);

    friend constexpr bool operator==(const O2DDblPoint&, const O2DDblPoint&) = default;
    friend constexpr O2DDblPoint operator+(const O2DDblPoint& a, const O2DDblPoint& b) {
        return {a.x + b.x, a.y + b.y};
    }
    friend constexpr O2DDblPoint operator-(const O2DDblPoint& a, const O2DDblPoint& b) {
        return {a.x - b.x, a.y - b.y};
    }
    friend constexpr O2DDblPoint operator*(const O2DDblPoint& a, double factor) { return {a.x * factor, a.y * factor}; }
};

inline double Distance(const O2DDblPoint& a, const O2DDblPoint& b) {
    return std::hypot(a.x - b.x, a.y - b.y);
}
