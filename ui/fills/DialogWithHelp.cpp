#include "ui/fills/DialogWithHelp.h"

#include "ui/program/Program.h"

namespace {

// Where it covers least of what is shown, within the program's window.
void PlaceBeside(CWnd& dialog, const CWnd& shown) {
    CRect place, picture, program;
    dialog.GetWindowRect(&place);
    shown.GetWindowRect(&picture);
    shown.GetTopLevelParent()->GetWindowRect(&program);
    const int width = place.Width();
    const bool right = program.right - picture.right >= picture.left - program.left;
    const int left =
        right ? std::min(picture.right, program.right - width) : std::max(picture.left - width, program.left);
    dialog.SetWindowPos(nullptr, left, place.top, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

} // namespace

BEGIN_MESSAGE_MAP(DialogWithHelp, CDialog)
ON_COMMAND(IDHELP, OnHelp)
END_MESSAGE_MAP()

bool DialogWithHelp::OnInitDialog() {
    GetDlgItem(IDHELP)->EnableWindow(HasHelp());
    if (m_shown) {
        PlaceBeside(*this, *m_shown);
    }
    return CDialog::OnInitDialog();
}

void DialogWithHelp::OnHelp() {
    ShowHelp(m_topic);
}
