#include "app/exporting/CustomExportDlg.h"

#include "app/exporting/Texts.h"
#include "platform/base/Translation.h"
#include "platform/uikit/EntryNameDlg.h"
#include "platform/uikit/Fonts.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/Program.h"

#include <algorithm>

using namespace OrvanAV;

namespace {

// In dialog units.
constexpr int Margin = 8, GroupWidth = 176, LabelWidth = 76, RowStep = 16, ControlHeight = 13, GroupCaption = 16;
constexpr int ButtonWidth = 50, ButtonHeight = 14;

ExportField::Value ValueOf(const CExportOptions& options, const ExportField& field) {
    ExportField::Value value;
    options.GetValue(field.option, value);
    return value;
}

} // namespace

// --- CCustomExportDlg ------------------------------------------------------------------------------------------------
CCustomExportDlg::CCustomExportDlg(CExportTemplate& changed, bool hasVideo, CWnd* parent)
    : CDialog(Dialog_CustomExport, parent), m_template(changed), m_options(changed.SetAndGetExportOptions()),
      m_hasVideo(hasVideo) {
    UnpackProfile(m_options);
    m_changesAtStart = m_options.GetChangeCount();
}

CRect CCustomExportDlg::Place(int left, int top, int width, int height) const {
    CRect place(left, top, left + width, top + height);
    MapDialogRect(&place);
    return place;
}

bool CCustomExportDlg::OnInitDialog() {
    const double labelRoom = Place(0, 0, LabelWidth - 2, 0).Width();
    for (const ExportField* const field : GetExportFields(m_options, m_hasVideo)) {
        const bool isLabel = !std::holds_alternative<bool>(ValueOf(m_options, *field));
        const int needed = isLabel ? OCGuiFont::Instance().GetTextSize(Translated(field->label)).cx : 0;
        m_stretch = std::max(m_stretch, needed / labelRoom); // other languages have longer words
    }
    const int videoEnd = AddGroup(ExportField::Video, Margin, Margin);
    const int left = m_hasVideo ? 2 * Margin + GroupWidth : Margin;
    const int bottom =
        std::max(videoEnd, AddGroup(ExportField::File, left, AddGroup(ExportField::Audio, left, Margin)));
    int buttonLeft = left + GroupWidth - 2 * ButtonWidth - 4;
    for (const int id : {IDOK, IDCANCEL}) {
        const CRect place =
            Place(std::exchange(buttonLeft, buttonLeft + ButtonWidth + 4), bottom, ButtonWidth, ButtonHeight);
        GetDlgItem(id)->SetWindowPos(&wndBottom, place.left, place.top, place.Width(), place.Height(), 0);
    }
    const CRect whole = Place(0, 0, left + GroupWidth + Margin, bottom + ButtonHeight + Margin);
    SetWindowPos(nullptr, 0, 0, whole.Width(), whole.Height(), SWP_NOMOVE | SWP_NOZORDER);
    CenterWindow();
    ShowOptions();
    return CDialog::OnInitDialog();
}

int CCustomExportDlg::AddGroup(ExportField::Group group, int left, int top) {
    int bottom = top + GroupCaption;
    for (const ExportField* const field : GetExportFields(m_options, m_hasVideo)) {
        if (field->group == group) {
            AddRow(*field, left + Margin, std::exchange(bottom, bottom + RowStep));
        }
    }
    CWnd* const frame = GetDlgItem(static_cast<int>(Export_VideoGroup) + group);
    if (bottom == top + GroupCaption) {
        frame->ShowWindow(SW_HIDE);
        return top;
    }
    frame->MoveWindow(Place(left, top, GroupWidth, bottom + 3 - top));
    return bottom + 3 + Margin;
}

