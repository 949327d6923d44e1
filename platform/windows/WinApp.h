#pragma once

// CWinApp: the program as an object. There is one, made before main(); main() only calls AfxWinMain.

#include "platform/base/Registry.h"
#include "platform/base/Thread.h"
#include "platform/windows/WindowStyles.h"

#include <memory>

class CDocManager;
class CDocTemplate;
class CDocument;
class CWnd;
struct ShellFileType;

// What WinHelp and HtmlHelp are asked for.
inline constexpr UINT HELP_CONTEXT = 1; // a topic by its number
inline constexpr UINT HELP_FINDER = 11;
inline constexpr DWORD_PTR FirstDialogTopic = 0x20000; // plus the template of a dialog in which F1 was pressed
inline constexpr UINT HH_HELP_CONTEXT = 15;

// What the command line asks for: "film.ksf", and switches that begin with "-" or "--".
class CCommandLineInfo {
public:
    virtual ~CCommandLineInfo() = default;
    // Each argument in turn, a switch without its "-". Subclasses take their own and pass the others on.
    virtual void ParseParam(const char16_t* text, bool isSwitch, bool isLast);

    enum Command { FileNew, FileOpen, FileNothing, AppRegister, AppUnregister };
    Command m_nShellCommand = FileNew;
    CString m_strFileName;
    bool m_bShowSplash = true; // off with "nologo"
};

// The films opened last, the newest first. Kept in the settings.
class CRecentFileList {
public:
    CRecentFileList(const RegistryKey& key, int most);

    int GetSize() const { return static_cast<int>(m_paths.size()); }
    const CString& operator[](int index) const { return m_paths.at(static_cast<std::size_t>(index)); }
    void Add(const CString& path);
    void Remove(const CString& path);

private:
    void Write() const;

    RegistryKey m_key;
    std::size_t m_most;
    std::vector<CString> m_paths;
};

class CWinApp : public CWinThread {
    DECLARE_DYNAMIC(CWinApp)
public:
    explicit CWinApp(const CString& name = {}); // shown in titles and message boxes
    ~CWinApp() override;

    bool InitInstance() override { return true; } // false: the program ends without a message loop
    int Run() override;                           // until the main window is gone
    bool IsRunning() const { return m_isRunning; }
    bool OnIdle(int count) override; // refreshes buttons and bars
    bool PreTranslateMessage(MSG* message) override;
    virtual void WinHelp(DWORD_PTR /*data*/, UINT /*command*/) {}
    virtual void HtmlHelp(DWORD_PTR /*data*/, UINT /*command*/) {}

    // Where this layer keeps its own settings: "Software\<key>\<profile name>".
    void SetRegistryKey(const CString& key) { m_strRegistryKey = key; }
    RegistryKey GetSettings() const;
    void LoadStdProfileSettings(int recentFiles = 4);
    CRecentFileList* GetRecentFileList() const { return m_recentFiles.get(); } // null before that
    void AddToRecentFileList(const CString& path);
    void RemoveFromRecentFileList(const CString& path);

    void ParseCommandLine(CCommandLineInfo& info) const;
    bool ProcessShellCommand(const CCommandLineInfo& info); // false: nothing was opened, the program should end

    void AddDocTemplate(std::unique_ptr<CDocTemplate> newTemplate);
    void RegisterShellFileTypes(); // so that a double click on a document starts this program
    void UnregisterShellFileTypes();
    CDocument* OpenDocumentFile(const CString& path); // or null; the user has been told why
    bool SaveAllModified();                           // asks for each document; false when the user cancels
    void CloseAllDocuments();                         // without asking
    void OnFileNew();
    void OnFileOpen();
    void OnAppExit(); // as if the main window were closed

    CWnd* m_pMainWnd = nullptr;
    int m_nCmdShow = SW_SHOWNORMAL; // how the main window is shown first
    CString m_strAppName;
    CString m_strProfileName;
    std::vector<CString> m_arguments; // of the command line, without the program's name
    std::unique_ptr<CDocManager> m_pDocManager;

private:
    std::vector<ShellFileType> GetFileTypes() const;
    void OnUpdateRecentFiles(CCmdUI* item);
    void OnOpenRecentFile(UINT id);

    bool m_isRunning = false;
    CString m_strRegistryKey;
    std::unique_ptr<CRecentFileList> m_recentFiles;

    DECLARE_MESSAGE_MAP()
};

CWinApp* AfxGetApp();
CWnd* AfxGetMainWnd(); // null before there is one, and at the end

// Connects to the desktop, runs the program's object, and answers its exit code.
int AfxWinMain(int argc, char** argv);
