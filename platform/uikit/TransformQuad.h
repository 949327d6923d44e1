#pragma once

// The outline of an object with handles, by which the user moves, sizes and turns it:
//
//            o              inside: moves it; with Shift only across or only up and down
//     []-----[]-----[]      corners: size it and keep its shape, or with Shift do not; sides: stretch it;
//     []     +      []         with Ctrl both work about the centre
//     []-----[]-----[]      the knob, or just outside a corner: turns it about the centre; with Shift in steps
//                           the centre, with Ctrl: moves the centre
//
// Where the window ends above the object, the knob lies inside it, or below a small one.
//
// It is kept in the object's world; every call gets the transform from there to the window. The object itself is left
// alone: its owner asks for the change when the drag has ended.

#include "platform/geometry/DblQuad.h"

#include <optional>

class CDC;

class OUITransformQuad {
public:
    explicit OUITransformQuad(double handleSize) : m_handleSize(handleSize) {} // in pixels of the window
    void SetDistanceForRotate(double pixels) { m_rotateDistance = pixels; }
    void SetWindowRect(const CRect& client) { m_window = client; } // where handles can be reached
    enum class Handles { All, Corners, None };                     // without any it can only be moved
    void SetHandles(Handles handles) { m_handles = handles; }
    void SetLeastSize(double length) { m_leastSize = length; } // of its sides, in the object's world

    // Another object, or none; a drag ends.
    void SetPoints(const O2DDblQuad& outline, const O2DDblPoint& centre);
    void Clear();

    void OnLButtonDown(const O2DLtGeneral& toWindow, CPoint point, UINT keys); // beside all handles nothing begins
    void OnMouseMove(const O2DLtGeneral& toWindow, CPoint point, UINT keys);
    void OnKeyChange(const O2DLtGeneral& toWindow, UINT keys) { OnMouseMove(toWindow, m_pointer, keys); }
    void OnLButtonUp() { m_dragging = false; }
    void OnDragCancel();

    bool IsDragging() const { return m_dragging; }
    bool IsHoldingBody() const { return m_dragging && m_grip.kind == Grip::Body; }
    bool HasMoved() const { return m_moved; }                           // false: the last press was only a click
    const O2DLtGeneral& GetPlanarTransform() const { return m_change; } // of the last drag
    O2DDblPoint GetCentre() const { return m_change.ApplyTo(m_centre); }

    HCURSOR GetCursor(const O2DLtGeneral& toWindow) const; // for the place of the last mouse move
    void Draw(CDC& dc, const O2DLtGeneral& toWindow) const;

private:
    struct Grip {
        enum Kind { None, Body, Centre, Size, Turn } kind = None;
        O2DDblPoint place; // of a sizing handle, from 0, 0 (top left) to 1, 1
    };

    O2DLtGeneral FromUnitSquare() const;
    O2DDblPoint GetKnob(const O2DLtGeneral& unitToWindow) const;
    Grip HitTest(const O2DLtGeneral& toWindow, CPoint point, UINT keys) const;
    O2DLtGeneral Resize(const O2DDblPoint& by, UINT keys) const;
    O2DLtGeneral Turn(const O2DDblPoint& from, const O2DDblPoint& to, UINT keys) const;

    const double m_handleSize;
    double m_rotateDistance = 0;
    double m_leastSize = 0;
    CRect m_window;
    Handles m_handles = Handles::All;
    std::optional<O2DDblQuad> m_outline; // before the change
    O2DDblPoint m_centre, m_centreBefore;
    O2DLtGeneral m_change;
    Grip m_grip; // that is held, or under the pointer
    CPoint m_down, m_pointer;
    bool m_dragging = false;
    bool m_moved = false;
};
