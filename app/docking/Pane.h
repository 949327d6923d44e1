#pragma once

// The panes around the timeline: windows with a number and a title. In the main window each has a frame of its own,
// with a caption to show, float or move it by.

#include "app/docking/PaneId.h"
#include "app/document/Hints.h"
#include "platform/windows/Wnd.h"

class Pane : public CWnd, public CHintObjectNotify {
public:
    Pane(CFrameWnd* frame, int id, UINT titleId); // 0: no title

    virtual bool CreatePaneWindow(CWnd* parent);
    virtual void OnIdleUpdate() {}
    // For who works with keys only: to what is used most in the pane, and to another of its tabs.
    virtual void TakeFocus() { SetFocus(); }
    virtual void ShowNextTab(int /*step*/) {}
    virtual int GetIconIndex() const { return -1; } // among ImageLists::GetPaneIcons
    void OnHint(HintObject&) override {}

    const CString& GetTitle() const { return m_title; }
    int GetPaneId() const { return m_id; }

protected:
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

    bool HasOwnFrame() const; // not while it floats or fills a screen

protected:
    void OnNcCalcSize(bool validRects, NCCALCSIZE_PARAMS* parameters);
    void OnNcPaint();
    LRESULT OnNcHitTest(CPoint screen);
    void OnNcLButtonDown(UINT hit, CPoint screen);
    void OnNcLButtonDblClk(UINT hit, CPoint screen);
    void OnNcRButtonUp(UINT hit, CPoint screen);
    bool OnSetCursor(CWnd* window, UINT hit, UINT message);

    DECLARE_MESSAGE_MAP()

private:
    CRect GetCaptionRect() const; // in the window
    void PaintCaption(CDC& dc) const;

    bool m_openedByClick = false; // the second click of a double click must not float it
};
