#include "platform/geometry/Transforms.h"

#include "platform/base/Archive.h"
#include "platform/geometry/Polygon.h"
#include "platform/geometry/Records.h"

using Kernel::CMatrix;

namespace {

bool IsNear(double a, double b, double tolerance = 1e-9) {
    return std::abs(a - b) <= tolerance;
}

// The turn after which the matrix is symmetric: a stretch along two directions at right angles.
double GetTurn(const CMatrix& m) {
    return std::atan2(m.M12 - m.M21, m.M11 + m.M22);
}

} // namespace

// --- Any transform -------------------------------------------------------------------------------------------------
bool O2DLtBase::IsAffine() const {
    const CMatrix m = GetMatrix();
    return IsNear(m.M31, 0, 1e-12) && IsNear(m.M32, 0, 1e-12) && IsNear(m.M33, 1);
}

bool O2DLtBase::IsScaleOrTranslate() const {
    const CMatrix m = GetMatrix();
    const double tolerance = 1e-9 * std::max({std::abs(m.M11), std::abs(m.M12), std::abs(m.M21), std::abs(m.M22)});
    return IsAffine() && IsNear(m.M12, 0, tolerance) && IsNear(m.M21, 0, tolerance);
}
bool O2DLtBase::IsRotateOrShear() const {
    return !IsScaleOrTranslate();
}

bool O2DLtBase::IsTranslate() const {
    const CMatrix m = GetMatrix();
    return IsScaleOrTranslate() && IsNear(m.M11, 1) && IsNear(m.M22, 1);
}

bool O2DLtBase::IsIdentity() const {
    const CMatrix m = GetMatrix();
    return IsTranslate() && IsNear(m.M13, 0) && IsNear(m.M23, 0);
}

bool O2DLtBase::IsAlmostEqual(const O2DLtBase& other, double tolerance) const {
    const CMatrix a = GetMatrix(), b = other.GetMatrix();
    return IsNear(a.M11, b.M11, tolerance) && IsNear(a.M12, b.M12, tolerance) && IsNear(a.M13, b.M13, tolerance) &&
           IsNear(a.M21, b.M21, tolerance) && IsNear(a.M22, b.M22, tolerance) && IsNear(a.M23, b.M23, tolerance) &&
           IsNear(a.M31, b.M31, tolerance) && IsNear(a.M32, b.M32, tolerance) && IsNear(a.M33, b.M33, tolerance);
}

int O2DLtBase::ApplyTo(int length) const {
    const CMatrix m = GetMatrix();
    return RoundToInt(length * std::hypot(m.M11, m.M21));
}

O2DDblPoint O2DLtBase::ApplyTo(const O2DDblPoint& point) const {
    const CMatrix m = GetMatrix();
    const double depth = m.M31 * point.x + m.M32 * point.y + m.M33;
    return {(m.M11 * point.x + m.M12 * point.y + m.M13) / depth, (m.M21 * point.x + m.M22 * point.y + m.M23) / depth};
}
CPoint O2DLtBase::ApplyTo(const CPoint& point) const {
    return CPoint(ApplyTo(O2DDblPoint(point)));
}

O2DDblRect O2DLtBase::ApplyTo(const O2DDblRect& rect) const {
    const O2DDblPoint a = ApplyTo(O2DDblPoint(rect.left, rect.top)), b = ApplyTo(O2DDblPoint(rect.right, rect.bottom));
    return {a.x, a.y, b.x, b.y};
}
CRect O2DLtBase::ApplyTo(const CRect& rect) const {
    return ApplyTo(O2DDblRect(rect)).Round();
}

CRect O2DLtBase::ApplyToMaxRect(const CRect& rect) const {
    O2DPolyDblPolygon corners{O2DDblRect(rect)};
    corners.Transform(*this);
    return corners.GetBBox().RoundOut();
}

void O2DLtBase::PolarDecompose(O2DLtTranslate& translation, O2DLtScale& scale, O2DLtRotate& rotation,
                               O2DLtGeneral& rest, double near) const {
    const CMatrix m = GetMatrix();
    translation = {m.M13, m.M23};
    scale = {std::hypot(m.M11, m.M21), std::hypot(m.M12, m.M22)};

    const bool mirrored = m.M11 * m.M22 < m.M12 * m.M21;
    double turn = mirrored ? GetTurn({-m.M11, m.M12, 0, -m.M21, m.M22, 0}) : GetTurn(m);
    if (mirrored && std::cos(turn - near) < 0) {
        turn += turn > 0 ? -std::numbers::pi : std::numbers::pi;
    }
    rotation.SetFromRadians(turn);

    // What is left before the turn has rows as long as the matrix has columns, so a factor of 0 loses nothing.
    const CMatrix left = rotation.GetInverse().GetMatrix() * CMatrix{m.M11, m.M12, 0, m.M21, m.M22, 0};
    const double rx = scale.GetRx(), ry = scale.GetRy();
    rest = {rx ? left.M11 / rx : 1, rx ? left.M12 / rx : 0, 0, ry ? left.M21 / ry : 0, ry ? left.M22 / ry : 1, 0};
}

