#include "app/shell/Shell.h"

#include "app/document/KestravaDoc.h"
#include "app/shell/KestravaApp.h"
#include "app/shell/MainFrame.h"

CKestravaApp* GetKestravaApp() {
    return dynamic_cast<CKestravaApp*>(AfxGetApp());
}
CMainFrame* GetMainFrame() {
    return dynamic_cast<CMainFrame*>(AfxGetMainWnd());
}
OrvanAV::CRenderEngine* GetRenderEngine() {
    const CKestravaDoc* const document = GetOpenDocument();
    return document ? document->GetRenderEngine() : nullptr;
}

CString LoadResourceString(UINT id) {
    CString text;
    text.LoadStringW(id);
    return text;
}

void ShowStatusMessage(const CString& text, int milliseconds) {
    if (CMainFrame* const frame = GetMainFrame()) {
        frame->SetStatusText(text, milliseconds);
    }
}
void ShowStatusMessage(UINT textId, int milliseconds) {
    ShowStatusMessage(LoadResourceString(textId), milliseconds);
}