void CCustomExportDlg::AddRow(const ExportField& field, int left, int top) {
    constexpr DWORD Style = WS_CHILD | WS_VISIBLE | WS_TABSTOP;
    constexpr int Width = GroupWidth - 2 * Margin;
    const UINT id = Export_FirstField + static_cast<UINT>(m_rows.size());
    if (std::holds_alternative<bool>(ValueOf(m_options, field))) {
        auto box = std::make_unique<CButton>();
        box->Create(Translated(field.label), Style | BS_AUTOCHECKBOX, Place(left, top, Width, ControlHeight), this, id);
        m_rows.push_back({field, nullptr, std::move(box)});
        return;
    }
    auto label = std::make_unique<CStatic>();
    label->Create(Translated(field.label), WS_CHILD | WS_VISIBLE | SS_CENTERIMAGE,
                  Place(left, top, LabelWidth, ControlHeight), this);
    const CRect place = Place(left + LabelWidth, top, Width - LabelWidth, ControlHeight);
    if (field.IsTyped() && field.GetChoices(m_options).empty()) {
        auto edit = std::make_unique<CEdit>();
        edit->Create(Style | WS_BORDER | ES_AUTOHSCROLL, place, this, id);
        m_rows.push_back({field, std::move(label), std::move(edit)});
    } else {
        auto list = std::make_unique<CComboBox>();
        list->Create(Style | (field.IsTyped() ? CBS_DROPDOWN : CBS_DROPDOWNLIST), place, this, id);
        m_rows.push_back({field, std::move(label), std::move(list)});
    }
}

void CCustomExportDlg::ShowOptions() {
    m_isShowing = true;
    for (Row& row : m_rows) {
        const ExportField::Value value = ValueOf(m_options, row.field);
        if (auto* const box = dynamic_cast<CButton*>(row.control.get())) {
            box->SetCheck(std::get<bool>(value));
        } else if (auto* const list = dynamic_cast<CComboBox*>(row.control.get())) {
            ShowChoices(row, *list, value);
        } else if (row.control->GetWindowText() != row.field.ToText(value)) {
            row.control->SetWindowText(row.field.ToText(value));
        }
        for (CWnd* const window : {row.label.get(), row.control.get()}) {
            if (window) {
                window->EnableWindow(row.field.IsEnabled(m_options));
            }
        }
    }
    m_isShowing = false;
}

// What the template has is among them, usual or not.
void CCustomExportDlg::ShowChoices(Row& row, CComboBox& list, const ExportField::Value& value) {
    const CString text = row.field.ToText(value);
    std::vector<ExportField::Value> choices = row.field.GetChoices(m_options);
    if (std::ranges::none_of(choices, [&](const auto& choice) { return row.field.ToText(choice) == text; })) {
        choices.push_back(value);
    }
    if (choices != row.choices) {
        list.ResetContent();
        for (const ExportField::Value& choice : choices) {
            list.AddString(row.field.ToText(choice));
        }
        row.choices = std::move(choices);
    }
    list.SetCurSel(list.FindStringExact(-1, text));
    if (row.field.IsTyped() && list.GetWindowText() != text) {
        list.SetWindowText(text);
    }
}

bool CCustomExportDlg::OnCommand(WPARAM wParam, LPARAM lParam) {
    const std::size_t index = LOWORD(wParam) - std::size_t{Export_FirstField};
    if (index >= m_rows.size() || m_isShowing) {
        return CDialog::OnCommand(wParam, lParam);
    }
    const Row& row = m_rows[index];
    const int code = HIWORD(wParam);
    const auto* const list = dynamic_cast<const CComboBox*>(row.control.get());
    if (!row.label && code == BN_CLICKED) {
        Change(row, IsDlgButtonChecked(LOWORD(wParam)) != 0);
    } else if (list && code == CBN_SELCHANGE && list->GetCurSel() >= 0) {
        Change(row, ExportField::Value(row.choices.at(static_cast<std::size_t>(list->GetCurSel()))));
    } else if (row.label && code == (list ? CBN_KILLFOCUS : EN_KILLFOCUS)) {
        TakeText(row);
    }
    return true;
}

