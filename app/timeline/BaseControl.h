#pragma once

// BaseControl: what the timeline and the storyboard have in common. Their content can be pushed about with the middle
// mouse button, and scrolls by itself while something is dragged to an edge.

#include "platform/uikit/BoxWnd.h"
#include "platform/uikit/ImageList.h"

#include <optional>

class DragDropSession;
class HintObject;
class Selection;

class BaseControl : public OUI::BoxWnd {
public:
    BaseControl();
    ~BaseControl() override;

    virtual void OnHint(HintObject&) {}
    virtual void Paste(const Selection&) {}

    struct SelectionMenu {
        const char16_t* name;
        CPoint place; // in the window: where the selection is seen
    };
    virtual std::optional<SelectionMenu> FindSelectionMenu() { return std::nullopt; }

    // What is being dragged over the control draws its feedback there. The session sets and clears it.
    void SetDragSession(DragDropSession* session) { m_session = session; }
    DragDropSession* GetDragSession() const { return m_session; }

    // --- Scrolling by itself: so many pixels at each step, 20 times a second. True: it does scroll. ---
    virtual bool SetHorizontalStep(int step, int mode = 0); // the mode is the derived control's
    bool SetVerticalStep(int step);
    void StopAutoScroll();
    // For a point that something is dragged to: the farther it lies beyond the margins inside the rectangle, the faster
    // the control scrolls. The point is brought back to where the content can be seen.
    bool AutoScrollToPoint(const CRect& rect, CPoint& point, int marginX, int marginY, int mode = 0);

    bool PreTranslateMessage(MSG* message) override;

protected:
    virtual void AutoScrollStep() {}                          // scroll by the steps now
    virtual int FilterVerticalStep(int step) { return step; } // 0: no farther in this direction

    int GetHorizontalStep() const { return m_stepX; }
    int GetVerticalStep() const { return m_stepY; }
    int GetScrollMode() const { return m_scrollMode; }
    void DrawDragImage(CDC& dc) const; // where something would land, or where the middle button went down

    void OnMButtonDown(UINT keys, CPoint point);
    void OnMButtonUp(UINT keys, CPoint point);
    void OnLButtonDown(UINT keys, CPoint point);
    void OnRButtonDown(UINT keys, CPoint point);
    void OnContextMenu(CWnd* window, CPoint screen);
    void OnMouseMove(UINT keys, CPoint point);
    bool OnMouseWheel(UINT keys, SHORT delta, CPoint screen);
    void OnCaptureChanged(CWnd* window);
    void OnTimer(UINT_PTR id);

    DECLARE_MESSAGE_MAP()

private:
    CRect GetOriginRect() const;
    void InvalidateOrigin();
    void Pan(CPoint point);
    void UpdateTimer();

    DragDropSession* m_session = nullptr;
    HACCEL m_keys = nullptr;
    OrvanUiGdi::ImageList m_originMark;
    bool m_panning = false;
    CPoint m_origin;
    int m_stepX = 0;
    int m_stepY = 0;
    int m_scrollMode = 0;
    bool m_scrolling = false; // the timer runs
    bool m_inStep = false;
};
