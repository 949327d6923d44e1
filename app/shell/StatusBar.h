#pragma once

// The main window's status bar: buttons that zoom the timeline, then what the program has to say.

#include "app/preview/PngHotButton.h"
#include "platform/uikit/HotButtonBar.h"
#include "platform/uikit/StatusBar.h"

#include <array>

class KVStatusBar : public OUICustomStatusBar {
public:
    bool Create(CFrameWnd* frame);
    void AddButtons(); // once the commands have their pictures
    void OnIdleUpdateCmdUI(bool disableWithoutHandler) override;

private:
    OUIHotButtonBar m_zoomBar;
    std::array<PngHotToolbarButton, 4> m_zoomButtons;
};
