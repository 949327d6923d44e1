#include "ui/controls/FontCombos.h"

#include "platform/uikit/Fonts.h"
#include "platform/windows/DC.h"
#include "platform/windows/Look.h"
#include "ui/controls/UiHelpers.h"

#include <charconv>
#include <cmath>

namespace {

constexpr int ListWidth = 330, NameWidth = 180, ItemHeight = 24;
constexpr int LargestTenths = 20'000;

CString FormatSize(int tenths) {
    return FormatText(u"%g", tenths / 10.0);
}

} // namespace

BEGIN_MESSAGE_MAP(CFontCombo, CComboBox)
ON_CONTROL_REFLECT(CBN_SELENDOK, OnChosen)
ON_CONTROL_REFLECT(CBN_KILLFOCUS, OnLeft)
END_MESSAGE_MAP()

bool CFontCombo::Create(CWnd* parent, UINT id, DWORD style) {
    const DWORD usual = WS_CHILD | WS_VISIBLE | WS_TABSTOP | CBS_DROPDOWN;
    const bool created = CComboBox::Create(usual | style, CRect(), parent, id);
    SetFont(&OCGuiFont::Instance());
    return created;
}

CString CFontCombo::GetTheText() const {
    CString text;
    GetWindowText(text);
    return text.Trim();
}

void CFontCombo::SetTheText(const CString& text) {
    const bool isTyping = GetFocus() == this && GetTheText() != m_known;
    if (!isTyping && !GetDroppedState() && text != GetTheText()) {
        SetCurSel(FindStringExact(-1, text));
        SetWindowText(text);
        m_known = GetTheText();
    }
}

void CFontCombo::OnChosen() {
    m_known = GetTheText();
    NotifyParentOfChange(*this, CN_COMBO_CHOSEN);
}

void CFontCombo::Commit() {
    if (IsEdited()) {
        OnChosen();
    }
}

void CFontCombo::OnLeft() {
    CWnd* const next = GetFocus();
    if (GetTheText() != m_known) {
        OnChosen();
        if (next) { // parents give the keyboard back to what they work on
            next->SetFocus();
        }
    }
}

bool CFontCombo::PreTranslateMessage(MSG* message) {
    if (message->message == WM_KEYDOWN && message->wParam == VK_RETURN && !GetDroppedState()) {
        OnChosen();
        return true;
    }
    return CComboBox::PreTranslateMessage(message);
}

// --- Faces -----------------------------------------------------------------------------------------------------------
bool CFontPreviewCombo::Create(CWnd* parent, UINT id) {
    if (!CFontCombo::Create(parent, id, CBS_OWNERDRAWFIXED)) {
        return false;
    }
    SetItemHeight(0, ItemHeight);
    SetDroppedWidth(ListWidth);
    for (const CString& face : OCInstalledFonts::GetFaceNames()) {
        AddString(face);
    }
    return true;
}

std::optional<CString> CFontPreviewCombo::GetSelFace() const {
    const CString typed = GetTheText();
    const std::vector<CString>& faces = OCInstalledFonts::GetFaceNames(); // sorted: "Sans" before "Sans Mono"
    const auto found = std::ranges::find_if(
        faces, [&](const CString& face) { return face.Left(typed.GetLength()).CompareNoCase(typed) == 0; });
    return typed.IsEmpty() || found == faces.end() ? std::nullopt : std::optional(*found);
}

void CFontPreviewCombo::DrawItem(DRAWITEMSTRUCT* item) {
    CDC& dc = *CDC::FromHandle(item->hDC);
    const bool selected = item->itemState & ODS_SELECTED;
    const CString face = GetLBText(static_cast<int>(item->itemID));
    dc.FillSolidRect(&item->rcItem, GetSysColor(selected ? COLOR_HIGHLIGHT : COLOR_WINDOW));
    dc.SetTextColor(GetSysColor(selected ? COLOR_HIGHLIGHTTEXT : COLOR_WINDOWTEXT));
    dc.SetBkMode(TRANSPARENT);
    CRect name = item->rcItem, sample = name;
    name.left += 4;
    name.right = sample.left = name.left + NameWidth;
    constexpr UINT Format = DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX;
    CFont* const before = dc.SelectObject(&OCGuiFont::Instance());
    dc.DrawText(face, &name, Format | DT_END_ELLIPSIS);
    CFont font;
    font.CreatePointFont(130, face);
    dc.SelectObject(&font);
    dc.DrawText(m_sample, &sample, Format);
    dc.SelectObject(before);
}

// --- Sizes -----------------------------------------------------------------------------------------------------------
bool CFontSizeCombo::Create(CWnd* parent, UINT id) {
    if (!CFontCombo::Create(parent, id, 0)) {
        return false;
    }
    for (const int tenths : GetFontSizes()) {
        AddString(FormatSize(tenths));
    }
    return true;
}

void CFontSizeCombo::SetPointSize(int tenths) {
    SetTheText(FormatSize(tenths));
}

std::optional<int> CFontSizeCombo::GetPointSize() const {
    std::string text = GetTheText().ToUtf8();
    std::ranges::replace(text, ',', '.');
    double points = 0;
    std::from_chars(text.data(), text.data() + text.size(), points);
    return points >= 1 && points * 10 <= LargestTenths ? std::optional<int>(std::lround(points * 10)) : std::nullopt;
}
