#pragma once

// What the mouse and the keys do on the film's picture: one tool at a time moves it, selects, moves objects, writes.

#include "platform/geometry/Transforms.h"
#include "platform/windows/Wnd.h"
#include "ui/program/BaseCmdTarget.h"

// The window that a tool works in. Project coordinates are pixels of the film's picture, made square. A title that
// rolls or crawls is larger than the picture; while it is selected, it is scrolled under it by hand.
class CToolOwner {
public:
    virtual CWnd* GetWnd() = 0;
    virtual bool IsOverlaySuspended() const = 0; // the film plays: no feedback is shown

    virtual O2DLtGeneral GetProjectToDevice(bool withScroll) const = 0;
    O2DLtGeneral GetDeviceToProject(bool withScroll) const { return GetProjectToDevice(withScroll).GetInverse(); }
    virtual O2DLtTranslate GetScrollTranslation() const = 0;
    // These leave the scrolling out.
    CPoint ProjectToDevice(const CPoint& point) const { return GetProjectToDevice(false).ApplyTo(point); }
    CRect ProjectToDevice(const CRect& rect) const { return GetProjectToDevice(false).ApplyTo(rect); }
    CPoint DeviceToProject(const CPoint& point) const { return GetDeviceToProject(false).ApplyTo(point); }
    CRect DeviceToProject(const CRect& rect) const { return GetDeviceToProject(false).ApplyTo(rect); }

protected:
    ~CToolOwner() = default;
};

class Tool : public BaseCmdTarget {
    DECLARE_DYNCREATE(Tool)
public:
    void SetOwner(CToolOwner* owner) { m_owner = owner; } // when it becomes the current tool
    virtual void OnDeactivate() { CancelDrag(); }         // another one is about to become that

    // --- Its button ---
    virtual int GetButtonImage() const { return -1; } // of ImageLists::GetCanvasToolIcons
    virtual UINT GetTooltipId() const { return 0; }

    // --- Input, in pixels of the window ---
    virtual void OnLButtonDown(UINT flags, CPoint point);
    virtual void OnLButtonUp(UINT, CPoint) {}
    virtual void OnLButtonDblClk(UINT flags, CPoint point);
    virtual void OnMouseMove(UINT flags, CPoint point);
    virtual bool OnContextMenu(CPoint /*screen*/) { return false; } // true: it has shown one
    virtual bool OnSetCursor();
    virtual void OnKeyDown(UINT, UINT, UINT) {}
    virtual void OnKeyUp(UINT, UINT, UINT) {}
    virtual void OnSysKeyDown(UINT, UINT, UINT) {}
    virtual void OnSysKeyUp(UINT, UINT, UINT) {}
    virtual void OnChar(UINT, UINT, UINT) {}
    virtual bool PreTranslateMessage(MSG*) { return false; }

    // A press that selected another object can go on to that object's tool, which moves it at once.
    virtual bool ForwardsDown() const { return false; }
    virtual bool AcceptsForwardedDown() const { return false; }

    virtual bool IsDragging() const { return false; }
    virtual void CancelDrag() {} // as if it had not begun

    // Menu commands come to the tool first; true: it has dealt with it.
    virtual bool OnCommand(UINT) { return false; }
    virtual bool OnUpdateCommand(CCmdUI*) { return false; }

    // --- Feedback. It is drawn over a fresh picture whenever the window paints, but not while the film plays ---
    virtual void DrawFeedback(CDC*) {}
    virtual void OnTimer(UINT_PTR /*id*/) {} // that it has set on the window
    virtual void OnScrollX(int) {}
    virtual void OnScrollY(int) {}
    virtual void OnPosterReady(WPARAM, LPARAM) {} // see PosterImage

protected:
    void InvalidateFeedback() const; // it looks different now

    CToolOwner* m_owner = nullptr;
    CPoint m_down; // where the button went down, in the window
    CPoint m_previous;
    CPoint m_current;
    UINT m_flags = 0;
};
