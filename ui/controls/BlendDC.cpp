#include "ui/controls/BlendDC.h"

CBlendDC::CBlendDC(CDC& target, const CRect& rect) : m_target(target), m_rect(rect) {
    m_bitmap.CreateBitmap(rect.Width(), rect.Height(), 1, 24, nullptr);
    CreateCompatibleDC(nullptr);
    SelectObject(&m_bitmap);
    BitBlt(0, 0, rect.Width(), rect.Height(), &target, rect.left, rect.top, SRCCOPY);
}

CBlendDC::~CBlendDC() {
    m_target.BitBlt(m_rect.left, m_rect.top, m_rect.Width(), m_rect.Height(), this, 0, 0, SRCCOPY);
}
