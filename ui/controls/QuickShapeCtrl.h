#pragma once

// Shows a shape with a handle for each of its parameters, on tracks along the edges. A drag changes the parameter, a
// double click resets it; after each the parent gets a plain command.

#include "platform/geometry/QuickShape.h"
#include "platform/windows/Wnd.h"

#include <optional>

class CQuickShapeCtrl : public CWnd {
public:
    bool Create(CWnd* parent, UINT id);

    // The shape fills a frame of this width by height, and is then scaled about its middle.
    void SetShape(const O2DQuickShape* shape, double scaleX, double scaleY, double frameShape); // null: none
    const O2DQuickShape* GetShape() const { return m_shape ? &*m_shape : nullptr; }
    CRect GetHandle(int parameter) const;

private:
    void OnPaint();
    bool OnEraseBkgnd(CDC*) { return true; }
    void OnSize(UINT, int, int) { Invalidate(false); }
    void OnLButtonDown(UINT keys, CPoint point);
    void OnMouseMove(UINT keys, CPoint point);
    void OnMouseLeave();
    void OnLButtonUp(UINT keys, CPoint point);
    void OnLButtonDblClk(UINT keys, CPoint point);
    DECLARE_MESSAGE_MAP()

    int GetHandleCount() const { return m_shape ? m_shape->GetNumParameters() : 0; }
    std::pair<CPoint, CPoint> GetTrack(int parameter) const; // from its least value to its greatest
    O2DPolyCurve GetOutline() const;
    void Hover(const CPoint& point);
    void ShowHint() const;
    void SetValue(int value); // of the current handle
    void Notify() const;

    std::optional<O2DQuickShape> m_shape;
    double m_scaleX = 0, m_scaleY = 0, m_frameShape = 1;
    int m_current = -1; // the handle that is dragged, or under the pointer
    int m_before = 0;   // its value when the drag began
};
