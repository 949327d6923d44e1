#include "app/shell/KestravaApp.h"

#include "app/document/KestravaDoc.h"
#include "app/shell/AppAttributesMgr.h"
#include "app/shell/Ids.h"
#include "app/shell/InstalledValues.h"
#include "app/shell/KestravaView.h"
#include "app/shell/MainFrame.h"
#include "app/shell/Recovery.h"
#include "engine/mining/MpegCache.h"
#include "engine/servers/WaveformServer.h"
#include "platform/base/Path.h"
#include "platform/common/AppRegistry.h"
#include "platform/common/AppUserFile.h"
#include "platform/common/FileName.h"
#include "platform/common/VersionString.h"
#include "platform/uikit/AutoSave.h"
#include "platform/uikit/SingleInstance.h"
#include "platform/windows/DocTemplate.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/Shell.h"

IMPLEMENT_DYNAMIC(CKestravaApp, CWinApp)

BEGIN_MESSAGE_MAP(CKestravaApp, CWinApp)
ON_COMMAND(ID_FILE_NEW, OnFileNew)
ON_COMMAND(ID_APP_ABOUT, OnAbout)
ON_COMMAND(ID_HELP, OnHelp)
ON_COMMAND(ID_HELP_TOPICS, OnHelp)
ON_COMMAND(ID_HELP_INTERFACE, OnHelpInterface)
ON_UPDATE_COMMAND_UI(ID_HELP_TOPICS, OnUpdateHelp)
END_MESSAGE_MAP()

namespace {

// "Orvan/Kestrava/2.0": what belongs to the user lies there, below several folders. Each version has its own.
CString UserSubPath() {
    return OCVersionString::Expand(u"%=CompanyShortName%/%=InternalName%/%=ProductVersion%");
}

CString HelpPath() {
    CString path;
    OCAppRegistry::Instance().GetRegistry(OCAppRegistry::Machine)->Get(u"Misc", u"HelpPath", path);
    return path;
}

class CKSFCmdLineInfo : public CCommandLineInfo {
public:
    void ParseParam(const char16_t* text, bool isSwitch, bool isLast) override {
        if (CString(text).Trim().CompareNoCase(u"capture") == 0) {
            m_bCapture = true;
        } else {
            CCommandLineInfo::ParseParam(text, isSwitch, isLast);
        }
    }
    bool m_bCapture = false; // begin with the dialog that captures from devices
};

} // namespace

CKestravaApp::CKestravaApp() : CWinApp(OCVersionString::Expand(u"%=ProductName%")) {}

// --- The start -------------------------------------------------------------------------------------------------------
bool CKestravaApp::InitInstance() {
    CKSFCmdLineInfo commandLine;
    ParseCommandLine(commandLine);
    if (!OCSingleInstance::Create(m_strAppName, commandLine.m_strFileName)) {
        return false;
    }
    InitSettings();
    InitCaches();
    AddDocTemplate(std::make_unique<CSingleDocTemplate>(IDR_MAINFRAME, RUNTIME_CLASS(CKestravaDoc),
                                                        RUNTIME_CLASS(CMainFrame), RUNTIME_CLASS(CKestravaView)));
    RegisterShellFileTypes();
    SetThreadPriority(THREAD_PRIORITY_HIGHEST);
    if (!OpenFirstDocument(commandLine)) {
        return false;
    }
    if (commandLine.m_bCapture) {
        m_pMainWnd->PostMessage(WM_COMMAND, ID_CAPTURE);
    }
    m_bStartupDone = true;
    return true;
}

void CKestravaApp::InitSettings() {
    const CString company = OCVersionString::Expand(u"%=CompanyShortName%");
    const CString name = OCVersionString::Expand(u"%=InternalName%");
    const CString version = OCVersionString::Expand(u"%=ProductVersion%");
    OCAppRegistry::Instance().Initialise(company, name, version);
    EnterInstalledValues();
    OCAppUserFile::Instance().InitInstance(GetProgramFolder(), UserSubPath());
    SetRegistryKey(company + u"\\" + name);
    m_strProfileName = version;
    LoadStdProfileSettings();
    GetAppAttributesMgr().LoadDefaultConfiguration();
    SetDocumentPath(GetAppAttributesMgr().GetString(u"Document Path", {}));
}

