#include "app/shell/KestravaApp.h"

#include "app/document/KestravaDoc.h"
#include "app/shell/Ids.h"
#include "app/shell/KestravaView.h"
#include "app/shell/MainFrame.h"
#include "platform/base/Path.h"
#include "platform/common/AppRegistry.h"
#include "platform/common/VersionString.h"
#include "platform/uikit/AutoSave.h"
#include "platform/uikit/SingleInstance.h"
#include "platform/windows/DocTemplate.h"
#include "platform/windows/MessageBox.h"

IMPLEMENT_DYNAMIC(CKestravaApp, CWinApp)

BEGIN_MESSAGE_MAP(CKestravaApp, CWinApp)
ON_COMMAND(ID_APP_ABOUT, OnAbout)
END_MESSAGE_MAP()

CKestravaApp::CKestravaApp() : CWinApp(OCVersionString::Expand(u"%=ProductName%")) {}

bool CKestravaApp::InitInstance() {
    CCommandLineInfo commandLine;
    ParseCommandLine(commandLine);

    const CString company = OCVersionString::Expand(u"%=CompanyShortName%");
    const CString name = OCVersionString::Expand(u"%=InternalName%");
    const CString version = OCVersionString::Expand(u"%=ProductVersion%");
    if (!OCSingleInstance::Create(name, commandLine.m_strFileName)) {
        return false;
    }
    OCAppRegistry::Instance().Initialise(company, name, version);
    SetRegistryKey(company + u"\\" + name);
    m_strProfileName = version;
    LoadStdProfileSettings();

    AddDocTemplate(std::make_unique<CSingleDocTemplate>(IDR_MAINFRAME, RUNTIME_CLASS(CKestravaDoc),
                                                        RUNTIME_CLASS(CMainFrame), RUNTIME_CLASS(CKestravaView)));
    RegisterShellFileTypes();
    OCAutoSave::InitBackupDir(GetTempPathW() + OCVersionString::Expand(u"KSF%=MajorVersion%Save"));
    if (!OCAutoSave::LoadBackup() && !ProcessShellCommand(commandLine)) {
        return false;
    }
    m_bStartupDone = true;
    return true;
}

int CKestravaApp::ExitInstance() {
    if (m_bStartupDone) {
        OCAutoSave::DeleteAllAutoSaves();
    }
    return CWinApp::ExitInstance();
}

void CKestravaApp::OnAbout() {
    AfxMessageBox(OCVersionString::Expand(u"%=ProductName% %=VersionName%\nVersion %=FileVersion%"),
                  MB_ICONINFORMATION);
}
