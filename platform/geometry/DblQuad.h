#pragma once

#include "platform/geometry/Transforms.h"

#include <array>

// Four corners in order around, such as those of a rectangle that was turned.
class O2DDblQuad {
public:
    O2DDblQuad() = default;
    O2DDblQuad(const O2DDblRect& rect); // 0 bottom left, 1 bottom right, 2 top right, 3 top left
    O2DDblQuad(const O2DDblPoint& a, const O2DDblPoint& b, const O2DDblPoint& c, const O2DDblPoint& d)
        : m_vertices{a, b, c, d} {}

    const O2DDblPoint& GetVertex(int index) const { return m_vertices.at(static_cast<std::size_t>(index)); }
    O2DDblRect GetBBox() const;
    O2DDblPoint GetMidPoint() const;
    double GetWidth() const { return Distance(m_vertices[0], m_vertices[1]); }
    double GetHeight() const { return Distance(m_vertices[1], m_vertices[2]); }
    // Of the rectangle that it was made from: 0 top left, 1 the middle of the top, and so on in rows to 8 bottom right.
    O2DDblPoint GetAlignPoint(int align) const;
    bool PtInQuad(const O2DDblPoint& point) const; // its edges belong to it, whichever way round it goes
    void Transform(const O2DLtPlanar& transform);

private:
    std::array<O2DDblPoint, 4> m_vertices;
};
