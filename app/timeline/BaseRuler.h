#pragma once

// The scale at the top of a time layout. A click or drag on it moves the caret.

#include "app/timeline/Layout.h"

class RulerUnit;

namespace TimelineUI {

class BaseTimeLayout;

class BaseRuler : public TimelineLayout {
public:
    void OnDraw(CDC& dc) override;
    void OnLButtonDown(UINT keys, CPoint point) override;
    void OnMouseMove(UINT keys, CPoint point) override;
    void OnLButtonUp(UINT keys, CPoint point) override;
    void OnCaptureLost() override;
    HCURSOR GetCursorAndHint(CPoint point, CString& hint) override;
    bool CanHaveFocus() const override { return true; }

protected:
    virtual const RulerUnit* GetUnit() const = 0; // null: no marks
    virtual double GetFrameRate() const = 0;      // of the frames that the caret stands on
    virtual OrvanAV::CTPos SnapCaret(OrvanAV::CTPos position) const { return position; } // while it is dragged

    BaseTimeLayout& GetTimeLayout(); // its parent
    void SeekTo(OrvanAV::CTPos position);
    OrvanAV::CTPos DragTo(CPoint point); // the time there; near the sides the axis scrolls
};

} // namespace TimelineUI
