#include "ui/fills/DialogWithHelp.h"

#include "ui/program/Program.h"

BEGIN_MESSAGE_MAP(DialogWithHelp, CDialog)
ON_COMMAND(IDHELP, OnHelp)
END_MESSAGE_MAP()

bool DialogWithHelp::OnInitDialog() {
    GetDlgItem(IDHELP)->EnableWindow(HasHelp());
    return CDialog::OnInitDialog();
}

void DialogWithHelp::OnHelp() {
    ShowHelp(m_topic);
}
