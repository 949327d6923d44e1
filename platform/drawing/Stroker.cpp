#include "platform/drawing/Stroker.h"

#include <numbers>

namespace {

using Points = std::vector<O2DDblPoint>;

// The points of one side of a line, at a distance to its left.
class Side {
public:
    Side(double distance, double tolerance)
        : m_distance(distance), m_step(2 * std::acos(std::clamp(1 - tolerance / distance, 0.0, 0.9999))) {}

    // Follows a path from its second point on; every point but the first and the last is a corner.
    void Follow(const Points& path, Points& side) const {
        for (std::size_t i = 1; i < path.size(); ++i) {
            const O2DDblPoint out = GetOut(path[i - 1], path[i]);
            side.push_back(path[i - 1] + out);
            side.push_back(path[i] + out);
            if (i + 1 < path.size()) {
                AddCorner(path[i], out, GetOut(path[i], path[i + 1]), side);
            }
        }
    }
    // Goes round an outer corner; an inner one passes through the corner itself, which lies within the line.
    void AddCorner(const O2DDblPoint& corner, const O2DDblPoint& from, const O2DDblPoint& to, Points& side) const {
        const double turn = std::atan2(from.x * to.y - from.y * to.x, from.x * to.x + from.y * to.y);
        if (turn < 0) {
            side.push_back(corner);
            return;
        }
        const double start = std::atan2(from.y, from.x);
        for (int i = 1, parts = static_cast<int>(turn / m_step) + 1; i < parts; ++i) {
            const double angle = start + turn * i / parts;
            side.push_back(corner + O2DDblPoint(std::cos(angle), std::sin(angle)) * m_distance);
        }
    }
    O2DDblPoint GetOut(const O2DDblPoint& from, const O2DDblPoint& to) const {
        const O2DDblPoint way = to - from;
        return O2DDblPoint(way.y, -way.x) * (m_distance / Distance(from, to));
    }

private:
    const double m_distance, m_step;
};

} // namespace

O2DPolyDblPolygon GetStroke(const O2DPolyCurve& outline, double width, double tolerance) {
    O2DPolyDblPolygon stroke;
    if (!(width > 0 && tolerance > 0) || std::isinf(width)) {
        return stroke;
    }
    const Side side(width / 2, std::min(tolerance, width / 4));
    const O2DPolyDblPolygon paths = outline.Flatten(tolerance);
    auto next = paths.GetPoints().begin();
    for (const int count : paths.GetPointCounts()) {
        Points path;
        std::unique_copy(next, next + count, std::back_inserter(path));
        next += count;
        if (path.size() < 2) {
            continue;
        }
        const bool closed = path.front() == path.back();
        Points area;
        side.Follow(path, area);
        if (closed) { // the two sides are areas of their own
            side.AddCorner(path[0], side.GetOut(path.end()[-2], path.back()), side.GetOut(path[0], path[1]), area);
            stroke.Append(area);
            area.clear();
        }
        std::ranges::reverse(path);
        side.Follow(path, area);
        if (closed) {
            side.AddCorner(path[0], side.GetOut(path.end()[-2], path.back()), side.GetOut(path[0], path[1]), area);
        }
        stroke.Append(area);
    }
    return stroke;
}
