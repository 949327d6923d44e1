#pragma once

#include <cmath>

namespace Kernel {

// Three rows of three numbers. A point (x, y) goes to (M11 x + M12 y + M13, M21 x + M22 y + M23), both divided by
// M31 x + M32 y + M33.
struct CMatrix {
    double M11 = 1, M12 = 0, M13 = 0;
    double M21 = 0, M22 = 1, M23 = 0;
    double M31 = 0, M32 = 0, M33 = 1;

    // False, and the result untouched, when the matrix flattens the plane.
    bool GetInverse(CMatrix& result) const;

    friend bool operator==(const CMatrix&, const CMatrix&) = default;
};

// Applies b, then a.
inline CMatrix operator*(const CMatrix& a, const CMatrix& b) {
    return {a.M11 * b.M11 + a.M12 * b.M21 + a.M13 * b.M31, a.M11 * b.M12 + a.M12 * b.M22 + a.M13 * b.M32,
            a.M11 * b.M13 + a.M12 * b.M23 + a.M13 * b.M33, a.M21 * b.M11 + a.M22 * b.M21 + a.M23 * b.M31,
            a.M21 * b.M12 + a.M22 * b.M22 + a.M23 * b.M32, a.M21 * b.M13 + a.M22 * b.M23 + a.M23 * b.M33,
            a.M31 * b.M11 + a.M32 * b.M21 + a.M33 * b.M31, a.M31 * b.M12 + a.M32 * b.M22 + a.M33 * b.M32,
            a.M31 * b.M13 + a.M32 * b.M23 + a.M33 * b.M33};
}

inline bool CMatrix::GetInverse(CMatrix& result) const {
    const double a = M22 * M33 - M23 * M32, b = M23 * M31 - M21 * M33, c = M21 * M32 - M22 * M31;
    const double determinant = M11 * a + M12 * b + M13 * c;
    // Rounding leaves a little of what should cancel out, so compare with the sizes that went in.
    const double sizes = std::abs(M11 * M22 * M33) + std::abs(M11 * M23 * M32) + std::abs(M12 * M23 * M31) +
                         std::abs(M12 * M21 * M33) + std::abs(M13 * M21 * M32) + std::abs(M13 * M22 * M31);
    if (!(std::abs(determinant) > 1e-14 * sizes) || !std::isfinite(1 / determinant)) {
        return false;
    }
    const double k = 1 / determinant;
    result = {k * a, k * (M13 * M32 - M12 * M33), k * (M12 * M23 - M13 * M22),
              k * b, k * (M11 * M33 - M13 * M31), k * (M13 * M21 - M11 * M23),
              k * c, k * (M12 * M31 - M11 * M32), k * (M11 * M22 - M12 * M21)};
    return true;
}

} // namespace Kernel
