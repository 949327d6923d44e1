#pragma once

// Chooses one of nine points of a box: its corners, the middles of its sides, its centre. Each coordinate of such a
// point is 0, 0.5 or 1.

#include "platform/geometry/DblPoint.h"
#include "platform/uikit/Flyout.h"
#include "platform/windows/Controls.h"

// Nine cells in a square; they count downwards, column after column.
class AlignPointGrid {
public:
    static constexpr int CellCount = 9;

    void SetLayout(int offset, int size, int cellSize);
    int HitTest(const CPoint& point) const; // -1: no cell
    CRect GetCell(int index) const { return GetSquare(GetPoint(index), m_cellSize / 2); }
    void SelectCell(int index) { point = GetPoint(index); }
    void Draw(CDC& dc) const;

    O2DDblPoint point{0.5, 0.5};
    int hot = -1;

private:
    static O2DDblPoint GetPoint(int index) { return {index / 3 * 0.5, index % 3 * 0.5}; }
    CRect GetSquare(const O2DDblPoint& at, int reach) const;

    int m_offset = 0, m_size = 0, m_cellSize = 0;
};

class CAlignFlyout : public OUIFlyout {
public:
    explicit CAlignFlyout(const O2DDblPoint& point);
    const O2DDblPoint& GetPoint() const { return m_grid.point; }

private:
    void OnPaint();
    void OnLButtonDown(UINT keys, CPoint point);
    void OnMouseMove(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);
    DECLARE_MESSAGE_MAP()

    const O2DDblPoint m_start;
    AlignPointGrid m_grid;
    int m_pressed = -1;
};

// Its parent gets CN_ALIGNMENT_CHANGED.
class CAlignButton : public CButton {
public:
    bool Create(CWnd* parent, UINT id);
    const O2DDblPoint& GetPoint() const { return m_grid.point; }
    void SetPoint(const O2DDblPoint& point);

    void DrawItem(DRAWITEMSTRUCT* item) override;

private:
    void OnClicked();
    DECLARE_MESSAGE_MAP()

    AlignPointGrid m_grid;
};
