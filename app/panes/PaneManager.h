#pragma once

// Where the panes stand: around the timeline, which keeps a band of the main window for itself, or over a whole screen.

#include "app/panes/Pane.h"

#include <memory>

class CPreviewFrame;
class PreviewPane;

class PaneManager {
public:
    PaneManager(CMainFrame* frame, int margin);
    ~PaneManager();

    void CreatePanes(); // when the main window is being made
    PreviewPane* GetPreviewPane() const { return m_preview.get(); }
    void IdleUpdate();

    // A number that no pane has does nothing.
    void ShowPane(int id);
    void TogglePane(int id);
    bool IsPaneVisible(int id) const;

    // --- Layout: the main window says what is free, and gives the timeline what the panes leave ---
    void SetClientRect(const CRect& rect) { m_client = rect; }
    void RepositionPanes();
    CRect GetViewBorders() const; // how much is taken from the timeline on each side
    bool IsTimelineAbove() const { return m_timelineAbove; }
    void SetTimelineAbove(bool above) { m_timelineAbove = above; }

    // The edge of a pane that changes the height of the timeline when it is dragged.
    bool HasSplitter(const Pane& pane, bool bottomEdge) const;
    void BeginSplitterDrag(const Pane& pane, bool bottomEdge);
    void DragSplitter(CPoint point); // of the main window
    void EndSplitterDrag();

    void SetFullScreenPreview(bool on);
    bool IsFullScreenPreview() const { return m_fullScreen != nullptr; }

private:
    bool IsPreviewDocked() const;
    int GetTimelineHeight() const;

    CMainFrame& m_frame;
    const int m_margin;
    std::unique_ptr<PreviewPane> m_preview;
    CPreviewFrame* m_fullScreen = nullptr; // deletes itself
    CRect m_client;
    int m_timelineHeight = 300; // as the user wants it
    bool m_timelineAbove;
    bool m_wasFullScreen; // when the program ended
    bool m_dragging = false;
};
