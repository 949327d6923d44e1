#include "app/editors/fills/DialogWithHelp.h"

#include "app/shell/KestravaApp.h"
#include "app/shell/Shell.h"

BEGIN_MESSAGE_MAP(DialogWithHelp, CDialog)
ON_COMMAND(IDHELP, OnHelp)
END_MESSAGE_MAP()

bool DialogWithHelp::OnInitDialog() {
    GetDlgItem(IDHELP)->EnableWindow(GetKestravaApp() && GetKestravaApp()->HasHelp());
    return CDialog::OnInitDialog();
}

void DialogWithHelp::OnHelp() {
    GetKestravaApp()->WinHelp(static_cast<DWORD_PTR>(m_topic), HELP_CONTEXT);
}
