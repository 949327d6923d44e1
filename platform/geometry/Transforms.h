#pragma once

// Transforms of the plane. "a + b" applies a, then b. A positive angle turns anticlockwise on the screen, where y grows
// downwards.

#include "platform/common/Angle.h"
#include "platform/geometry/DblRect.h"
#include "platform/kernel/Matrix.h"

#include <concepts>
#include <type_traits>

class O2DLtTranslate;
class O2DLtScale;
class O2DLtRotate;
class O2DLtGeneral;

class O2DLtBase {
public:
    virtual ~O2DLtBase() = default;
    virtual Kernel::CMatrix GetMatrix() const = 0;

    double GetM11() const { return GetMatrix().M11; }
    double GetM12() const { return GetMatrix().M12; }
    double GetM13() const { return GetMatrix().M13; }
    double GetM21() const { return GetMatrix().M21; }
    double GetM22() const { return GetMatrix().M22; }
    double GetM23() const { return GetMatrix().M23; }

    // These overlook what rounding leaves behind.
    bool IsIdentity() const;
    bool IsTranslate() const;
    bool IsScaleOrTranslate() const;
    bool IsRotateOrShear() const; // anything that does not keep upright rectangles upright
    bool IsAffine() const;        // without perspective
    bool IsAlmostEqual(const O2DLtBase& other, double tolerance) const; // in every entry

    int ApplyTo(int length) const; // a horizontal one
    O2DDblPoint ApplyTo(const O2DDblPoint& point) const;
    CPoint ApplyTo(const CPoint& point) const;
    // Both corners are mapped; where they changed sides, the result is not normalised.
    O2DDblRect ApplyTo(const O2DDblRect& rect) const;
    CRect ApplyTo(const CRect& rect) const;
    // The smallest rectangle of whole pixels around the image of the whole rectangle.
    CRect ApplyToMaxRect(const CRect& rect) const;

    // Takes the part without perspective apart: "rest + scale + rotation + translation" gives it back. The factors are
    // never negative: the rest holds mirroring, beside shear. A mirrored picture can be seen as flipped across or
    // upside down, half a turn apart: the angle is the one of these that lies nearer to the given radians.
    void PolarDecompose(O2DLtTranslate& translation, O2DLtScale& scale, O2DLtRotate& rotation, O2DLtGeneral& rest,
                        double near = 0) const;
    // The same as "secondScale + secondRotation + scale + rotation + translation". The second scale, which comes first,
    // is how much larger the content is drawn in its own directions.
    void PolarDecompose(O2DLtTranslate& translation, O2DLtScale& scale, O2DLtRotate& rotation,
                        O2DLtRotate& secondRotation, O2DLtScale& secondScale) const;

protected:
    O2DLtBase() = default;
    O2DLtBase(const O2DLtBase&) = default;
    O2DLtBase& operator=(const O2DLtBase&) = default;
};

class O2DLtTranslate : public O2DLtBase {
public:
    O2DLtTranslate() = default;
    O2DLtTranslate(double x, double y) : m_x(x), m_y(y) {}
    explicit O2DLtTranslate(const O2DDblPoint& by) : m_x(by.x), m_y(by.y) {}
    explicit O2DLtTranslate(const CPoint& by) : m_x(by.x), m_y(by.y) {}
    explicit O2DLtTranslate(const CSize& by) : m_x(by.cx), m_y(by.cy) {}

    double GetX() const { return m_x; }
    double GetY() const { return m_y; }
    void SetX(double x) { m_x = x; }
    void SetY(double y) { m_y = y; }
    void SetToIdentity() { *this = {}; }
    O2DLtTranslate GetInverse() const { return {-m_x, -m_y}; }
    O2DLtTranslate& operator+=(const O2DLtTranslate& next);

    Kernel::CMatrix GetMatrix() const override { return {1, 0, m_x, 0, 1, m_y, 0, 0, 1}; }
    void Serialize(CArchive& archive);

private:
    double m_x = 0, m_y = 0;
};

class O2DLtScale : public O2DLtBase {
public:
    O2DLtScale() = default;
    O2DLtScale(double rx, double ry) : m_rx(rx), m_ry(ry) {}

    double GetRx() const { return m_rx; }
    double GetRy() const { return m_ry; }
    void SetRy(double ry) { m_ry = ry; }
    void SetToIdentity() { *this = {}; }
    bool GetInverse(O2DLtScale& inverse) const; // false, and the result untouched, when a factor is 0
    O2DLtScale GetInverse() const;              // the identity when there is none
    O2DLtScale& operator+=(const O2DLtScale& next);

