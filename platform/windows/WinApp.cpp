#include "platform/windows/WinApp.h"

#include "platform/base/Path.h"
#include "platform/base/Translation.h"
#include "platform/windows/CommandIds.h"
#include "platform/windows/ControlsQt.h"
#include "platform/windows/DocTemplate.h"
#include "platform/windows/Document.h"
#include "platform/windows/Menu.h"
#include "platform/windows/Picture.h"
#include "platform/windows/Shell.h"
#include "platform/windows/WindowSystem.h"
#include "platform/windows/Wnd.h"

#include <QGuiApplication>

#include <algorithm>

IMPLEMENT_DYNAMIC(CWinApp, CWinThread)

BEGIN_MESSAGE_MAP(CWinApp, CWinThread)
ON_COMMAND(ID_FILE_NEW, OnFileNew)
ON_COMMAND(ID_FILE_OPEN, OnFileOpen)
ON_COMMAND(ID_APP_EXIT, OnAppExit)
ON_COMMAND_RANGE(ID_FILE_MRU_FIRST, ID_FILE_MRU_LAST, OnOpenRecentFile)
ON_UPDATE_COMMAND_UI(ID_FILE_MRU_FIRST, OnUpdateRecentFiles)
END_MESSAGE_MAP()

namespace {

CWinApp* theApp = nullptr; // the one object, made before main()

} // namespace

// --- CCommandLineInfo ----------------------------------------------------------------------------------------------
void CCommandLineInfo::ParseParam(const char16_t* text, bool isSwitch, bool) {
    const CString word = CString(text).MakeLower();
    if (!isSwitch) {
        m_strFileName = FullPath(text);
        m_nShellCommand = FileOpen;
    } else if (word == u"register") {
        m_nShellCommand = AppRegister;
    } else if (word == u"unregister") {
        m_nShellCommand = AppUnregister;
    } else if (word == u"nologo") {
        m_bShowSplash = false;
    }
}

// --- CRecentFileList -----------------------------------------------------------------------------------------------
CRecentFileList::CRecentFileList(const RegistryKey& key, int most)
    : m_key(key), m_most(static_cast<std::size_t>(most)) {
    for (const CString& name : m_key.ValueNames()) {
        CString path;
        if (m_key.Get(name, path) && m_paths.size() < m_most) {
            m_paths.push_back(path);
        }
    }
}

void CRecentFileList::Add(const CString& path) {
    std::erase(m_paths, path);
    m_paths.insert(m_paths.begin(), path);
    m_paths.resize(std::min(m_paths.size(), m_most));
    Write();
}
void CRecentFileList::Remove(const CString& path) {
    std::erase(m_paths, path);
    Write();
}
void CRecentFileList::Write() const {
    m_key.Delete();
    for (std::size_t i = 0; i < m_paths.size(); ++i) {
        CString name;
        name.Format(u"%d", i + 1);
        m_key.Set(name, m_paths[i]);
    }
}

// --- CWinApp -------------------------------------------------------------------------------------------------------
CWinApp::CWinApp(const CString& name) : m_strAppName(name), m_pDocManager(std::make_unique<CDocManager>()) {
    m_bAutoDelete = false;
    theApp = this;
}
CWinApp::~CWinApp() {
    theApp = nullptr;
}

CWinApp* AfxGetApp() {
    return theApp;
}
CWnd* AfxGetMainWnd() {
    return theApp ? theApp->m_pMainWnd : nullptr;
}

int AfxWinMain(int argc, char** argv) {
    const WindowSystem windowSystem(argc, argv); // takes its own arguments away
    CWinApp& app = *theApp;
    QCoreApplication::setApplicationName(QString::fromUtf16(app.m_strAppName)); // message boxes show it
    for (int i = 1; i < argc; ++i) {
        app.m_arguments.push_back(FromNative(argv[i]));
    }
    app.AttachToCurrentThread();
    if (app.InitInstance()) {
        return app.Run();
    }
    if (app.m_pMainWnd) {
        app.m_pMainWnd->DestroyWindow();
    }
    return app.ExitInstance();
}

int CWinApp::Run() {
    m_isRunning = true;
    if (!m_pMainWnd) { // nobody could ever end it
        PostQuitMessage(0);
    }
    return CWinThread::Run();
}

bool CWinApp::OnIdle(int) {
    if (m_pMainWnd) {
        m_pMainWnd->SendMessage(WM_IDLEUPDATECMDUI, TRUE);
        m_pMainWnd->SendMessageToDescendants(WM_IDLEUPDATECMDUI, TRUE);
    }
    return false;
}

bool CWinApp::PreTranslateMessage(MSG* message) {
    return CWnd::WalkPreTranslateTree(message);
}

// --- Settings ------------------------------------------------------------------------------------------------------
RegistryKey CWinApp::GetSettings() const {
    return RegistryKey(RegistryArea::User, u"Software")[m_strRegistryKey][m_strProfileName];
}

void CWinApp::LoadStdProfileSettings(int recentFiles) {
    m_recentFiles = std::make_unique<CRecentFileList>(GetSettings()[u"Recent File List"], recentFiles);
}

