#pragma once

// What the mouse and the keys do on the film's picture: one tool at a time moves it, selects, moves objects, writes.

#include "app/shell/BaseCmdTarget.h"
#include "platform/geometry/Transforms.h"
#include "platform/windows/Wnd.h"

// The window that a tool works in. Project coordinates are pixels of the film's picture, made square.
class CToolOwner {
public:
    virtual CWnd* GetWnd() = 0;
    virtual O2DLtGeneral GetProjectToDevice() const = 0;
    O2DLtGeneral GetDeviceToProject() const { return GetProjectToDevice().GetInverse(); }
    CPoint DeviceToProject(const CPoint& point) const { return GetDeviceToProject().ApplyTo(point); }

protected:
    ~CToolOwner() = default;
};

class Tool : public BaseCmdTarget {
    DECLARE_DYNCREATE(Tool)
public:
    void SetOwner(CToolOwner* owner) { m_owner = owner; } // null: it is no longer the current tool

    // --- Its button ---
    virtual int GetButtonImage() const { return -1; } // of ImageLists::GetCanvasToolIcons
    virtual UINT GetTooltipId() const { return 0; }

    // --- Input, in pixels of the window ---
    virtual void OnLButtonDown(UINT flags, CPoint point);
    virtual void OnLButtonUp(UINT, CPoint) {}
    virtual void OnLButtonDblClk(UINT flags, CPoint point) { Tool::OnLButtonDown(flags, point); }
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

    // --- Feedback over the picture, drawn by exclusive or: the second time erases it. Not while the film plays. ---
    virtual void DrawFeedback(CDC*) {}
    virtual void ShowFeedback() {}
    virtual void HideFeedback() {}
    virtual void OnTimer() {} // a few times a second, while it is shown

protected:
    CToolOwner* m_owner = nullptr;
    CPoint m_down; // where the button went down, in the window
    CPoint m_previous;
    CPoint m_current;
    UINT m_flags = 0;
};
