#pragma once

#include "platform/kernel/Spline.h"
#include "platform/windows/Wnd.h"

namespace OrvanUiGdi {

// Edits a curve. A click adds a knot or takes one; it is dragged or moved with the arrow keys, and goes with a right
// click or Delete. The parent gets CN_VALUE_CHANGED for each change.
class CSplineWnd : public CWnd {
public:
    bool Create(const CRect& rect, CWnd* parent, UINT id);
    const Kernel::CSpline& GetSpline() const { return m_spline; }
    void SetSpline(const Kernel::CSpline& spline, COLORREF colour);

    bool PreTranslateMessage(MSG* message) override;

private:
    using Knot = Kernel::CSpline::Knot;

    void OnPaint();
    void OnSize(UINT, int, int) { Invalidate(false); }
    void OnFocus(CWnd*) { Invalidate(false); }
    void OnLButtonDown(UINT keys, CPoint point);
    void OnMouseMove(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);
    void OnRButtonDown(UINT keys, CPoint point);
    DECLARE_MESSAGE_MAP()

    CRect GetPlot() const; // its corners are those of the curve's square
    CPoint ToPoint(const Knot& knot) const;
    Knot ToKnot(CPoint point) const;
    int FindKnot(CPoint point) const; // or -1

    void MoveKnot(Knot to);
    void RemoveKnot();
    void Change(std::vector<Knot> knots);

    Kernel::CSpline m_spline;
    COLORREF m_colour = 0;
    int m_chosen = -1;
    CSize m_grip; // from the pointer to the knot that it drags
};

} // namespace OrvanUiGdi
