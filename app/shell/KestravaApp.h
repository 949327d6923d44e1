#pragma once

// CKestravaApp: the program, from its start to its end.

#include "platform/windows/WinApp.h"

#include <set>

class CKestravaApp : public CWinApp {
    DECLARE_DYNAMIC(CKestravaApp)
public:
    CKestravaApp();

    bool InitInstance() override;
    bool OnIdle(int count) override;
    int ExitInstance() override;
    void HtmlHelp(DWORD_PTR topic, UINT command) override; // topic: a page as text, or 0

    void NewProject(bool showSettings);          // in place of the open one, whose changes are asked for
    void SetDocumentPath(const CString& folder); // where films are looked for first
    void AddTempFolder(const CString& folder) { m_TempFolders.insert(folder); } // deleted when the program ends
    // For what the engine can make again: "Waveforms". It need not exist.
    CString GetCacheFolder(const CString& name) const;

private:
    void InitSettings();
    void InitCaches();
    bool OpenFirstDocument(const CCommandLineInfo& commandLine);

    void OnFileNew();
    void OnAbout();
    void OnHelp() { HtmlHelp(0, 0); }
    void OnHelpInterface();
    void OnUpdateHelp(CCmdUI* item);

    bool m_bStartupDone = false; // only then what a crash has left may be deleted at the end
    std::set<CString> m_TempFolders;

    DECLARE_MESSAGE_MAP()
};
