#include "ui/rows/DlgCtrl.h"

#include "platform/uikit/Fonts.h"
#include "ui/program/Program.h"

namespace {

constexpr CSize LeastField(40, RowHeight), WidestField(SizeLimits::Unlimited, RowHeight);

CString TextOrNone(UINT id) {
    return id ? LoadResourceString(id) : CString();
}

} // namespace

// --- CDlgCtrl --------------------------------------------------------------------------------------------------------
bool CDlgCtrl::IsActivationKey(const MSG& message) {
    return message.message == WM_KEYDOWN && (message.wParam == VK_SPACE || message.wParam == VK_RETURN);
}

bool CDlgCtrl::HasWindow() const {
    return GetWnd() && GetWnd()->m_hWnd;
}

bool CDlgCtrl::HasCtrlId(UINT id) const {
    return HasWindow() && static_cast<UINT>(GetWnd()->GetDlgCtrlID()) == id;
}

CRect CDlgCtrl::SetRect(const CRect& offered) {
    if (HasWindow()) {
        GetWnd()->MoveWindow(offered);
        ShowWindows(); // its owner may have made the window only now
    }
    return offered;
}

void CDlgCtrl::EnableControls(bool enable) {
    m_enabled = enable;
    if (HasWindow()) {
        GetWnd()->EnableWindow(enable);
    }
}

bool CDlgCtrl::CreateWindows(int& nextId, CWnd* parent) {
    if (!CreateWnd(nextId++, parent)) {
        return false;
    }
    ShowWindows();
    if (!m_enabled) {
        EnableControls(false);
    }
    return true;
}

void CDlgCtrl::ShowWindows() {
    if (HasWindow() && IsShown() != ((GetWnd()->GetStyle() & WS_VISIBLE) != 0)) {
        GetWnd()->ShowWindow(IsShown() ? SW_SHOWNA : SW_HIDE);
    }
}

// --- Labels ----------------------------------------------------------------------------------------------------------
CLabelDlgCtrl::CLabelDlgCtrl(UINT textId, bool bold, int maxWidth) : m_text(TextOrNone(textId)), m_bold(bold) {
    SetSizes(LeastField, {maxWidth, RowHeight});
}

void CLabelDlgCtrl::SetText(UINT textId) {
    SetText(TextOrNone(textId));
}

void CLabelDlgCtrl::SetText(const CString& text) {
    m_text = text;
    if (m_hWnd) {
        SetWindowText(text);
    }
}

SizeLimits CLabelDlgCtrl::Measure() const {
    SizeLimits limits = CDlgCtrl::Measure();
    if (m_fitsText) {
        const OCGuiFontBase& font =
            m_bold ? static_cast<OCGuiFontBase&>(OCBoldGuiFont::Instance()) : OCGuiFont::Instance();
        limits.max.cx = font.GetTextSize(m_text).cx + 4;
        limits.min.cx = std::min(limits.max.cx, 140);
    }
    return limits;
}

// Labels take no id, so that the one given to a labelled row is that of its field.
bool CLabelDlgCtrl::CreateWindows(int&, CWnd* parent) {
    int none = 0xFFFF;
    return CDlgCtrl::CreateWindows(none, parent);
}

bool CLabelDlgCtrl::CreateWnd(int id, CWnd* parent) {
    const DWORD style = ChildStyle | SS_WORDELLIPSIS | SS_CENTERIMAGE | SS_NOPREFIX;
    if (!Create(m_text, style, {}, parent, static_cast<UINT>(id))) {
        return false;
    }
    if (m_bold) {
        SetFont(&OCBoldGuiFont::Instance());
    }
    return true;
}

// --- Fields ----------------------------------------------------------------------------------------------------------
CEditDlgCtrl::CEditDlgCtrl(bool readOnly) : m_readOnly(readOnly) {
    SetSizes(LeastField, WidestField);
}