void O2DLtBase::PolarDecompose(O2DLtTranslate& translation, O2DLtScale& scale, O2DLtRotate& rotation,
                               O2DLtRotate& secondRotation, O2DLtScale& secondScale) const {
    const CMatrix m = GetMatrix();
    translation = {m.M13, m.M23};
    const double rx = std::hypot(m.M11, m.M21), ry = std::hypot(m.M12, m.M22);
    secondScale = {rx, ry};

    const CMatrix directions = {rx ? m.M11 / rx : 1, ry ? m.M12 / ry : 0, 0,
                                rx ? m.M21 / rx : 0, ry ? m.M22 / ry : 1, 0};
    const O2DLtRotate turn(GetTurn(directions), OCAngle::Radians);
    O2DLtRotate stretched;
    O2DLtGeneral(turn.GetInverse().GetMatrix() * directions).DecomposeStretch(stretched, scale);
    secondRotation = stretched.GetInverse();
    rotation = stretched + turn;
}

// --- Translation, scale, rotation ----------------------------------------------------------------------------------
O2DLtTranslate& O2DLtTranslate::operator+=(const O2DLtTranslate& next) {
    m_x += next.m_x;
    m_y += next.m_y;
    return *this;
}
void O2DLtTranslate::Serialize(CArchive& archive) {
    SerializeDoubles(archive, {&m_x, &m_y});
}

bool O2DLtScale::GetInverse(O2DLtScale& inverse) const {
    if (!m_rx || !m_ry) {
        return false;
    }
    inverse = {1 / m_rx, 1 / m_ry};
    return true;
}
O2DLtScale O2DLtScale::GetInverse() const {
    O2DLtScale inverse;
    GetInverse(inverse);
    return inverse;
}
O2DLtScale& O2DLtScale::operator+=(const O2DLtScale& next) {
    m_rx *= next.m_rx;
    m_ry *= next.m_ry;
    return *this;
}
void O2DLtScale::Serialize(CArchive& archive) {
    SerializeDoubles(archive, {&m_rx, &m_ry});
}

O2DLtRotate& O2DLtRotate::operator+=(const O2DLtRotate& next) {
    SetFromRadians(GetRadians() + next.GetRadians());
    return *this;
}
CMatrix O2DLtRotate::GetMatrix() const {
    const double cosine = GetCos(), sine = GetSin();
    return {cosine, sine, 0, -sine, cosine, 0, 0, 0, 1};
}
void O2DLtRotate::Serialize(CArchive& archive) {
    double radians = GetRadians();
    SerializeDoubles(archive, {&radians});
    if (archive.IsLoading()) {
        SetFromRadians(radians);
    }
}

// --- Without perspective -------------------------------------------------------------------------------------------
O2DLtGeneral O2DLtGeneral::FromTo(const O2DDblRect& from, const O2DDblRect& to) {
    const double rx = from.Width() ? to.Width() / from.Width() : 1;
    const double ry = from.Height() ? to.Height() / from.Height() : 1;
    return {rx, 0, to.left - rx * from.left, 0, ry, to.top - ry * from.top};
}

bool O2DLtGeneral::GetInverse(O2DLtGeneral& inverse) const {
    CMatrix result;
    if (!GetMatrix().GetInverse(result)) {
        return false;
    }
    inverse = O2DLtGeneral(result);
    return true;
}
O2DLtGeneral O2DLtGeneral::GetInverse() const {
    O2DLtGeneral inverse;
    GetInverse(inverse);
    return inverse;
}
O2DLtGeneral& O2DLtGeneral::operator+=(const O2DLtBase& next) {
    return *this = O2DLtGeneral(next.GetMatrix() * GetMatrix());
}

O2DLtScale O2DLtGeneral::GetScale() const {
    return {std::hypot(m_11, m_21), std::hypot(m_12, m_22)};
}
O2DLtRotate O2DLtGeneral::GetRotation() const {
    O2DLtTranslate translation;
    O2DLtScale scale;
    O2DLtRotate rotation;
    O2DLtGeneral rest;
    PolarDecompose(translation, scale, rotation, rest);
    return rotation;
}

void O2DLtGeneral::DecomposeStretch(O2DLtRotate& angle, O2DLtScale& scale) const {
    // Of the two directions the one nearer to the x axis gets the first factor, so without shear the angle is 0.
    const double shear = m_12 + m_21, difference = m_11 - m_22;
    const double sign = difference < 0 ? -1 : 1;
    angle.SetFromRadians(std::atan2(-shear * sign, std::abs(difference)) / 2);
    const double half = sign * std::hypot(shear, difference) / 2, middle = (m_11 + m_22) / 2;
    scale = {middle + half, middle - half};
}

void O2DLtGeneral::Serialize(CArchive& archive) {
    SerializeDoubles(archive, {&m_11, &m_12, &m_13, &m_21, &m_22, &m_23});
}

// --- With perspective ----------------------------------------------------------------------------------------------
void O2DLtPlanar::Normalize() {
    CMatrix& m = m_matrix;
    if (const double k = m.M33) {
        m = {m.M11 / k, m.M12 / k, m.M13 / k, m.M21 / k, m.M22 / k, m.M23 / k, m.M31 / k, m.M32 / k, 1};
    }
}

bool O2DLtPlanar::GetInverse(O2DLtPlanar& inverse) const {
    return m_matrix.GetInverse(inverse.m_matrix);
}
O2DLtPlanar O2DLtPlanar::GetInverse() const {
    O2DLtPlanar inverse;
    GetInverse(inverse);
    return inverse;
}
O2DLtPlanar& O2DLtPlanar::operator+=(const O2DLtBase& next) {
    m_matrix = next.GetMatrix() * m_matrix;
    return *this;
}
void O2DLtPlanar::Serialize(CArchive& archive) {
    CMatrix& m = m_matrix;
    SerializeDoubles(archive, {&m.M11, &m.M12, &m.M13, &m.M21, &m.M22, &m.M23, &m.M31, &m.M32, &m.M33});
}
