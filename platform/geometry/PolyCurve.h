#pragma once

#include "platform/geometry/Polygon.h"

// Paths of lines and curves: the outline of a shape or a letter.
class O2DPolyCurve {
public:
    enum Verb : BYTE { Move, Line, Cubic, Close }; // with 1, 1, 3 and 0 points

    void MoveTo(const O2DDblPoint& to); // begins a path
    void LineTo(const O2DDblPoint& to);
    void CubicTo(const O2DDblPoint& control1, const O2DDblPoint& control2, const O2DDblPoint& to);
    void ClosePath(); // with a line to where the path began

    void AppendPolygon(const std::vector<O2DDblPoint>& corners); // a closed path
    void AppendEllipse(const O2DDblRect& box);                   // the same
    void Append(const O2DPolyCurve& other);

    bool IsEmpty() const { return m_verbs.empty(); }
    void SetEmpty() { *this = {}; }
    const std::vector<O2DDblPoint>& GetPoints() const { return m_points; }
    O2DDblRect GetBBox() const; // of the curves themselves, not of their control points

    void Transform(const O2DLtPlanar& transform);

    // Straight lines that stay within the tolerance of the curves. A closed path ends with the point it begins with.
    // The polygons need not be convex.
    O2DPolyDblPolygon Flatten(double tolerance) const;

    friend bool operator==(const O2DPolyCurve&, const O2DPolyCurve&) = default;

private:
    std::vector<Verb> m_verbs;
    std::vector<O2DDblPoint> m_points;
};

// What the designer of menus calls it.
using O2DOutline = O2DPolyCurve;
