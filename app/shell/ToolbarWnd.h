#pragma once

// Borrows tool bars from the main window and shows them in a row, over a view of the film.

#include "platform/windows/Wnd.h"

class OUIToolBar;

class CToolbarWnd : public CWnd {
public:
    void AddToolBar(UINT id, bool atRight = false); // before Create
    bool Create(CWnd* parent);
    int LayoutButtons(int width); // answers the height that they need

private:
    bool OnEraseBkgnd(CDC*) { return true; }
    void OnPaint();

    struct Borrowed {
        OUIToolBar* bar;
        bool atRight;
        std::vector<UINT> named; // the commands whose buttons show their names where there is room
    };
    static void ShowNames(const Borrowed& borrowed, bool on);
    std::vector<Borrowed> m_bars;

    DECLARE_MESSAGE_MAP()
};
