#include "platform/geometry/Polygon.h"

#include "platform/base/Archive.h"

namespace {

using Points = std::vector<O2DDblPoint>;

// The part of a convex polygon where a x + b y + c is not negative.
Points Cut(const Points& polygon, double a, double b, double c) {
    Points result;
    for (std::size_t i = 0; i < polygon.size(); ++i) {
        const O2DDblPoint &from = polygon[i], &to = polygon[(i + 1) % polygon.size()];
        const double inside = a * from.x + b * from.y + c, next = a * to.x + b * to.y + c;
        if (inside >= 0) {
            result.push_back(from);
        }
        if ((inside < 0) != (next < 0) && inside && next) {
            result.push_back(from + (to - from) * (inside / (inside - next)));
        }
    }
    return result;
}

double GetArea(const Points& polygon) { // negative when it goes round the other way
    double area = 0;
    for (std::size_t i = 0; i < polygon.size(); ++i) {
        const O2DDblPoint &a = polygon[i], &b = polygon[(i + 1) % polygon.size()];
        area += (a.x - polygon[0].x) * (b.y - polygon[0].y) - (b.x - polygon[0].x) * (a.y - polygon[0].y);
    }
    return area / 2;
}

Points Intersect(Points polygon, const Points& other) {
    const double area = GetArea(other);
    if (!area) {
        return {};
    }
    const double side = area > 0 ? 1 : -1;
    for (std::size_t i = 0; i < other.size(); ++i) {
        const O2DDblPoint &from = other[i], edge = (other[(i + 1) % other.size()] - from) * side;
        polygon = Cut(polygon, -edge.y, edge.x, edge.y * from.x - edge.x * from.y);
    }
    return polygon;
}

// The image of a convex polygon. Where a perspective's depth falls to 0 it would reach into the infinite, and beyond
// that it would come back from the other side.
Points Map(const Points& polygon, const O2DLtPlanar& transform) {
    const Kernel::CMatrix m = transform.GetMatrix();
    double nearest = 0, farthest = 0;
    for (const O2DDblPoint& point : polygon) {
        const double depth = m.M31 * point.x + m.M32 * point.y + m.M33;
        nearest = std::min(nearest, depth);
        farthest = std::max(farthest, depth);
    }
    // All depths may be negative, which means the same as all positive.
    const double sign = farthest > 0 ? 1 : -1, limit = 1e-4 * (farthest > 0 ? farthest : -nearest);
    Points result;
    if (limit > 0) {
        result = Cut(polygon, sign * m.M31, sign * m.M32, sign * m.M33 - limit);
    }
    for (O2DDblPoint& point : result) {
        point = transform.ApplyTo(point);
    }
    return result;
}

O2DPolyDblPolygon Nothing() {
    O2DPolyDblPolygon result;
    result.Append({O2DDblPoint()});
    return result;
}

// Calls for each polygon of a set.
template<class Function>
void ForEach(const O2DPolyDblPolygon& set, Function&& function) {
    auto first = set.GetPoints().begin();
    for (const int count : set.GetPointCounts()) {
        function(Points(first, first + count));
        first += count;
    }
}

} // namespace

void O2DArrayDblPoint::AppendRect(const O2DDblRect& r) {
    insert(end(), {{r.left, r.top}, {r.right, r.top}, {r.right, r.bottom}, {r.left, r.bottom}});
}

O2DDblRect GetBBox(const Points& points) {
    if (points.empty()) {
        return {};
    }
    O2DDblRect box(points[0].x, points[0].y, points[0].x, points[0].y);
    for (const O2DDblPoint& point : points) {
        box = {std::min(box.left, point.x), std::min(box.top, point.y), std::max(box.right, point.x),
               std::max(box.bottom, point.y)};
    }
    return box;
}

O2DPolyDblPolygon::O2DPolyDblPolygon(const O2DDblRect& rect) : m_counts{4} {
    m_points.AppendRect(rect);
}

void O2DPolyDblPolygon::Append(const Points& polygon) {
    if (!polygon.empty()) {
        m_points.insert(m_points.end(), polygon.begin(), polygon.end());
        m_counts.push_back(static_cast<int>(polygon.size()));
    }
}

void O2DPolyDblPolygon::Transform(const O2DLtPlanar& transform) {
    if (IsEmpty()) {
        return;
    }
    O2DPolyDblPolygon result;
    ForEach(*this, [&](const Points& polygon) { result.Append(Map(polygon, transform)); });
    *this = result.IsEmpty() ? Nothing() : result;
}

O2DPolyDblPolygon& O2DPolyDblPolygon::operator&=(const O2DPolyDblPolygon& other) {
    if (IsEmpty() || other.IsEmpty()) {
        return IsEmpty() ? *this = other : *this;
    }
    O2DPolyDblPolygon result;
    ForEach(*this, [&](const Points& a) { ForEach(other, [&](const Points& b) { result.Append(Intersect(a, b)); }); });
    return *this = result.IsEmpty() ? Nothing() : result;
}

void O2DPolyDblPolygon::Serialize(CArchive& archive) const {
    archive << static_cast<std::int32_t>(m_counts.size());
    ForEach(*this, [&](const Points& polygon) {
        archive << static_cast<std::int32_t>(polygon.size());
        for (O2DDblPoint point : polygon) {
            point.Serialize(archive);
        }
    });
}
