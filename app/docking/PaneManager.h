#pragma once

// Owns the panes and puts their windows where the PaneLayout has them: docked around the timeline, floating in frames
// of their own, or (the preview) over a whole screen.

#include "app/docking/Pane.h"

#include <memory>
#include <vector>

class CPaneFrame;
class CPreviewFrame;
class PaneLayout;
class PaneState;

class PaneManager {
public:
    PaneManager(CFrameWnd* frame, int margin);
    ~PaneManager();

    void AddPane(std::unique_ptr<TopLevelPane> pane); // before their windows are made
    void CreatePanes();                               // when the main window is being made: as they were left
    void SaveLayout() const;
    void RestoreDefaultLayout();
    void ApplyState(const PaneState& state);
    const PaneState& CaptureState() const;
    void IdleUpdate();

    TopLevelPane* FindPane(int id) const; // or null

    // A number that no pane has does nothing.
    void ShowPane(int id); // also unfolds it
    void TogglePane(int id);
    bool IsPaneVisible(int id) const;

    TopLevelPane* GetFocusedPane() const; // null: the keyboard is in the timeline, or in no pane
    void FocusNextPane(int step);         // all of them and the timeline, in turn

    bool IsFloating(const Pane& pane) const;
    bool IsCollapsed(const Pane& pane) const;
    void SetFloating(const Pane& pane, bool floating);
    void OnFrameMoved(const Pane& pane, const CRect& client); // of a floating one
    void ShowPaneMenu(const Pane& pane, CPoint screen);

    // --- Layout: the main window says what is free, and gives the timeline what the panes leave ---
    void SetClientRect(const CRect& rect);
    void RepositionPanes();
    CRect GetViewBorders() const; // how much is taken from the timeline on each side
    bool IsTimelineAbove() const;
    void SetTimelineAbove(bool above);

    // The right and lower edges of panes can be dragged where there is something beside them.
    bool HasSplitter(const Pane& pane, bool bottomEdge) const;
    void BeginSplitterDrag(const Pane& pane, bool bottomEdge, CPoint screen);
    void DragSplitter(CPoint point); // of the main window
    void EndSplitterDrag();

    void SetFullScreenPreview(bool on);
    bool IsFullScreenPreview() const { return m_fullScreen != nullptr; }

private:
    struct Entry {
        std::unique_ptr<TopLevelPane> pane;
        std::unique_ptr<CPaneFrame> frame; // has a window while the pane floats
    };

    void UpdateWindows(); // after the layout has changed
    void UpdateWindow(const Entry& entry);

    CFrameWnd& m_frame;
    const std::unique_ptr<PaneLayout> m_layout;
    std::vector<Entry> m_panes;
    CPreviewFrame* m_fullScreen = nullptr; // deletes itself
    const Pane* m_focused = nullptr;       // its caption says so
    bool m_started = false;                // the main window has come up: others may come up over it
    int m_dragged;                         // a PaneLayout::Splitter
    CSize m_grip;                          // from the pointer to that edge
};

PaneManager& GetPaneManager(); // the main window's
