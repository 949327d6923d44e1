#include "platform/uikit/EntryNameDlg.h"

namespace {

enum Control : UINT { DialogId = 30001, PromptId = 100 };

constexpr DWORD Tab = WS_VISIBLE | WS_TABSTOP;
constexpr Resources::DialogControl Controls[] = {
    {u"STATIC", PromptId, u"", WS_VISIBLE, 7, 7, 186, 8},
    {u"EDIT", CEntryNameDlg::NameId, u"", Tab | WS_BORDER | ES_AUTOHSCROLL, 7, 18, 186, 14},
    {u"BUTTON", IDOK, u"OK", Tab | BS_DEFPUSHBUTTON, 89, 39, 50, 14},
    {u"BUTTON", IDCANCEL, u"Cancel", Tab, 143, 39, 50, 14},
};
constexpr Resources::Dialog Dialogs[] = {{DialogId, u"", WS_POPUP | WS_CAPTION | WS_SYSMENU, 200, 60, Controls}};
const Resources::Add addDialogs(Dialogs);

} // namespace

BEGIN_MESSAGE_MAP(CEntryNameDlg, CDialog)
ON_CONTROL(EN_CHANGE, NameId, OnChanged)
END_MESSAGE_MAP()

CEntryNameDlg::CEntryNameDlg(const CString& title, const CString& prompt, const CString& name, CWnd* parent)
    : CDialog(DialogId, parent), m_title(title), m_prompt(prompt), m_name(name) {}

bool CEntryNameDlg::OnInitDialog() {
    SetWindowText(m_title);
    SetDlgItemText(PromptId, m_prompt);
    SetDlgItemText(NameId, m_name);
    OnChanged();
    return CDialog::OnInitDialog();
}

void CEntryNameDlg::OnChanged() {
    GetDlgItem(IDOK)->EnableWindow(!GetDlgItemText(NameId).Trim().IsEmpty());
}

void CEntryNameDlg::OnOK() {
    m_name = GetDlgItemText(NameId).Trim();
    CDialog::OnOK();
}
