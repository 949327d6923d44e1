#include "platform/uikit/MemoryDC.h"

#include <utility>

namespace {

// Windows are painted again and again, one after the other: the bitmap of the last time mostly serves the next.
std::unique_ptr<CBitmap>& Kept() {
    thread_local std::unique_ptr<CBitmap> bitmap;
    return bitmap;
}

} // namespace

OUIMemoryDC::OUIMemoryDC(CDC& target, const CRect& rect)
    : m_target(target), m_rect(rect), m_bitmap(std::exchange(Kept(), nullptr)) {
    CreateCompatibleDC(&target);
    const CSize has = m_bitmap ? m_bitmap->GetSize() : CSize();
    if (has.cx < rect.Width() || has.cy < rect.Height()) {
        m_bitmap = std::make_unique<CBitmap>();
        m_bitmap->CreateCompatibleBitmap(&target, std::max(has.cx, rect.Width()), std::max(has.cy, rect.Height()));
    }
    SelectObject(m_bitmap.get());
    SetViewportOrg(-rect.left, -rect.top);
    IntersectClipRect(rect);
}

OUIMemoryDC::~OUIMemoryDC() {
    m_target.BitBlt(m_rect.left, m_rect.top, m_rect.Width(), m_rect.Height(), this, m_rect.left, m_rect.top, SRCCOPY);
    DeleteDC();
    Kept() = std::move(m_bitmap);
}