    Kernel::CMatrix GetMatrix() const override { return {m_rx, 0, 0, 0, m_ry, 0, 0, 0, 1}; }
    void Serialize(CArchive& archive);

private:
    double m_rx = 1, m_ry = 1;
};

// Keeps whole turns: 3 turns are not 0.
class O2DLtRotate : public O2DLtBase {
public:
    O2DLtRotate() = default;
    explicit O2DLtRotate(const OCAngle& angle) : m_angle(angle) {} // or a whole number of hundredths of a degree
    O2DLtRotate(double radians, OCAngle::RadianType type) : m_angle(radians, type) {}

    const OCAngle& GetAngle() const { return m_angle; }
    int GetDeg() const { return m_angle.Get(); } // in hundredths of a degree
    double GetRadians() const { return m_angle.GetRadians(); }
    void SetFromRadians(double radians) { m_angle.SetFromRadians(radians); }
    double GetCos() const { return std::cos(GetRadians()); }
    double GetSin() const { return std::sin(GetRadians()); }
    void SetToIdentity() { *this = {}; }
    O2DLtRotate GetInverse() const { return {-GetRadians(), OCAngle::Radians}; }
    O2DLtRotate& operator+=(const O2DLtRotate& next);

    Kernel::CMatrix GetMatrix() const override;
    void Serialize(CArchive& archive);

private:
    OCAngle m_angle;
};

// Everything without perspective.
class O2DLtGeneral : public O2DLtBase {
public:
    O2DLtGeneral() = default;
    O2DLtGeneral(double m11, double m12, double m13, double m21, double m22, double m23)
        : m_11(m11), m_12(m12), m_13(m13), m_21(m21), m_22(m22), m_23(m23) {}
    // Of a planar one, its first two rows as they are: Normalize() it first where its scale matters.
    O2DLtGeneral(const O2DLtBase& other) : O2DLtGeneral(other.GetMatrix()) {}
    explicit O2DLtGeneral(const Kernel::CMatrix& m) : O2DLtGeneral(m.M11, m.M12, m.M13, m.M21, m.M22, m.M23) {}
    // Maps one rectangle onto another.
    static O2DLtGeneral FromTo(const O2DDblRect& from, const O2DDblRect& to);

    void SetToIdentity() { *this = {}; }
    bool GetInverse(O2DLtGeneral& inverse) const; // false, and the result untouched, when it flattens the plane
    O2DLtGeneral GetInverse() const;              // the identity when there is none
    O2DLtGeneral& operator+=(const O2DLtBase& next);

    O2DLtScale GetScale() const;     // as PolarDecompose
    O2DLtRotate GetRotation() const; // as PolarDecompose
    // Takes a symmetric one apart into a stretch by two factors along directions turned by an angle:
    // "-angle + scale + angle" gives it back.
    void DecomposeStretch(O2DLtRotate& angle, O2DLtScale& scale) const;

    Kernel::CMatrix GetMatrix() const override { return {m_11, m_12, m_13, m_21, m_22, m_23, 0, 0, 1}; }
    void Serialize(CArchive& archive);

private:
    double m_11 = 1, m_12 = 0, m_13 = 0;
    double m_21 = 0, m_22 = 1, m_23 = 0;
};

// With perspective.
class O2DLtPlanar : public O2DLtBase {
public:
    O2DLtPlanar() = default;
    O2DLtPlanar(const O2DLtBase& other) : m_matrix(other.GetMatrix()) {}
    O2DLtPlanar(const Kernel::CMatrix& matrix) : m_matrix(matrix) {}

    void SetToIdentity() { *this = O2DLtPlanar(); }
    void Normalize();                            // makes M33 1, which changes no point
    bool GetInverse(O2DLtPlanar& inverse) const; // false, and the result untouched, when it flattens the plane
    O2DLtPlanar GetInverse() const;              // the identity when there is none
    O2DLtPlanar& operator+=(const O2DLtBase& next);

    Kernel::CMatrix GetMatrix() const override { return m_matrix; }
    void Serialize(CArchive& archive);

private:
    Kernel::CMatrix m_matrix;
};

// The simplest class that can hold "first + second".
template<class First, class Second>
using O2DLtSum =
    std::conditional_t<std::is_same_v<First, Second> && !std::is_abstract_v<First>, First,
                       std::conditional_t<std::is_same_v<First, O2DLtPlanar> || std::is_same_v<Second, O2DLtPlanar> ||
                                              std::is_abstract_v<First> || std::is_abstract_v<Second>,
                                          O2DLtPlanar, O2DLtGeneral>>;

template<std::derived_from<O2DLtBase> First, std::derived_from<O2DLtBase> Second>
O2DLtSum<First, Second> operator+(const First& first, const Second& second) {
    O2DLtSum<First, Second> sum(first);
    sum += second;
    return sum;
}
