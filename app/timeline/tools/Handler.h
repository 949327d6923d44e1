#pragma once

// What the mouse does to the selected objects. The select tool keeps one handler, made for what is selected. The
// handler knows whether the pointer is over its objects (it is hot then), and gets the presses, clicks and drags there:
//
//   TrackMouse ... OnPress -+- OnClick
//                           +- BeginDrag - ContinueDrag ... -+- EndDrag
//                                                            +- CancelDrag
//
// All points are in the coordinates of the strips area. Rows come and go at any time, so a handler looks its boxes up
// whenever it needs them.

#include "engine/foundation/TimeBase.h"
#include "platform/base/Rect.h"
#include "platform/base/String.h"

#include <optional>

class CDC;
class HintObject;

namespace TimelineUI {

class Control;
class StripsLayout;
class ToolLayout;

// A place in a section that stays the same when the section is scrolled or zoomed.
struct TimePoint {
    int y = 0; // below the top of its first row
    OrvanAV::CTPos time;
};
struct DragDelta {
    int y = 0;
    OrvanAV::CTDur time;
};
inline DragDelta operator-(const TimePoint& to, const TimePoint& from) {
    return {to.y - from.y, to.time - from.time};
}

class Handler {
public:
    explicit Handler(ToolLayout& area) : m_area(area) {}
    virtual ~Handler() = default;
    Handler(const Handler&) = delete;
    Handler& operator=(const Handler&) = delete;

    virtual void OnAttach() {} // it has become the tool's handler
    virtual void OnDetach() {} // and is no longer
    virtual void OnHint(HintObject&) {}

    virtual void TrackMouse(CPoint point);
    virtual bool IsHot() const { return m_isHot; }
    virtual bool IsDragging() const { return m_isDragging; }

    // --- While it is hot ---
    // True: the press has done something itself. `selectedByPress`: its objects were not selected before it.
    virtual bool OnPress(UINT /*keys*/, CPoint, bool /*selectedByPress*/) { return false; }
    virtual void OnClick(UINT keys, CPoint point, bool selectedByPress); // on an edge, the caret goes there
    virtual void OnDoubleClick(UINT /*keys*/, CPoint) {}
    virtual void OnContextMenu(UINT keys, CPoint point);
    virtual HCURSOR GetCursorAndHint(CPoint, CString& /*hint*/) { return nullptr; }

    virtual void BeginDrag(UINT keys, CPoint point);
    virtual void ContinueDrag(UINT keys, CPoint point);
    virtual void EndDrag(UINT keys);
    virtual void CancelDrag(); // leaves the film as it was; nothing without a drag

    // --- At any time. True: handled ---
    virtual bool OnKeyDown(UINT key, UINT flags); // Escape cancels a drag
    virtual bool OnKeyUp(UINT /*key*/) { return false; }
    virtual bool OnCommand(UINT /*id*/) { return false; } // before the program's own handling
    virtual void Draw(CDC& dc);                           // over the strips

protected:
    // The start of something, or its end: the preview shows the last frame before that.
    struct Edge {
        OrvanAV::CTPos time;
        bool isEnd = false;
    };

    virtual bool IsInAudioPane() const = 0;
    virtual bool HitTest(CPoint point) = 0;                                  // notes what lies there
    virtual std::optional<Edge> GetEdgeTime() const { return std::nullopt; } // that the last hit test has found
    virtual bool PreClick(UINT /*keys*/, CPoint, bool /*selectedByPress*/) { return true; } // false: the caret stays
    virtual const char16_t* GetMenuName() const { return nullptr; }

    virtual void OnDragStart(UINT /*keys*/, const TimePoint& /*start*/) {}
    virtual void OnDrag(UINT /*keys*/, const DragDelta&) {}
    virtual void OnDragEnd(UINT /*keys*/, const DragDelta&) {}
    virtual void AbortDrag() {}
    virtual int GetVerticalScrollMargin() const { return 20; } // 0: a drag never scrolls up or down

    virtual void DrawFeedback(CDC&) {}
    virtual bool DrawsUnclipped() const { return false; } // also outside its own section

    Control& GetControl() const;
    StripsLayout& GetPane() const;
    TimePoint ToTimePoint(CPoint point) const;
    const TimePoint& GetDragStart() const { return m_start; }
    DragDelta GetDragDelta() const { return m_current - m_start; }
    void ShowEdge() const; // in the preview, after a step of the drag

    ToolLayout& m_area;

private:
    void StopDragging();

    bool m_isHot = false;
    bool m_isDragging = false;
    bool m_showsEdge = false;
    TimePoint m_start, m_current;
    CPoint m_point; // of the last step
};

} // namespace TimelineUI
