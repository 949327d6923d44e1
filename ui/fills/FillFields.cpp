#include "ui/fills/FillFields.h"

#include "ui/controls/UiHelpers.h"
#include "ui/fills/FillResources.h"
#include "ui/program/Program.h"

#include <algorithm>
#include <charconv>
#include <cstring>
#include <string_view>

namespace {

CString FormatTint(int tint) {
    return tint == 0 ? LoadResourceString(Text_Original) : LoadAndFormat(tint < 0 ? Text_Shade : Text_Tint, tint);
}

CString FormatSize(int size) {
    return LoadAndFormat(Text_Points, size / 1000.0);
}

constexpr int LastSizePosition = 154;

int GetSizeAt(int position) {
    return position < 48    ? position * 100
           : position < 107 ? 5000 + (position - 48) * 200
                            : 17000 + (position - 107) * 1000;
}

} // namespace

// --- CTypedCombo -----------------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(CTypedCombo, CComboBox)
ON_CONTROL_REFLECT(CBN_EDITCHANGE, OnEditChange)
ON_CONTROL_REFLECT(CBN_KILLFOCUS, OnKillFocus)
END_MESSAGE_MAP()

void CTypedCombo::ShowText(const CString& text) {
    m_typed = false;
    SetCurSel(FindStringExact(-1, text));
    SetWindowText(text);
}

void CTypedCombo::OnKillFocus() {
    if (std::exchange(m_typed, false)) {
        GetParent()->SendMessage(WM_COMMAND, MakeLong(GetDlgCtrlID(), CBN_SELCHANGE), reinterpret_cast<LPARAM>(m_hWnd));
    }
}

// Only an Enter that has nothing to confirm here goes on to the dialog's OK.
bool CTypedCombo::PreTranslateMessage(MSG* message) {
    if (message->message == WM_KEYDOWN && message->wParam == VK_RETURN && m_typed) {
        OnKillFocus();
        return true;
    }
    return CComboBox::PreTranslateMessage(message);
}

// --- CTintComboCtrl --------------------------------------------------------------------------------------------------
void CTintComboCtrl::Init(CWnd& dialog, UINT id) {
    SubclassDlgItem(id, &dialog);
    for (int tint = -100; tint <= 100; tint += 10) {
        AddString(FormatTint(tint));
    }
    SetTint(0);
}

// One character may stand before the number.
int CTintComboCtrl::GetTint() const {
    const CString text = GetWindowText().Trim();
    if (text.IsEmpty()) {
        return 0;
    }
    const bool startsWithDigit = text[0] >= u'0' && text[0] <= u'9';
    const int amount = std::clamp(_wtoi(startsWithDigit ? text : text.Mid(1)), -100, 100);
    return text[0] == u'-' ? -amount : amount;
}

void CTintComboCtrl::SetTint(int tint) {
    ShowText(FormatTint(tint));
}

// --- Widths of lines -------------------------------------------------------------------------------------------------
void OUIFlatUnitCombo::Init(CWnd& dialog, UINT id) {
    SubclassDlgItem(id, &dialog);
    for (const int size :
         {0, 100, 500, 1000, 1500, 2000, 2500, 5000, 7500, 10000, 15000, 20000, 25000, 32000, 48000, 64000}) {
        AddString(FormatSize(size));
    }
}

std::optional<int> OUIFlatUnitCombo::GetSize() const {
    std::string text = GetWindowText().Trim().ToUtf8();
    std::ranges::replace(text, ',', '.');
    double number = -1;
    const char* rest = std::from_chars(text.data(), text.data() + text.size(), number).ptr;
    rest += std::strspn(rest, " ");
    constexpr std::pair<std::string_view, double> Units[] = {
        {"", 1}, {"pt", 1}, {"mm", 72 / 25.4}, {"cm", 72 / 2.54}, {"in", 72}};
    const auto unit = std::ranges::find(Units, rest, &std::pair<std::string_view, double>::first);
    return number >= 0 && unit != std::end(Units) ? std::optional(RoundToInt(number * unit->second * 1000))
                                                  : std::nullopt;
}

void OUIFlatUnitCombo::SetSize(int size) {
    ShowText(FormatSize(size));
}

void CSizeSlider::Init(CWnd& dialog, UINT id) {
    SubclassDlgItem(id, &dialog);
    SetRange(0, LastSizePosition);
    SetPageSize(10);
}

int CSizeSlider::GetSize() const {
    return GetSizeAt(GetPos());
}

void CSizeSlider::SetSize(int size) {
    int position = 0;
    while (position < LastSizePosition && (GetSizeAt(position) + GetSizeAt(position + 1)) / 2 < size) {
        ++position;
    }
    SetPos(position);
}

// --- GradientTypeCombo -----------------------------------------------------------------------------------------------
void GradientTypeCombo::Init(CWnd& dialog, UINT id, bool linearOnly) {
    SubclassDlgItem(id, &dialog);
    for (UINT text = Text_Linear; text <= (linearOnly ? Text_Linear : Text_Conical); ++text) {
        AddString(LoadResourceString(text));
    }
}

// --- PercentField ----------------------------------------------------------------------------------------------------
void PercentField::Init(CWnd& dialog, UINT editId, UINT spinId) {
    m_edit.SubclassDlgItem(editId, &dialog);
    m_spin.SubclassDlgItem(spinId, &dialog);
    m_edit.LimitText(3);
    m_spin.SetRange(0, 100);
}

std::optional<int> PercentField::GetTyped() const {
    if (m_setting || m_edit.GetWindowText().IsEmpty()) {
        return std::nullopt;
    }
    return std::clamp(_wtoi(m_edit.GetWindowText()), 0, 100);
}

void PercentField::Set(int percent) {
    m_setting = true;
    m_spin.SetPos(percent);
    m_setting = false;
}

void PercentField::Enable(bool enable) {
    m_edit.EnableWindow(enable);
    m_spin.EnableWindow(enable);
}
