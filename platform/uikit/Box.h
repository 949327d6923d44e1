#pragma once

// Boxes: the parts of a window that draws many things and has no child windows for them. A box lies in its parent box
// as a window lies in a window, and owns the boxes below it. User-interface thread only.

#include "platform/base/Rect.h"
#include "platform/base/String.h"
#include "platform/common/Tree.h"

#include <memory>

class CDC;

namespace OUI {

class BoxWnd;

class Box : public OCTree<Box> {
public:
    Box() = default;
    Box(const Box& other) : OCTree(other), m_rect(other.m_rect) {}
    Box& operator=(const Box&) { return *this; } // assigning changes neither place nor links
    ~Box() override;

    // Attaches the box. Overrides make their own boxes afterwards.
    virtual bool Create(Box* parent);
    BoxWnd* GetWnd() const; // null as long as it belongs to no window

    // --- Place: in the parent's coordinates. A box without an area is hidden, with all that is in it. ---
    virtual void SetRect(const CRect& rect) { m_rect = rect; } // overrides lay out what is inside
    const CRect& GetRect() const { return m_rect; }
    CRect GetLocalRect() const { return {0, 0, m_rect.Width(), m_rect.Height()}; }
    void SetChildOffset(int x, int y) { m_childOffset = {x, y}; } // scrolls; the caller repaints
    CPoint GetChildOffset() const { return m_childOffset; }

    // Where this box's corner lies in its parent, or in a box above that; without one, in the window.
    CPoint GetParentOffset() const;
    CPoint GetAncestorOffset(const Box* ancestor = nullptr) const;
    CPoint LocalToAncestor(CPoint point, const Box* ancestor = nullptr) const;
    CPoint AncestorToLocal(CPoint point, const Box* ancestor = nullptr) const;
    CPoint LocalToDescendant(CPoint point, const Box& descendant) const;
    CPoint LocalToScreen(CPoint point) const;
    CRect GetRectAsAncestor(const Box* ancestor = nullptr) const;
    CRect GetVisibleRect() const; // in the window: what no box above cuts off

    // --- Painting ---
    void Invalidate() const { InvalidateRect(GetLocalRect()); }
    void InvalidateRect(const CRect& rect) const;
    // For drawing at once, outside painting: local coordinates, only where the box can be seen.
    CDC* GetDC() const; // null without a window
    void ReleaseDC(CDC* dc) const;

    // --- Input ---
    void SetCapture(); // all mouse input, until it is released or taken away
    void ReleaseCapture();
    bool IsCaptured() const;
    void SetFocus(); // for itself, or the next box above that can have it
    bool HasFocus() const;

    virtual void OnLButtonDown(UINT /*keys*/, CPoint) {}
    virtual void OnRButtonDown(UINT, CPoint) {}
    virtual void OnLButtonUp(UINT, CPoint) {}
    virtual void OnRButtonUp(UINT, CPoint) {}
    virtual void OnLButtonDblClk(UINT, CPoint) {}
    virtual bool OnKeyDown(UINT /*key*/, UINT /*repeated*/, UINT /*flags*/) { return false; } // true: handled;
    virtual bool OnKeyUp(UINT, UINT, UINT) { return false; } // otherwise the box above is asked
    virtual void OnMouseMove(UINT, CPoint) {}
    virtual bool OnMouseWheel(UINT /*keys*/, int /*delta*/, CPoint) { return false; } // as keys; 120: one notch
    virtual void OnMouseLeave() {}
    virtual void OnMouseEnter() {}
    virtual void OnMouseHover() {}  // the pointer has rested for a moment
    virtual void OnCaptureLost() {} // taken away; not after ReleaseCapture

    // Draws the box and all in it, in its parent's coordinates.
    virtual void Draw(CDC& dc);
    // What a control inside tells: the parent's matter, unless a box knows the number.
    virtual void OnCommand(int id);
    virtual bool OnWMCommand(UINT id); // a menu command: true when a box took it. Asks the boxes inside
    // The pointer's picture (null: the arrow) and a hint for the status bar.
    virtual HCURSOR GetCursorAndHint(CPoint point, CString& hint);
    virtual CString GetTooltipText() { return {}; }
    // The box that takes the mouse at a point: this one, or one inside. Null: the box below this one takes it.
    virtual Box* HitTest(CPoint point);
    virtual void OnFocusChanged() {}
    // Draws in local coordinates. The base class draws the boxes inside, the first one lowest.
    virtual void OnDraw(CDC& dc);
    virtual bool CanHaveFocus() const { return false; }

private:
    friend class BoxWnd;
    std::weak_ptr<Box> GetWeak(); // becomes empty with the box

    CRect m_rect;
    CPoint m_childOffset;
    BoxWnd* m_window = nullptr;   // of a root
    std::shared_ptr<Box> m_alive; // deletes nothing
};

} // namespace OUI
