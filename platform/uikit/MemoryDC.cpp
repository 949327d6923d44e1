#include "platform/uikit/MemoryDC.h"

#include <cmath>
#include <utility>

namespace {

// Windows are painted again and again, one after the other: the bitmap of the last time mostly serves the next.
std::unique_ptr<CBitmap>& Kept() {
    thread_local std::unique_ptr<CBitmap> bitmap;
    return bitmap;
}

// On a fine screen a place can lie between two pixels. Scales are so many 96ths, so every 96th place lies on one: from
// there all is rounded as in the target, and what is painted in parts shows no seams.
int WholePixelBefore(int place) {
    return static_cast<int>(std::floor(place / 96.0)) * 96;
}

} // namespace

OUIMemoryDC::OUIMemoryDC(CDC& target, const CRect& rect)
    : m_target(target), m_rect(rect), m_bitmap(std::exchange(Kept(), nullptr)) {
    CreateCompatibleDC(&target);
    const double scale = target.GetScale();
    const bool isWhole = scale == std::floor(scale);
    const CPoint start(isWhole ? rect.left : WholePixelBefore(rect.left),
                       isWhole ? rect.top : WholePixelBefore(rect.top));
    const CSize needs = rect.BottomRight() - start;
    const CSize has = m_bitmap && m_bitmap->GetScale() == scale ? m_bitmap->GetSize() : CSize();
    if (has.cx < needs.cx || has.cy < needs.cy) {
        m_bitmap = std::make_unique<CBitmap>();
        m_bitmap->CreateCompatibleBitmap(&target, std::max(has.cx, needs.cx), std::max(has.cy, needs.cy));
    }
    SelectObject(m_bitmap.get());
    SetViewportOrg(-start.x, -start.y);
    IntersectClipRect(rect);
}

OUIMemoryDC::~OUIMemoryDC() {
    m_target.BitBlt(m_rect.left, m_rect.top, m_rect.Width(), m_rect.Height(), this, m_rect.left, m_rect.top, SRCCOPY);
    DeleteDC();
    Kept() = std::move(m_bitmap);
}
