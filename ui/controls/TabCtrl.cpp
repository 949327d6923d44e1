#include "ui/controls/TabCtrl.h"

#include "platform/uikit/Fonts.h"
#include "platform/uikit/MemoryDC.h"
#include "platform/uikit/Util.h"
#include "platform/windows/Look.h"
#include "ui/controls/PaneColours.h"

BEGIN_MESSAGE_MAP(KVTabCtrl, CWnd)
ON_MESSAGE(WM_ERASEBKGND, OnEraseBkgnd)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_LBUTTONDOWN, OnLButtonDown)
END_MESSAGE_MAP()

bool KVTabCtrl::Create(CWnd* parent, UINT id) {
    const CString windowClass = AfxRegisterWndClass(CS_HREDRAW | CS_VREDRAW);
    return CWnd::Create(windowClass, u"KVTabCtrl", WS_CHILD | WS_VISIBLE, CRect(), parent, id);
}

void KVTabCtrl::SetCurrent(int index) {
    m_current = index;
    Invalidate(false);
}

// Neighbours share the line between them.
CRect KVTabCtrl::GetItemRect(int index) const {
    CRect client;
    GetClientRect(&client);
    const int width = client.right - 1, count = GetCount();
    std::vector<int> ends{0}; // of labels side by side
    bool fit = true;          // into equal parts
    for (const CString& label : m_labels) {
        constexpr int Margins = 8;
        const int needed = OCGuiFont::Instance().GetTextSize(label).cx + Margins;
        ends.push_back(ends.back() + needed);
        fit &= needed <= width / count;
    }
    const auto edge = [&](int number) {
        return fit ? width * number / count : ends[number] + (width - ends.back()) * number / count;
    };
    return {edge(index), index == m_current ? 2 : 4, edge(index + 1) + 1, client.bottom};
}

void KVTabCtrl::OnPaint() {
    CPaintDC paint(this);
    OUIMemoryDC dc(paint, paint.m_ps.rcPaint);
    const COLORREF background = GetPaneBackgroundColour();
    dc.FillSolidRect(&paint.m_ps.rcPaint, background);
    dc.SelectStockObject(DEFAULT_GUI_FONT);
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(GetSysColor(COLOR_BTNTEXT));
    for (int index = 0; index < GetCount(); ++index) {
        CRect rect = GetItemRect(index);
        dc.FillSolidRect(&rect, GetPaneLineColour());
        const bool open = index == m_current; // towards what lies below
        rect.DeflateRect(1, 1, 1, open ? 0 : 1);
        dc.FillSolidRect(&rect, open ? background : OUIUtil::GetColourShade(background, 0.9));
        dc.DrawText(m_labels[index], &rect, DT_SINGLELINE | DT_CENTER | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
    }
}

void KVTabCtrl::OnLButtonDown(UINT, CPoint point) {
    for (int index = 0; index < GetCount(); ++index) {
        if (point.x < GetItemRect(index).right) {
            if (index != m_current) {
                SetCurrent(index);
                GetParent()->SendMessage(WM_COMMAND, static_cast<WPARAM>(GetDlgCtrlID()));
            }
            return;
        }
    }
}
