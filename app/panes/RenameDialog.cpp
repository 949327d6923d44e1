#include "app/panes/RenameDialog.h"

namespace {

constexpr UINT DialogId = 1013;
constexpr UINT NameId = 1004;

constexpr DWORD tab = WS_VISIBLE | WS_TABSTOP;
constexpr Resources::DialogControl controls[] = {
    {u"STATIC", 0xFFFF, u"Name: ", WS_VISIBLE, 7, 10, 26, 8},
    {u"EDIT", NameId, u"", tab | WS_BORDER | ES_AUTOHSCROLL, 35, 7, 144, 14},
    {u"BUTTON", IDOK, u"OK", tab | BS_DEFPUSHBUTTON, 75, 28, 50, 14},
    {u"BUTTON", IDCANCEL, u"Cancel", tab, 129, 28, 50, 14},
};
constexpr Resources::Dialog dialogs[] = {{DialogId, u"", WS_POPUP | WS_CAPTION | WS_SYSMENU, 186, 49, controls}};
const Resources::Add addDialogs(dialogs);

} // namespace

BEGIN_MESSAGE_MAP(CRenameDialog, CDialog)
ON_CONTROL(EN_CHANGE, NameId, OnChange)
END_MESSAGE_MAP()

CRenameDialog::CRenameDialog(const CString& caption, const CString& name)
    : CDialog(DialogId), m_caption(caption), m_name(name) {}

void CRenameDialog::DoDataExchange(CDataExchange* exchange) {
    DDX_Text(exchange, NameId, m_name);
}

bool CRenameDialog::OnInitDialog() {
    CDialog::OnInitDialog();
    SetWindowText(m_caption);
    SendDlgItemMessage(NameId, EM_SETSEL, 0, -1);
    OnChange();
    return true;
}

void CRenameDialog::OnChange() {
    GetDlgItem(IDOK)->EnableWindow(!GetDlgItemText(NameId).IsEmpty());
}
