#pragma once

// Where the panes stand: around the timeline, which keeps a band of the main window for itself, or over a whole screen.

#include "app/panes/Pane.h"

#include <memory>

class CPreviewFrame;
class MediaPane;
class PreviewPane;

class PaneManager {
public:
    PaneManager(CMainFrame* frame, int margin);
    ~PaneManager();

    void CreatePanes(); // when the main window is being made
    PreviewPane* GetPreviewPane() const { return m_preview.get(); }
    MediaPane* GetMediaPane() const { return m_media.get(); }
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

    // The edges of panes that can be dragged: to the timeline, and between the preview and the media.
    bool HasSplitter(const Pane& pane, bool bottomEdge) const;
    void BeginSplitterDrag(const Pane& pane, bool bottomEdge);
    void DragSplitter(CPoint point); // of the main window
    void EndSplitterDrag();

    void SetFullScreenPreview(bool on);
    bool IsFullScreenPreview() const { return m_fullScreen != nullptr; }

private:
    enum class Splitter { None, Timeline, Media };

    TopLevelPane* FindPane(int id) const; // or null
    bool IsDocked(int id) const;
    int GetTimelineHeight() const;
    int GetMediaWidth() const;
    Splitter FindSplitter(const Pane& pane, bool bottomEdge) const;

    CMainFrame& m_frame;
    const int m_margin;
    std::unique_ptr<PreviewPane> m_preview;
    std::unique_ptr<MediaPane> m_media;
    CPreviewFrame* m_fullScreen = nullptr; // deletes itself
    CRect m_client;
    int m_timelineHeight = 300; // as the user wants it
    int m_mediaWidth = 400;
    bool m_timelineAbove;
    bool m_wasFullScreen; // when the program ended
    Splitter m_dragged = Splitter::None;
};
