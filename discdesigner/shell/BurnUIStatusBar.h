#pragma once

#include "platform/uikit/HotButtonBar.h"
#include "platform/uikit/StatusBar.h"
#include "ui/controls/PngHotButton.h"

class BurnDoc;

// Turns the pages, says which one is shown, and what the mouse can do.
class BurnUIStatusBar : public OUICustomStatusBar {
public:
    bool Create(CFrameWnd* frame);
    void ShowPlace(const CString& place);

protected:
    bool OnCommand(WPARAM wParam, LPARAM lParam) override; // of its buttons: the frame's
    void OnIdleUpdateCmdUI(bool disableWithoutHandler) override;

private:
    OUIHotButtonBar m_back, m_forward;
    std::array<PngHotButton, 4> m_buttons;
};
