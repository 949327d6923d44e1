#include "platform/windows/SplitterWnd.h"

#include "platform/windows/DC.h"
#include "platform/windows/Input.h"
#include "platform/windows/Look.h"

#include <algorithm>

namespace {

constexpr int BarWidth = 6;
constexpr int LeastPane = 40;

} // namespace

BEGIN_MESSAGE_MAP(CSplitterWnd, CWnd)
ON_MESSAGE(WM_SIZE, OnSize)
ON_MESSAGE(WM_LBUTTONDOWN, OnLButtonDown)
ON_MESSAGE(WM_LBUTTONUP, OnLButtonUp)
ON_MESSAGE(WM_MOUSEMOVE, OnMouseMove)
END_MESSAGE_MAP()

bool CSplitterWnd::Create(CWnd* parent, UINT id, Direction direction) {
    m_direction = direction;
    const CString kind = AfxRegisterWndClass(0, LoadCursorW(direction == Columns ? IDC_SIZEWE : IDC_SIZENS),
                                             *GetSysColorBrush(COLOR_BTNFACE));
    const DWORD style = WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN;
    return CreateEx(WS_EX_CONTROLPARENT, kind, u"", style, CRect(), parent, id);
}

void CSplitterWnd::SetPanes(CWnd* first, CWnd* last, Keeps keeps, int size) {
    m_first = first;
    m_last = last;
    m_keeps = keeps;
    m_size = size;
    Arrange();
}

int CSplitterWnd::GetLength() const {
    CRect client;
    GetClientRect(&client);
    return std::max((m_direction == Columns ? client.Width() : client.Height()) - BarWidth, 0);
}

int CSplitterWnd::GetKept() const {
    const int length = GetLength(), wanted = std::min(m_size, static_cast<int>(length * m_largestPart));
    return std::clamp(wanted, std::min(LeastPane, length / 2), std::max(length - LeastPane, length / 2));
}

void CSplitterWnd::Arrange() {
    if (!m_first || !m_last) {
        return;
    }
    const int bar = m_keeps == First ? GetKept() : GetLength() - GetKept();
    CRect client;
    GetClientRect(&client);
    CRect first = client, last = client;
    if (m_direction == Columns) {
        first.right = bar;
        last.left = bar + BarWidth;
    } else {
        first.bottom = bar;
        last.top = bar + BarWidth;
    }
    m_first->MoveWindow(first);
    m_last->MoveWindow(last);
}

void CSplitterWnd::OnLButtonDown(UINT, CPoint point) {
    const int place = m_direction == Columns ? point.x : point.y;
    m_grip = place - (m_keeps == First ? GetKept() : GetLength() - GetKept());
    SetCapture();
}

void CSplitterWnd::OnLButtonUp(UINT, CPoint) {
    if (GetCapture() == this) {
        ReleaseCapture();
    }
}

void CSplitterWnd::OnMouseMove(UINT, CPoint point) {
    if (GetCapture() == this) {
        const int bar = (m_direction == Columns ? point.x : point.y) - m_grip;
        const int length = GetLength();
        m_size = std::clamp(m_keeps == First ? bar : length - bar, 0, length);
        m_largestPart = std::max(m_largestPart, static_cast<double>(m_size) / std::max(length, 1));
        Arrange();
    }
}
