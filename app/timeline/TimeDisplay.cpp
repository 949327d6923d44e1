#include "app/timeline/TimeDisplay.h"

#include "platform/uikit/Util.h"
#include "platform/windows/DC.h"
#include "platform/windows/Look.h"

#include <utility>

namespace TimelineUI {

namespace {

CFont MakeFont(int height) {
    LOGFONTW font = static_cast<const CFont*>(GetStockObject(DEFAULT_GUI_FONT))->GetLogFont();
    font.lfHeight = -height;
    return CFont(font);
}

} // namespace

void TimeDisplay::SetText(const CString& text) {
    if (std::exchange(m_text, text) != text) {
        Invalidate();
    }
}

void TimeDisplay::OnDraw(CDC& dc) {
    const COLORREF colour = GetSysColor(COLOR_BTNFACE);
    CRect rect = GetLocalRect();
    dc.FillSolidRect(&rect, colour);
    dc.FillSolidRect(0, rect.bottom - 1, rect.right, 1, GetSysColor(COLOR_3DDKSHADOW));
    int height = rect.Height() - 6;
    CFont font = MakeFont(height);
    CFont* const old = dc.SelectObject(&font);
    const int width = dc.GetTextExtent(m_text).cx;
    if (width > rect.Width() - 8 && width > 0) {
        height = height * (rect.Width() - 8) / width;
        dc.SelectObject(old);
        font = MakeFont(height);
        dc.SelectObject(&font);
    }
    dc.SetTextColor(OUIUtil::GetColourShade(colour, 0.25));
    dc.DrawText(m_text, &rect, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
    dc.SelectObject(old);
}

} // namespace TimelineUI