bool CCustomExportDlg::TakeText(const Row& row) {
    ExportField::Value value = ValueOf(m_options, row.field);
    if (!row.field.IsTyped() || row.control->GetWindowText() == row.field.ToText(value)) {
        return true;
    }
    if (!row.field.FromText(row.control->GetWindowText(), value)) {
        return false;
    }
    Change(row, value);
    return true;
}

void CCustomExportDlg::Change(const Row& row, const ExportField::Value& value) {
    m_options.Set(row.field.option, value);
    MakeConsistent(m_options);
    ShowOptions();
}

void CCustomExportDlg::OnOK() {
    for (const Row& row : m_rows) {
        if (!TakeText(row)) {
            AfxMessageBox(LoadAndFormat(Text_BadValue, row.control->GetWindowText()), MB_OK | MB_ICONWARNING);
            return GotoDlgCtrl(row.control.get());
        }
    }
    if (const CString refusal = IsChanged() ? m_template.GetSummary().refusal : CString(); !refusal.IsEmpty()) {
        AfxMessageBox(refusal, MB_OK | MB_ICONWARNING);
    } else if (SaveTemplate()) {
        EndDialog(IDOK);
    }
}

bool CCustomExportDlg::SaveTemplate() {
    m_template.TakeOverOptions();
    return true;
}

// --- KVCustomExportDlg -----------------------------------------------------------------------------------------------
KVCustomExportDlg::KVCustomExportDlg(CExportTemplate& changed, CExportFileType& type, CWnd* parent)
    : CCustomExportDlg(changed, type.GetFileTypeInfo().HasVideo(), parent), m_type(type) {}

bool KVCustomExportDlg::SaveTemplate() {
    if (!IsChanged()) {
        return true;
    }
    CCustomExportDlg::SaveTemplate();
    CString name = m_template.GetName();
    if (!ChooseName(name)) {
        return false;
    }
    const std::unique_ptr<CMediaTemplate> saved = m_template.GetMediaTemplate().Clone();
    saved->SetName(name);
    m_savedTemplateIndex =
        m_type.ReplaceTemplate(*saved, FindOrAddFolder(m_type.GetTemplates(), Resources::FindText(Text_CustomFolder)));
    SaveTemplatesOrSay(m_type);
    return true;
}

bool KVCustomExportDlg::ChooseName(CString& name) {
    for (bool isTyped = false;; isTyped = true) {
        const CMediaTemplate* const other = m_type.GetTemplate(m_type.GetTemplateIndex(name));
        if (!other) {
            return true;
        }
        if (other->IsCustomTemplate()) {
            const int answer =
                AfxMessageBox(LoadAndFormat(isTyped ? Text_TemplateExists : Text_ReplaceTemplate, TranslatedName(name)),
                              MB_YESNOCANCEL | MB_ICONQUESTION);
            if (answer != IDNO) {
                return answer == IDYES;
            }
        } else if (isTyped) {
            AfxMessageBox(LoadAndFormat(Text_TemplateReadOnly, TranslatedName(name)), MB_OK | MB_ICONWARNING);
        }
        CString shown = TranslatedName(name);
        if (!other->IsCustomTemplate()) { // one that can be taken
            const CString readOnly = shown;
            for (int i = 2; m_type.GetTemplateIndex(shown) >= 0; ++i) {
                shown.Format(u"%s (%d)", readOnly, i);
            }
            name = shown;
        }
        CEntryNameDlg dialog(Translated(u"Template Name"), Translated(u"Choose a name for the template"), shown, this);
        if (dialog.DoModal() != IDOK) {
            return false;
        }
        name = dialog.GetName() == shown ? name : dialog.GetName();
    }
}

void SaveTemplatesOrSay(CExportFileType& type) {
    if (!type.SaveTemplates()) {
        AfxMessageBox(LoadAndFormat(Text_TemplatesNotSaved, type.GetXMLPathName()), MB_OK | MB_ICONWARNING);
    }
}
