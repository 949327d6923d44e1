#pragma once

#include "platform/geometry/Transforms.h"

#include <vector>

class O2DArrayDblPoint : public std::vector<O2DDblPoint> {
public:
    using vector::vector;
    void AppendRect(const O2DDblRect& rect); // its four corners, clockwise from the top left
};

O2DDblRect GetBBox(const std::vector<O2DDblPoint>& points); // all 0 when there are none

// A set of convex polygons, as clips are. No points mean "no clip": an intersection that leaves nothing therefore
// keeps one polygon without area.
class O2DPolyDblPolygon {
public:
    O2DPolyDblPolygon() = default;
    explicit O2DPolyDblPolygon(const O2DDblRect& rect);

    bool IsEmpty() const { return m_points.empty(); }
    void SetEmpty() { *this = {}; }
    void Append(const std::vector<O2DDblPoint>& polygon);

    const O2DArrayDblPoint& GetPoints() const { return m_points; }      // of all polygons
    const std::vector<int>& GetPointCounts() const { return m_counts; } // of each polygon
    O2DDblRect GetBBox() const { return ::GetBBox(m_points); }

    // What seems to lie behind the viewer of a perspective is left out.
    void Transform(const O2DLtPlanar& transform);
    O2DPolyDblPolygon& operator&=(const O2DPolyDblPolygon& other); // one without points does not limit the other

    void Serialize(CArchive& archive) const; // writes only: commands are told apart by it

    friend bool operator==(const O2DPolyDblPolygon&, const O2DPolyDblPolygon&) = default;

private:
    O2DArrayDblPoint m_points;
    std::vector<int> m_counts;
};
