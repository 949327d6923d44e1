#pragma once

// A frame with tool bars on its sides, which the user can drag from one to the other.

#include "platform/uikit/DockBar.h"

class OUIFrameWnd : public CFrameWnd {
    DECLARE_DYNCREATE(OUIFrameWnd)
public:
    OUIFrameWnd();
    ~OUIFrameWnd() override;

    void EnableDocking(DWORD sides); // CBRS_ALIGN_; after the status bar has been made
    OUIDockBar* GetDockBar(DWORD side) const;
    // At that place, or null.
    OUIDockBar* GetDockBarOf(const OUIToolBar& bar) const;
    void DockControlBar(OUIToolBar& bar, DWORD side, int row, int offset);
    // Moves a docked bar to where its handle is held now.
    void DragControlBar(OUIToolBar& bar, CPoint screen, CPoint grip);

protected:
    bool OnMouseWheel(UINT keys, SHORT delta, CPoint screen);
    void OnGetMinMaxInfo(MINMAXINFO* info); // keeps room for work between the bars
    DECLARE_MESSAGE_MAP()

private:
    std::vector<std::unique_ptr<OUIDockBar>> m_dockBars;
};
