#include "platform/geometry/DblQuad.h"

#include "platform/geometry/Polygon.h"

O2DDblQuad::O2DDblQuad(const O2DDblRect& r)
    : m_vertices{{{r.left, r.bottom}, {r.right, r.bottom}, {r.right, r.top}, {r.left, r.top}}} {}

O2DDblRect O2DDblQuad::GetBBox() const {
    return ::GetBBox({m_vertices.begin(), m_vertices.end()});
}

O2DDblPoint O2DDblQuad::GetMidPoint() const {
    return (m_vertices[0] + m_vertices[1] + m_vertices[2] + m_vertices[3]) * 0.25;
}

O2DDblPoint O2DDblQuad::GetAlignPoint(int align) const {
    if (align < 0 || align > 8) {
        return GetMidPoint();
    }
    const double right = align % 3 / 2.0, down = align / 3 / 2.0;
    const O2DDblPoint top = m_vertices[3] * (1 - right) + m_vertices[2] * right;
    const O2DDblPoint bottom = m_vertices[0] * (1 - right) + m_vertices[1] * right;
    return top * (1 - down) + bottom * down;
}

bool O2DDblQuad::PtInQuad(const O2DDblPoint& point) const {
    bool left = false, right = false; // of some edge
    for (std::size_t i = 0; i < 4; ++i) {
        const O2DDblPoint edge = m_vertices[(i + 1) % 4] - m_vertices[i], to = point - m_vertices[i];
        const double side = edge.x * to.y - edge.y * to.x;
        left |= side < 0;
        right |= side > 0;
    }
    return left != right;
}

void O2DDblQuad::Transform(const O2DLtPlanar& transform) {
    for (O2DDblPoint& vertex : m_vertices) {
        vertex = transform.ApplyTo(vertex);
    }
}
