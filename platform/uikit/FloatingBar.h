#pragma once

// The small window of a tool bar that stands at no side of its frame. Moved back to one, the bar docks there.

#include "platform/uikit/ToolBar.h"

class OUIFrameWnd;

class OUIFloatingBar : public CMiniFrameWnd {
public:
    OUIFloatingBar(OUIFrameWnd& frame, OUIToolBar& bar); // hidden, and without the bar
    void Take(CPoint corner);                            // the bar, which comes to this place of the screen
    bool IsFloating() const { return m_isFloating; }
    void Appear(); // as far as the user wants it, now that the frame is there
    void GiveBack();
    CPoint GetCorner() const { return m_corner; } // also when the window is gone

    bool PreTranslateMessage(MSG* message) override; // the frame's keys go on working
    void PostNcDestroy() override {}

private:
    void OnClose() { m_bar.ShowControlBar(false); }
    void OnExitSizeMove();
    int OnMouseActivate(CWnd*, UINT, UINT) { return MA_NOACTIVATE; }

    OUIFrameWnd& m_frame;
    OUIToolBar& m_bar;
    bool m_isFloating = false;
    CPoint m_corner;

    DECLARE_MESSAGE_MAP()
};