bool CEditDlgCtrl::CreateWnd(int id, CWnd* parent) {
    const DWORD style = ChildStyle | WS_TABSTOP | ES_AUTOHSCROLL | (m_readOnly ? ES_READONLY : 0);
    return CreateEx(WS_EX_CLIENTEDGE, u"EDIT", GetShownText(), style, {}, parent, static_cast<UINT>(id));
}

CSpinDlgCtrl::CSpinDlgCtrl() {
    SetSizes({17, RowHeight}, {17, RowHeight});
}

bool CSpinDlgCtrl::CreateWnd(int id, CWnd* parent) {
    return Create(ChildStyle | UDS_AUTOBUDDY | UDS_ARROWKEYS, {}, parent, static_cast<UINT>(id));
}

CComboDlgCtrl::CComboDlgCtrl(std::vector<UINT> textIds, bool editable)
    : m_textIds(std::move(textIds)), m_editable(editable) {
    SetSizes(LeastField, WidestField);
}

bool CComboDlgCtrl::CreateWnd(int id, CWnd* parent) {
    constexpr int Frame = 6; // around the text of the field
    const DWORD style = ChildStyle | WS_TABSTOP | WS_VSCROLL | (m_editable ? CBS_DROPDOWN : CBS_DROPDOWNLIST);
    if (!Create(style, {}, parent, static_cast<UINT>(id))) {
        return false;
    }
    SetItemHeight(-1, RowHeight - Frame);
    for (const UINT textId : m_textIds) {
        AddString(LoadResourceString(textId));
    }
    return true;
}

CListDlgCtrl::CListDlgCtrl() {
    SetSizes({LeastField.cx, 160}, {WidestField.cx, 160});
}

bool CListDlgCtrl::CreateWnd(int id, CWnd* parent) {
    return Create(ChildStyle | WS_TABSTOP | LBS_NOTIFY, {}, parent, static_cast<UINT>(id));
}

// --- Buttons ---------------------------------------------------------------------------------------------------------
CButtonDlgCtrl::CButtonDlgCtrl(UINT textId, DWORD style) : m_style(style) {
    SetText(textId);
}

void CButtonDlgCtrl::SetText(UINT textId) {
    m_text = TextOrNone(textId);
    const int width = OCGuiFont::Instance().GetTextSize(m_text).cx + 24;
    if ((m_style & BS_TYPEMASK) == BS_PUSHBUTTON) {
        SetSizes({width, 25}, {std::max(width, 100), 25});
    } else {
        SetSizes({width, RowHeight}, {width, RowHeight});
    }
    if (m_hWnd) {
        SetWindowText(m_text);
    }
}

bool CButtonDlgCtrl::CreateWnd(int id, CWnd* parent) {
    return Create(m_text, ChildStyle | m_style, {}, parent, static_cast<UINT>(id));
}

// --- Rows with a label -----------------------------------------------------------------------------------------------
CLabelledHorz::CLabelledHorz(UINT labelId) : m_label(labelId) {
    CHorzContainer::AddItem(m_label);
    CHorzContainer::AddItem(m_field);
}

SizeLimits CLabelledHorz::Measure() const {
    SizeLimits limits = CHorzContainer::Measure();
    limits.max.cx = SizeLimits::Unlimited;
    return limits;
}

// The column follows from the right edge alone, which all rows of a dialog share. Only a label that is too long for it,
// as words of other languages may be, moves its own field.
CRect CLabelledHorz::SetRect(const CRect& offered) {
    constexpr int WidestColumn = 260;
    const int needed = offered.left + OCGuiFont::Instance().GetTextSize(m_label.GetWindowText()).cx + m_gap + 2;
    const int usual = std::max(std::clamp(offered.right * 9 / 20, 80, 170), needed);
    const int column =
        std::max(std::min(usual, offered.right - m_field.GetSizeLimits().min.cx), offered.left + LeastField.cx + m_gap);
    CRect used = m_label.SetRect({offered.left, offered.top, column - m_gap, offered.bottom});
    used |= m_field.SetRect({column, offered.top, std::min(offered.right, column + WidestColumn), offered.bottom});
    return used;
}
