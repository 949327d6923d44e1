#pragma once

// One side of a frame, where tool bars stand in rows. It is as thick as they need. The bars lie over it and stay
// children of the frame: a window that changed its parent would lose the mouse while it is dragged.

#include "platform/uikit/ToolBar.h"

class OUIDockBar : public CWnd {
    DECLARE_DYNAMIC(OUIDockBar)
public:
    struct Docked {
        OUIToolBar* bar;
        int offset; // where it wants to begin in its row
    };
    using Row = std::vector<Docked>;

    bool Create(CFrameWnd* frame, DWORD side, UINT id);
    DWORD GetSide() const { return m_side; }
    bool IsVertical() const { return m_side & (CBRS_ALIGN_LEFT | CBRS_ALIGN_RIGHT); }

    // Here, or here somewhere else. A row of -1, or one behind the last, is a new one.
    void Dock(OUIToolBar& bar, int row, int offset);
    void Remove(const OUIToolBar& bar);
    bool Holds(const OUIToolBar& bar) const;
    const std::vector<Row>& GetRows() const { return m_rows; }
    // The row at a point of this window: -1 before the first one.
    int RowAt(CPoint point) const;

    void TakeSpace(CRect& free, bool move) override;

protected:
    void OnPaint();
    bool OnEraseBkgnd(CDC*) { return true; }
    DECLARE_MESSAGE_MAP()

private:
    bool Take(const OUIToolBar& bar);
    int ThicknessOf(const Row& row) const;

    DWORD m_side = 0;
    std::vector<Row> m_rows;
};
