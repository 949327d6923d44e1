#pragma once

// Fills a whole screen with the preview pane.

#include "platform/windows/FrameWnd.h"

class CPreviewFrame : public CFrameWnd {
public:
    explicit CPreviewFrame(CWnd& content) : m_content(content) {}

    bool Create(CWnd* owner);
    void Fill(int monitor);                          // or the last one
    bool PreTranslateMessage(MSG* message) override; // the main window's keys work here too

protected:
    void OnClose(); // the pane goes back to the main window
    void OnSize(UINT type, int width, int height);
    bool OnMouseWheel(UINT keys, SHORT delta, CPoint screen);
    DECLARE_MESSAGE_MAP()

private:
    CWnd& m_content;
};
