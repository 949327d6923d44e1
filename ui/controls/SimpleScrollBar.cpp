#include "ui/controls/SimpleScrollBar.h"

#include <algorithm>

BEGIN_MESSAGE_MAP(CSimpleScrollBar, CScrollBar)
ON_MESSAGE(WM_REFLECT + WM_HSCROLL, OnScrolled)
ON_MESSAGE(WM_REFLECT + WM_VSCROLL, OnScrolled)
ON_MESSAGE(WM_SIZE, OnSize)
END_MESSAGE_MAP()

namespace {

constexpr int LineStep = 20;

} // namespace

bool CSimpleScrollBar::Create(CWnd* parent, UINT id) {
    return CScrollBar::Create(WS_CHILD | (m_vertical ? SBS_VERT : SBS_HORZ), CRect(), parent, id);
}

void CSimpleScrollBar::SetRange(int least, int most) {
    m_least = least;
    m_most = most;
    ShowRange();
}

void CSimpleScrollBar::SetPage(int page) {
    if (page != m_page) {
        m_page = page;
        ShowRange();
    }
}

int CSimpleScrollBar::GetPage() const {
    CRect client;
    if (!m_page && m_hWnd) {
        GetClientRect(&client);
        return m_vertical ? client.Height() : client.Width();
    }
    return m_page;
}

void CSimpleScrollBar::SetPos(int position, bool force, bool relative) {
    if (!force && !IsWindowEnabled()) {
        return;
    }
    position += relative ? m_position : 0;
    position = std::max(std::min(position, m_most - GetPage()), m_least);
    if (position == m_position) {
        return;
    }
    m_position = position;
    Show(SIF_POS);
    if (m_vertical) {
        m_listener->OnVScrollPos(position, this);
    } else {
        m_listener->OnHScrollPos(position, this);
    }
}

void CSimpleScrollBar::Show(UINT mask) {
    SCROLLINFO info;
    info.fMask = mask | SIF_DISABLENOSCROLL;
    info.nMin = m_least;
    info.nMax = m_most - 1; // the last pixel that can be seen
    info.nPage = static_cast<UINT>(GetPage());
    info.nPos = m_position;
    SetScrollInfo(&info);
}

void CSimpleScrollBar::ShowRange() {
    Show(SIF_RANGE | SIF_PAGE | SIF_POS);
    SetPos(m_position, true); // which may lie outside now
}

void CSimpleScrollBar::OnScrolled(UINT code, UINT position, CScrollBar*) {
    switch (code) {
    case SB_LINEUP:
        return SetPos(m_position - LineStep);
    case SB_LINEDOWN:
        m_listener->OnLineDown(m_position + LineStep, this);
        return SetPos(m_position + LineStep);
    case SB_PAGEUP:
        return SetPos(m_position - GetPage());
    case SB_PAGEDOWN:
        return SetPos(m_position + GetPage());
    case SB_THUMBPOSITION:
    case SB_THUMBTRACK:
        return SetPos(static_cast<int>(position));
    }
}

void CSimpleScrollBar::OnSize(UINT type, int width, int height) {
    CScrollBar::OnSize(type, width, height);
    if (!m_page) {
        ShowRange();
    }
}
