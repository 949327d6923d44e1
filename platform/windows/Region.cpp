#include "platform/windows/Region.h"

#include "platform/windows/DC.h"

#include <QRegion>

namespace {

QRegion ToQRegion(const std::vector<CRect>& rects) {
    std::vector<QRect> all;
    all.reserve(rects.size());
    for (const CRect& rect : rects) {
        all.emplace_back(rect.left, rect.top, rect.Width(), rect.Height());
    }
    QRegion region;
    region.setRects(all.data(), static_cast<int>(all.size()));
    return region;
}

std::vector<CRect> FromQRegion(const QRegion& region) {
    std::vector<CRect> rects;
    rects.reserve(static_cast<std::size_t>(region.rectCount()));
    for (const QRect& rect : region) {
        rects.emplace_back(CPoint(rect.x(), rect.y()), CSize(rect.width(), rect.height()));
    }
    return rects;
}

} // namespace

CRgn::CRgn(const std::vector<CRect>& rects) {
    QRegion region;
    for (const CRect& rect : rects) {
        region += QRect(rect.left, rect.top, rect.Width(), rect.Height());
    }
    m_rects = FromQRegion(region);
}

void CRgn::SetRectRgn(const CRect& rect) {
    m_rects.clear();
    if (!rect.IsRectEmpty()) {
        m_rects.push_back(rect);
    }
}

int CRgn::CombineRgn(const CRgn* a, const CRgn* b, int mode) {
    if (mode == RGN_COPY) {
        m_rects = a->m_rects;
        return Kind();
    }
    if (mode == RGN_AND && a->m_rects.size() == 1 && b->m_rects.size() == 1) { // nearly every clip region
        SetRectRgn(a->m_rects[0] & b->m_rects[0]);
        return Kind();
    }
    const QRegion first = ToQRegion(a->m_rects);
    const QRegion second = ToQRegion(b->m_rects);
    switch (mode) {
    case RGN_AND:
        m_rects = FromQRegion(first & second);
        break;
    case RGN_OR:
        m_rects = FromQRegion(first | second);
        break;
    case RGN_XOR:
        m_rects = FromQRegion(first ^ second);
        break;
    case RGN_DIFF:
        m_rects = FromQRegion(first - second);
        break;
    default:
        return ERROR_REGION;
    }
    return Kind();
}

int CRgn::OffsetRgn(int dx, int dy) {
    for (CRect& rect : m_rects) {
        rect.OffsetRect(dx, dy);
    }
    return Kind();
}

int CRgn::GetRgnBox(RECT* box) const {
    CRect around;
    for (const CRect& rect : m_rects) {
        around |= rect;
    }
    *box = around;
    return Kind();
}

bool CRgn::RectInRegion(const RECT& area) const {
    return std::ranges::any_of(m_rects, [&](const CRect& rect) { return !(rect & area).IsRectEmpty(); });
}

int CRgn::Kind() const {
    return m_rects.empty() ? NULLREGION : m_rects.size() == 1 ? SIMPLEREGION : COMPLEXREGION;
}

CClipRectRgn::CClipRectRgn(const CDC& dc) {
    CRect box;
    dc.GetClipBox(&box);
    SetRectRgn(box + dc.GetViewportOrg());
}
