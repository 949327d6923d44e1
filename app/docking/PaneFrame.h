#pragma once

// The small window in which a pane floats. Closing it only hides the pane; a double click on its caption docks it.

#include "platform/windows/FrameWnd.h"

class PaneManager;
class TopLevelPane;

class CPaneFrame : public CMiniFrameWnd {
public:
    CPaneFrame(PaneManager& manager, TopLevelPane& pane) : m_manager(manager), m_pane(pane) {}

    bool Create(const CRect& client, CWnd* owner); // hidden; moved so that its caption can be reached
    void FitPane();
    CRect GetScreenClientRect() const;

    bool PreTranslateMessage(MSG* message) override;
    void PostNcDestroy() override {} // the manager keeps it for the next time

private:
    void OnMove(int, int);
    void OnSize(UINT, int, int);
    void OnClose();
    bool OnEraseBkgnd(CDC*) { return true; }
    bool OnMouseWheel(UINT keys, SHORT delta, CPoint screen);
    void OnNcLButtonDblClk(UINT hit, CPoint screen);
    void OnNcRButtonUp(UINT hit, CPoint screen);

    PaneManager& m_manager;
    TopLevelPane& m_pane;

    DECLARE_MESSAGE_MAP()
};
