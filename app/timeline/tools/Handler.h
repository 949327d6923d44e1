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

#include "app/timeline/Section.h"
#include "engine/foundation/TimeBase.h"
#include "platform/base/Rect.h"
#include "platform/base/String.h"

#include <optional>

class CDC;
class HintObject;

namespace Timeline {
class CTimeObject;
}

namespace TimelineUI {

enum class AttributeType;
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
    virtual ~Handler() = default;

    virtual void OnAttach() {} // it has become the tool's handler
    virtual void OnDetach() {} // and is no longer
    virtual void OnHint(HintObject&) {}
    virtual bool OnCommand(UINT /*id*/) { return false; } // true: the rest of the program does not get it
    virtual void Draw(CDC& dc) = 0;                       // over the strips

    virtual void TrackMouse(CPoint point) = 0;
    virtual bool IsHot() const = 0;

    // --- Only while it is hot ---
    // True: the press has done something itself. `selectedByPress`: its objects were not selected before it.
    virtual bool OnPress(UINT /*keys*/, CPoint, bool /*selectedByPress*/) { return false; }
    virtual void OnClick(UINT keys, CPoint point, bool selectedByPress) = 0;
    virtual void OnDoubleClick() {}
    virtual void OnContextMenu(UINT keys, CPoint point) = 0;
    virtual HCURSOR GetCursorAndHint(CPoint point, CString& hint) = 0; // null leaves it to the strip
    virtual void BeginDrag(UINT keys, CPoint point) = 0;

    // --- Only while it drags ---
    virtual bool IsDragging() const = 0;
    virtual void ContinueDrag(CPoint point) = 0;
    virtual void OnModifierChanged() = 0; // Shift, Ctrl or Alt has gone down or up
    virtual void EndDrag() = 0;
    virtual void CancelDrag() = 0; // leaves the film as it was
};

// What the handlers of single rows share: the drag with its scrolling, the caret, the picture at a dragged edge.
class StripHandler : public Handler {
public:
    explicit StripHandler(ToolLayout& area) : m_area(area) {}

    void Draw(CDC&) override {}
    void TrackMouse(CPoint point) override;
    bool IsHot() const override { return m_isHot; }
    void OnClick(UINT keys, CPoint point, bool selectedByPress) override; // on an edge, the caret goes there
    void OnContextMenu(UINT keys, CPoint point) override;

    void BeginDrag(UINT keys, CPoint point) override;
    bool IsDragging() const override { return m_isDragging; }
    void ContinueDrag(CPoint point) override;
    void OnModifierChanged() override { Step(); }
    void EndDrag() override;
    void CancelDrag() override;

protected:
    // The start of something, or its end: the preview shows the last frame before that.
    struct Edge {
        OrvanAV::CTPos time;
        bool isEnd = false;
    };

    virtual bool HitTest(CPoint point) = 0;                                                 // notes what lies there
    virtual std::optional<Edge> GetEdgeTime() const { return std::nullopt; }                // of that
    virtual bool PreClick(UINT /*keys*/, CPoint, bool /*selectedByPress*/) { return true; } // false: the caret stays
    virtual const char16_t* GetMenuName() const = 0;

    virtual void OnDragStart(UINT /*keys*/, const TimePoint& /*start*/) {}
    virtual void OnDrag(const DragDelta&) {}
    virtual void OnDragEnd(const DragDelta&) {}
    virtual void AbortDrag() {}
    virtual int GetVerticalScrollMargin() const { return 20; } // 0: a drag never scrolls up or down

    Control& GetControl() const;
    TimePoint ToTimePoint(CPoint point) const;
    const TimePoint& GetDragStart() const { return m_start; }
    const TimePoint& GetDragPoint() const { return m_current; }
    void ToggleRow(const Timeline::CTimeObject& object, AttributeType row) const;

    ToolLayout& m_area;

private:
    StripsLayout& GetPane() const;
    void Step();
    void StopDragging();

    bool m_isHot = false;
    Section m_section = Section::Video; // where the pointer was then
    bool m_isDragging = false;
    bool m_showsEdge = false;
    TimePoint m_start, m_current;
};

// As it was when the message came that is being handled: who is quick has let go of the key by now.
bool IsHeld(int key);

} // namespace TimelineUI
