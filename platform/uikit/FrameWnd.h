#pragma once

// A frame with tool bars on its sides, which the user can drag from one to the other, or let float.

#include "platform/uikit/DockBar.h"

#include <map>

class OUIFloatingBar;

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
    void FloatControlBar(OUIToolBar& bar, CPoint screen);
    const OUIFloatingBar* GetFloatingOf(const OUIToolBar& bar) const; // null unless it floats
    // Docks a bar where it is held now. False: that is near no side, and it stays where it is.
    bool DragControlBar(OUIToolBar& bar, CPoint screen, CPoint grip);

    void ActivateFrame(int showCommand = -1) override; // with the bars that float

protected:
    bool OnMouseWheel(UINT keys, SHORT delta, CPoint screen);
    void OnGetMinMaxInfo(MINMAXINFO* info); // keeps room for work between the bars
    LRESULT OnIdleUpdate(WPARAM disable, LPARAM);
    DECLARE_MESSAGE_MAP()

private:
    std::vector<std::unique_ptr<OUIDockBar>> m_dockBars;
    std::map<const OUIToolBar*, std::unique_ptr<OUIFloatingBar>> m_floating; // kept for the next time
};
