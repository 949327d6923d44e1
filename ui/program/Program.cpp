#include "ui/program/Program.h"

#include "platform/windows/WinApp.h"
#include "platform/windows/Wnd.h"

ProgramWindow* GetProgramWindow() {
    return dynamic_cast<ProgramWindow*>(AfxGetMainWnd());
}

CString LoadResourceString(UINT id) {
    CString text;
    text.LoadStringW(id);
    return text;
}

void ShowStatusMessage(const CString& text, int milliseconds) {
    if (ProgramWindow* const window = GetProgramWindow()) {
        window->SetStatusText(text, milliseconds);
    }
}
void ShowStatusMessage(UINT textId, int milliseconds) {
    ShowStatusMessage(LoadResourceString(textId), milliseconds);
}

void SendCommand(UINT id) {
    AfxGetMainWnd()->SendMessage(WM_COMMAND, id);
}

bool HasHelp() {
    const ProgramWindow* const window = GetProgramWindow();
    return window && window->HasHelp();
}
void ShowHelp(int topic) {
    AfxGetApp()->WinHelp(static_cast<DWORD_PTR>(topic), HELP_CONTEXT);
}