void CWinApp::AddToRecentFileList(const CString& path) {
    if (m_recentFiles) {
        m_recentFiles->Add(path);
    }
}

void CWinApp::RemoveFromRecentFileList(const CString& path) {
    if (m_recentFiles) {
        m_recentFiles->Remove(path);
    }
}

void CWinApp::OnUpdateRecentFiles(CCmdUI* item) {
    CMenu* const menu = item->m_pMenu;
    if (!menu || !m_recentFiles) {
        return;
    }
    for (UINT id = ID_FILE_MRU_FIRST; id <= ID_FILE_MRU_LAST; ++id) {
        menu->DeleteMenu(id, MF_BYCOMMAND);
    }
    UINT place = item->m_nIndex;
    for (int i = 0; i < m_recentFiles->GetSize(); ++i) {
        CString path = (*m_recentFiles)[i];
        path.Replace(u"&", u"&&");
        CString text;
        text.Format(u"&%d %s", i + 1, path);
        menu->InsertMenu(place++, MF_BYPOSITION, ID_FILE_MRU_FIRST + static_cast<UINT>(i), text);
    }
    if (m_recentFiles->GetSize() == 0) {
        menu->InsertMenu(place, MF_BYPOSITION | MF_GRAYED, ID_FILE_MRU_FIRST, Translated(u"No recent files"));
    }
}

void CWinApp::OnOpenRecentFile(UINT id) {
    const int index = static_cast<int>(id - ID_FILE_MRU_FIRST);
    if (m_recentFiles && index < m_recentFiles->GetSize()) {
        OpenDocumentFile(CString((*m_recentFiles)[index])); // the list changes meanwhile
    }
}

// --- Command line --------------------------------------------------------------------------------------------------
void CWinApp::ParseCommandLine(CCommandLineInfo& info) const {
    for (const CString& argument : m_arguments) {
        const CString switchName = CString(argument).TrimLeft(u"-");
        const bool isSwitch = switchName.GetLength() < argument.GetLength() && !switchName.IsEmpty();
        info.ParseParam(isSwitch ? switchName : argument, isSwitch, &argument == &m_arguments.back());
    }
}

bool CWinApp::ProcessShellCommand(const CCommandLineInfo& info) {
    switch (info.m_nShellCommand) {
    case CCommandLineInfo::FileNew:
        OnCmdMsg(ID_FILE_NEW, CN_COMMAND, nullptr, nullptr); // the program may have a handler of its own
        return m_pMainWnd;
    case CCommandLineInfo::FileOpen:
        return OpenDocumentFile(info.m_strFileName);
    case CCommandLineInfo::AppRegister:
        return RegisterShellFileTypes(), false;
    case CCommandLineInfo::AppUnregister:
        return UnregisterShellFileTypes(), false;
    default:
        return true;
    }
}

// --- Documents -----------------------------------------------------------------------------------------------------
void CWinApp::AddDocTemplate(std::unique_ptr<CDocTemplate> newTemplate) {
    const auto icon = LoadPicture(Resources::Picture::Icon, newTemplate->GetResourceId());
    if (!icon->IsEmpty()) { // also questions that come before any window have it
        QGuiApplication::setWindowIcon(ToPixmap(icon->GetPixels()));
    }
    m_pDocManager->AddDocTemplate(std::move(newTemplate));
}

std::vector<ShellFileType> CWinApp::GetFileTypes() const {
    std::vector<ShellFileType> types;
    for (const auto& docTemplate : m_pDocManager->GetTemplates()) {
        ShellFileType type;
        if (docTemplate->GetDocString(type.id, CDocTemplate::regFileTypeId) &&
            docTemplate->GetDocString(type.extension, CDocTemplate::filterExt)) {
            type.name = docTemplate->GetDocString(CDocTemplate::regFileTypeName);
            type.icon = FindPictureFile(Resources::Picture::Icon, docTemplate->GetResourceId());
            types.push_back(type);
        }
    }
    return types;
}
void CWinApp::RegisterShellFileTypes() {
    for (const ShellFileType& type : GetFileTypes()) {
        ShellRegister(type, m_strAppName);
    }
}
void CWinApp::UnregisterShellFileTypes() {
    std::ranges::for_each(GetFileTypes(), ShellUnregister);
}

CDocument* CWinApp::OpenDocumentFile(const CString& path) {
    return m_pDocManager->OpenDocumentFile(path);
}
bool CWinApp::SaveAllModified() {
    return std::ranges::all_of(m_pDocManager->GetTemplates(), [](const auto& docTemplate) {
        return !docTemplate->GetDocument() || docTemplate->GetDocument()->SaveModified();
    });
}
void CWinApp::CloseAllDocuments() {
    for (const auto& docTemplate : m_pDocManager->GetTemplates()) {
        if (CDocument* document = docTemplate->GetDocument()) {
            document->OnCloseDocument();
        }
    }
}
void CWinApp::OnFileNew() {
    m_pDocManager->OnFileNew();
}
void CWinApp::OnFileOpen() {
    m_pDocManager->OnFileOpen();
}
void CWinApp::OnAppExit() {
    if (m_pMainWnd) {
        m_pMainWnd->SendMessage(WM_CLOSE);
    }
}
