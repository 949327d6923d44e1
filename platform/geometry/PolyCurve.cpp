#include "platform/geometry/PolyCurve.h"

namespace {

O2DDblPoint PointAt(const O2DDblPoint& a, const O2DDblPoint& b, const O2DDblPoint& c, const O2DDblPoint& d, double t) {
    const double s = 1 - t;
    return a * (s * s * s) + b * (3 * s * s * t) + c * (3 * s * t * t) + d * (t * t * t);
}

// Where a cubic turns back in one coordinate: up to two places between 0 and 1.
template<class Function>
void ForEachTurn(double a, double b, double c, double d, Function&& function) {
    // The derivative is 3 (u t^2 + 2 v t + w).
    const double u = d - 3 * c + 3 * b - a, v = c - 2 * b + a, w = b - a;
    const double root = v * v - u * w;
    if (root < 0) {
        return;
    }
    const double q = -(v + std::copysign(std::sqrt(root), v)); // keeps digits where u is almost 0
    for (const double t : {q / u, w / q}) {
        if (t > 0 && t < 1) { // also false for 0 / 0
            function(t);
        }
    }
}

} // namespace

void O2DPolyCurve::MoveTo(const O2DDblPoint& to) {
    m_verbs.push_back(Move);
    m_points.push_back(to);
}
void O2DPolyCurve::LineTo(const O2DDblPoint& to) {
    m_verbs.push_back(Line);
    m_points.push_back(to);
}
void O2DPolyCurve::CubicTo(const O2DDblPoint& control1, const O2DDblPoint& control2, const O2DDblPoint& to) {
    m_verbs.push_back(Cubic);
    m_points.insert(m_points.end(), {control1, control2, to});
}
void O2DPolyCurve::ClosePath() {
    m_verbs.push_back(Close);
}

void O2DPolyCurve::AppendPolygon(const std::vector<O2DDblPoint>& corners) {
    for (std::size_t i = 0; i < corners.size(); ++i) {
        if (i) {
            LineTo(corners[i]);
        } else {
            MoveTo(corners[i]);
        }
    }
    if (!corners.empty()) {
        ClosePath();
    }
}

void O2DPolyCurve::AppendEllipse(const O2DDblRect& box) {
    const O2DDblPoint middle = box.CenterPoint();
    const double a = box.Width() / 2, b = box.Height() / 2, k = 0.5522847498; // a quarter circle's controls
    MoveTo({box.right, middle.y});
    CubicTo({box.right, middle.y + k * b}, {middle.x + k * a, box.bottom}, {middle.x, box.bottom});
    CubicTo({middle.x - k * a, box.bottom}, {box.left, middle.y + k * b}, {box.left, middle.y});
    CubicTo({box.left, middle.y - k * b}, {middle.x - k * a, box.top}, {middle.x, box.top});
    CubicTo({middle.x + k * a, box.top}, {box.right, middle.y - k * b}, {box.right, middle.y});
    ClosePath();
}

void O2DPolyCurve::Append(const O2DPolyCurve& other) {
    m_verbs.insert(m_verbs.end(), other.m_verbs.begin(), other.m_verbs.end());
    m_points.insert(m_points.end(), other.m_points.begin(), other.m_points.end());
}

O2DDblRect O2DPolyCurve::GetBBox() const {
    std::vector<O2DDblPoint> extremes;
    const O2DDblPoint* next = m_points.data();
    for (const Verb verb : m_verbs) {
        if (verb == Cubic) {
            const O2DDblPoint &a = next[-1], &b = next[0], &c = next[1], &d = next[2];
            const auto add = [&](double t) { extremes.push_back(PointAt(a, b, c, d, t)); };
            ForEachTurn(a.x, b.x, c.x, d.x, add);
            ForEachTurn(a.y, b.y, c.y, d.y, add);
            next += 2;
        }
        if (verb != Close) {
            extremes.push_back(*next++);
        }
    }
    return ::GetBBox(extremes);
}

void O2DPolyCurve::Transform(const O2DLtPlanar& transform) {
    for (O2DDblPoint& point : m_points) {
        point = transform.ApplyTo(point);
    }
}

O2DPolyDblPolygon O2DPolyCurve::Flatten(double tolerance) const {
    O2DPolyDblPolygon result;
    std::vector<O2DDblPoint> path;
    const O2DDblPoint* next = m_points.data();
    for (const Verb verb : m_verbs) {
        if (verb == Move) {
            result.Append(path);
            path.clear();
        }
        if (verb == Cubic) {
            const O2DDblPoint &a = next[-1], &b = next[0], &c = next[1], &d = next[2];
            const double bend = std::max(Distance(a + c, b * 2), Distance(b + d, c * 2));
            const int parts = std::clamp(RoundToInt(std::ceil(std::sqrt(0.75 * bend / tolerance))), 1, 1000);
            for (int i = 1; i < parts; ++i) {
                path.push_back(PointAt(a, b, c, d, static_cast<double>(i) / parts));
            }
            next += 2;
        }
        if (verb == Close) {
            path.push_back(path.front());
        } else {
            path.push_back(*next++);
        }
    }
    result.Append(path);
    return result;
}
