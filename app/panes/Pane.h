#pragma once

// The panes around the timeline: windows with a number and a title. In the main window each has a frame of its own,
// with a caption to show, float or move it by.

#include "app/document/Hints.h"
#include "platform/windows/Wnd.h"

class CMainFrame;

enum PaneId : int {
    Pane_View = -1,
    Pane_Preview = 2,
    Pane_Properties = 5,
    Pane_Media = 10,
    Pane_Galleries = 13,
    Pane_HowTo = 18
};

class Pane : public CWnd, public CHintObjectNotify {
public:
    Pane(CMainFrame* frame, int id, UINT titleId); // 0: no title

    virtual bool CreatePaneWindow(CWnd* parent);
    virtual void OnIdleUpdate() {}
    virtual int GetIconIndex() const { return -1; } // among ImageLists::GetPaneIcons
    void OnHint(HintObject&) override {}

    const CString& GetTitle() const { return m_title; }
    int GetPaneId() const { return m_id; }

protected:
    CMainFrame& GetMainWindow() const;
    bool OnEraseBkgnd(CDC*) { return true; }
    HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT type);

    DECLARE_MESSAGE_MAP()

private:
    const int m_id;
    const CString m_title;
};

class TopLevelPane : public Pane {
public:
    using Pane::Pane;

    // What the caption takes of a pane that only shows that.
    static constexpr int CollapsedHeight = 30;
    bool HasOwnFrame() const; // not while it floats or fills a screen

protected:
    void OnNcCalcSize(bool validRects, NCCALCSIZE_PARAMS* parameters);
    void OnNcPaint();
    LRESULT OnNcHitTest(CPoint point);
    void OnNcLButtonDown(UINT hit, CPoint point);
    bool OnSetCursor(CWnd* window, UINT hit, UINT message);

    DECLARE_MESSAGE_MAP()

private:
    CRect GetCaptionRect() const; // in the window
};

// Controls on a pane get its background; those that have their own (lists, edits) none.
HBRUSH PaneCtlColor(CDC* dc, UINT type);
