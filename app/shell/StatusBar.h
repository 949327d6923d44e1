#pragma once

// The main window's status bar: buttons that zoom the timeline, then what the program has to say. While a background
// task runs it shows how far that has come, and a button that cancels it.

#include "platform/uikit/HotButtonBar.h"
#include "platform/uikit/StatusBar.h"
#include "ui/controls/PngHotButton.h"

#include <array>

class KVStatusBar : public OUICustomStatusBar {
public:
    bool Create(CFrameWnd* frame);
    void AddButtons(); // once the commands have their pictures
    void OnIdleUpdateCmdUI(bool disableWithoutHandler) override;

    // Looks at the background tasks once a second, until there are none. So a short one never shows.
    void StartPolling();
    void Poll();
    const CString& GetTaskText() const { return m_taskText; } // of the task that it shows; empty: none

private:
    void SetProgressLayout(bool on);
    void OnTimer(UINT_PTR id);

    OUIHotButtonBar m_zoomBar;
    std::array<PngHotToolbarButton, 4> m_zoomButtons;
    OUIHotButtonBar m_cancelBar;
    PngHotToolbarButton m_cancelButton;
    CString m_taskText;
    bool m_isPolling = false;

    DECLARE_MESSAGE_MAP()
};