void CKestravaApp::InitCaches() {
    const OCRegistry& settings = *OCAppRegistry::Instance().GetRegistry(OCAppRegistry::User);
    int megabytes = 10;
    settings.Get(u"Mpeg Cache", u"MaxSize", megabytes);
    CString folder = GetCacheFolder(u"MpegCache");
    settings.Get(u"Mpeg Cache", u"Folder", folder);
    OrvanAV::CMpegCache::Instance().Initialise(folder, std::int64_t{megabytes} << 20);

    folder = GetCacheFolder(u"Waveforms");
    settings.Get(u"Waveforms", u"Folder", folder);
    OrvanAV::CWaveformServer::SetFolder(folder);
}

bool CKestravaApp::OpenFirstDocument(const CCommandLineInfo& commandLine) {
    OCAutoSave::InitBackupDir(GetTempPathW() + OCVersionString::Expand(u"KSF%=MajorVersion%Save"));
    // A film that cannot be opened has said so; an empty one takes its place.
    return RestoreRestartData() || OCAutoSave::LoadBackup() || ProcessShellCommand(commandLine) || OpenDocumentFile({});
}

bool CKestravaApp::OnIdle(int count) {
    if (CKestravaDoc* const film = GetOpenDocument()) {
        film->IdleDeletePending();
    }
    return CWinApp::OnIdle(count);
}

// --- The end ---------------------------------------------------------------------------------------------------------
int CKestravaApp::ExitInstance() {
    for (const CString& folder : m_TempFolders) {
        OCFileName::DeleteDirectory(folder);
    }
    OrvanAV::CMpegCache::Instance().ShutDown();
    GetAppAttributesMgr().SaveDefaultConfiguration(); // nothing, unless they were loaded
    if (m_bStartupDone) {
        OCAutoSave::DeleteAllAutoSaves();
    }
    return CWinApp::ExitInstance();
}

// --- Projects --------------------------------------------------------------------------------------------------------
void CKestravaApp::OnFileNew() {
    NewProject(m_bStartupDone && !GetAppAttributesMgr().GetBool(u"Use Startup Wizard", false));
}

void CKestravaApp::NewProject(bool showSettings) {
    if (OpenDocumentFile({}) && showSettings) {
        m_pMainWnd->SendMessage(WM_COMMAND, ID_PROJECT_SETTINGS);
    }
}

void CKestravaApp::SetDocumentPath(const CString& folder) {
    m_pDocManager->SetInitialFolder(folder);
    GetAppAttributesMgr().Set(u"Document Path", folder);
}

CString CKestravaApp::GetCacheFolder(const CString& name) const {
    return OCFileName::Join(OCFileName::Join(GetSpecialFolder(CSIDL_INTERNET_CACHE), UserSubPath()), name);
}

// --- Help ------------------------------------------------------------------------------------------------------------
void CKestravaApp::HtmlHelp(DWORD_PTR topic, UINT) {
    if (const CString path = HelpPath(); !path.IsEmpty()) {
        ShellOpen(topic ? path + reinterpret_cast<const char16_t*>(topic) : path);
    }
}

void CKestravaApp::OnHelpInterface() {
    HtmlHelp(reinterpret_cast<DWORD_PTR>(u"/Intro_and_Overviews/The_Interface_Explained.htm"), 0);
}

void CKestravaApp::OnUpdateHelp(CCmdUI* item) {
    item->Enable(!HelpPath().IsEmpty());
}

void CKestravaApp::OnAbout() {
    AfxMessageBox(OCVersionString::Expand(u"%=ProductName% %=VersionName%\nVersion %=FileVersion%"),
                  MB_ICONINFORMATION);
}
