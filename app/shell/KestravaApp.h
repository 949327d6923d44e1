#pragma once

// CKestravaApp: the program, from its start to its end.

#include "platform/windows/WinApp.h"

#include <set>

class CDefaultTransition;
namespace Timeline {
class CTransition;
class CVideoTransition;
} // namespace Timeline

class CKestravaApp : public CWinApp {
    DECLARE_DYNAMIC(CKestravaApp)
public:
    CKestravaApp();
    ~CKestravaApp() override;

    bool InitInstance() override;
    int Run() override;
    bool OnIdle(int count) override;
    int ExitInstance() override;

    // Nothing happens where no help is installed.
    bool HasHelp() const;
    void WinHelp(DWORD_PTR topic, UINT command) override;
    void HtmlHelp(DWORD_PTR topic, UINT command) override; // topic: 0, a page as text, or with HH_HELP_CONTEXT a number

    void NewProject(bool showSettings);          // in place of the open one, whose changes are asked for
    bool AskAndOpenFilm();                       // false: none was chosen, or it could not be opened
    void SetDocumentPath(const CString& folder); // where films are looked for first
    void SaveState();                            // what is not stored at once
    void AddTempFolder(const CString& folder) { m_TempFolders.insert(folder); } // deleted when the program ends
    // Of new video clips; null until the user chooses one.
    const Timeline::CVideoTransition* GetDefaultTransition() const;
    void SetDefaultTransition(const Timeline::CTransition& transition);
    // For what the engine can make again: "Waveforms". It need not exist.
    CString GetCacheFolder(const CString& name) const;

private:
    void InitSettings();
    void InitCaches();
    void FindPlugins(); // for sound
    void ShowUpgradeNotice();
    bool OpenFirstDocument(CCommandLineInfo& commandLine);
    void OpenAskedFilm();

    void OnFileNew();
    void OnAbout();
    void OnHelp() { HtmlHelp(0, 0); }
    void OnHelpInterface();
    void OnUpdateHelp(CCmdUI* item);

    bool m_bStartupDone = false; // only then what a crash has left may be deleted at the end
    bool m_bGreet = false;       // it was started with nothing to do
    bool m_bStateLoaded = false; // false: the stored state belongs to another run, so it is not overwritten
    std::set<CString> m_TempFolders;
    const std::unique_ptr<CDefaultTransition> m_defaultTransition;

    DECLARE_MESSAGE_MAP()
};

CKestravaApp* GetKestravaApp();
