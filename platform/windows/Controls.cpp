#include "platform/windows/Controls.h"

IMPLEMENT_DYNAMIC(CStatic, CWnd)
IMPLEMENT_DYNAMIC(CButton, CWnd)
IMPLEMENT_DYNAMIC(CEdit, CWnd)
IMPLEMENT_DYNAMIC(CTextList, CWnd)
IMPLEMENT_DYNAMIC(CListBox, CTextList)
IMPLEMENT_DYNAMIC(CComboBox, CTextList)
IMPLEMENT_DYNAMIC(CScrollBar, CWnd)
IMPLEMENT_DYNAMIC(CSpinButtonCtrl, CWnd)
IMPLEMENT_DYNAMIC(CSliderCtrl, CWnd)
IMPLEMENT_DYNAMIC(CProgressCtrl, CWnd)

namespace {

LPARAM AddressOf(const CString& text) {
    return reinterpret_cast<LPARAM>(static_cast<const char16_t*>(text));
}
template<class Record>
LPARAM AddressOf(Record* record) {
    return reinterpret_cast<LPARAM>(record);
}

} // namespace

bool CStatic::Create(const CString& text, DWORD style, const RECT& rect, CWnd* parent, UINT id) {
    return CWnd::Create(u"STATIC", text, style, rect, parent, id);
}
bool CButton::Create(const CString& text, DWORD style, const RECT& rect, CWnd* parent, UINT id) {
    return CWnd::Create(u"BUTTON", text, style, rect, parent, id);
}
bool CEdit::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) {
    return CWnd::Create(u"EDIT", nullptr, style, rect, parent, id);
}
bool CListBox::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) {
    return CWnd::Create(u"LISTBOX", nullptr, style, rect, parent, id);
}
bool CComboBox::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) {
    return CWnd::Create(u"COMBOBOX", nullptr, style, rect, parent, id);
}
bool CScrollBar::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) {
    return CWnd::Create(u"SCROLLBAR", nullptr, style, rect, parent, id);
}
bool CSpinButtonCtrl::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) {
    return CWnd::Create(u"msctls_updown32", nullptr, style, rect, parent, id);
}
bool CSliderCtrl::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) {
    return CWnd::Create(u"msctls_trackbar32", nullptr, style, rect, parent, id);
}
bool CProgressCtrl::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) {
    return CWnd::Create(u"msctls_progress32", nullptr, style, rect, parent, id);
}

// --- Edit ----------------------------------------------------------------------------------------------------------
void CEdit::SetSel(int first, int end, bool noScroll) {
    SendMessage(EM_SETSEL, static_cast<WPARAM>(first), end);
    if (!noScroll) {
        SendMessage(EM_SCROLLCARET);
    }
}
void CEdit::GetSel(int& first, int& end) const {
    const auto both = static_cast<UINT_PTR>(SendMessage(EM_GETSEL));
    first = LOWORD(both);
    end = HIWORD(both);
}
void CEdit::ReplaceSel(const CString& text) {
    SendMessage(EM_REPLACESEL, TRUE, AddressOf(text));
}

// --- Lists ---------------------------------------------------------------------------------------------------------
int CTextList::AddString(const CString& text) {
    return static_cast<int>(SendMessage(CB_ADDSTRING, 0, AddressOf(text)));
}
CString CTextList::GetText(int index) const {
    CString text;
    SendMessage(CB_GETLBTEXT, UINT(index), AddressOf(&text));
    return text;
}
DWORD_PTR CTextList::GetItemData(int index) const {
    return static_cast<DWORD_PTR>(SendMessage(CB_GETITEMDATA, UINT(index)));
}
bool CTextList::SetItemData(int index, DWORD_PTR data) {
    return SendMessage(CB_SETITEMDATA, UINT(index), static_cast<LPARAM>(data)) != CB_ERR;
}
int CTextList::FindStringExact(int after, const CString& text) const {
    return static_cast<int>(SendMessage(CB_FINDSTRINGEXACT, UINT(after), AddressOf(text)));
}
int CTextList::SelectString(int after, const CString& beginning) {
    return static_cast<int>(SendMessage(CB_SELECTSTRING, UINT(after), AddressOf(beginning)));
}

// --- Scrolling and sliding -----------------------------------------------------------------------------------------
bool CScrollBar::SetScrollInfo(const SCROLLINFO* info, bool redraw) {
    return SendMessage(SBM_SETSCROLLINFO, redraw, AddressOf(info)), true;
}
bool CScrollBar::GetScrollInfo(SCROLLINFO* info, UINT mask) const {
    info->fMask = mask;
    return SendMessage(SBM_GETSCROLLINFO, 0, AddressOf(info)) != 0;
}
int CScrollBar::GetScrollPos() const {
    SCROLLINFO info;
    GetScrollInfo(&info, SIF_POS);
    return info.nPos;
}
int CScrollBar::SetScrollPos(int position, bool redraw) {
    const int before = GetScrollPos();
    SCROLLINFO info;
    info.fMask = SIF_POS;
    info.nPos = position;
    SetScrollInfo(&info, redraw);
    return before;
}

void CSliderCtrl::SetRange(int least, int most, bool redraw) {
    SendMessage(TBM_SETRANGEMIN, FALSE, least);
    SendMessage(TBM_SETRANGEMAX, redraw, most);
}

// --- Owner-drawn controls ------------------------------------------------------------------------------------------
bool CButton::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
    if (message == WM_DRAWITEM) {
        DrawItem(reinterpret_cast<DRAWITEMSTRUCT*>(lParam));
        return true;
    }
    return CWnd::OnChildNotify(message, wParam, lParam, result);
}
bool CComboBox::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
    if (message == WM_DRAWITEM) {
        DrawItem(reinterpret_cast<DRAWITEMSTRUCT*>(lParam));
        return true;
    }
    if (message == WM_MEASUREITEM) {
        MeasureItem(reinterpret_cast<MEASUREITEMSTRUCT*>(lParam));
        return true;
    }
    return CWnd::OnChildNotify(message, wParam, lParam, result);
}
