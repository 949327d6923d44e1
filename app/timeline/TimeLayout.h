#pragma once

// The part of the timeline that lies on the time axis: the ruler above the strips. Over everything in it stand the
// caret, the markers, and while the film plays a line that runs.

#include "app/timeline/Ruler.h"
#include "app/timeline/tools/ToolLayout.h"

namespace TimelineUI {

class BaseTimeLayout : public TimelineLayout {
public:
    OrvanAV::CTPos GetCaretPos() const { return m_caret; }
    void SetCaretPos(OrvanAV::CTPos position); // while it is played or scrubbed, the running line instead
    void MoveCaret(OrvanAV::CTPos position);
    void MovePlayLine(OrvanAV::CTPos position); // before 0: none
    void SetPlaying(bool playing);
    bool IsPlaying() const { return m_playing; } // the running line is shown: also while an edge is dragged
    virtual void Seek(OrvanAV::CTPos) {}         // the user wants it there

    void OnDraw(CDC& dc) override;
    bool OnMouseWheel(UINT keys, int delta, CPoint point) override; // zooms; with Shift it scrolls

protected:
    virtual void OnCaretChanged(OrvanAV::CTPos) {}
    virtual void DrawOverlay(CDC&) {}
    void DrawLine(CDC& dc, int x, COLORREF colour) const;

private:
    void DrawPlayLine(CDC& dc) const; // drawing it again removes it

    OrvanAV::CTPos m_caret;
    int m_playLineX = -1;
    bool m_playing = false;
};

class TimeLayout : public BaseTimeLayout {
public:
    bool Create(Box* parent) override;
    void SetRect(const CRect& rect, int rulerHeight, int videoHeight, int gap);
    ToolLayout& GetToolLayout() { return m_toolLayout; }

    void Seek(OrvanAV::CTPos position) override;
    void OnHint(HintObject& hint) override;
    bool OnMouseWheel(UINT keys, int delta, CPoint point) override;

protected:
    void OnCaretChanged(OrvanAV::CTPos position) override;
    void DrawOverlay(CDC& dc) override;

private:
    void DrawRenderedRanges(CDC& dc) const;

    Ruler m_ruler;
    ToolLayout m_toolLayout;
    DWORD m_trialsForgotten = 0; // when
};

} // namespace TimelineUI
