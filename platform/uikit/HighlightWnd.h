#pragma once

// Shows people where something is: a frame blinks around it.

#include "platform/windows/Wnd.h"

class OUIHighlightWnd : public CWnd {
public:
    // Ends and deletes itself, at the latest when the next one is made.
    OUIHighlightWnd(const CRect& screenRect, UINT milliseconds); // between on and off

protected:
    void OnTimer(UINT_PTR id);
    void OnDestroy();
    void PostNcDestroy() override { delete this; }

    DECLARE_MESSAGE_MAP()

private:
    void Toggle();

    const CRect m_rect;
    int m_toggled = 0;
};
