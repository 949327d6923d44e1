#pragma once

// CKestravaApp: the program, from its start to its end.

#include "platform/windows/WinApp.h"

class CKestravaApp : public CWinApp {
    DECLARE_DYNAMIC(CKestravaApp)
public:
    CKestravaApp();

    bool InitInstance() override;
    int ExitInstance() override;

private:
    void OnAbout();

    bool m_bStartupDone = false; // only then what a crash has left may be deleted at the end

    DECLARE_MESSAGE_MAP()
};
