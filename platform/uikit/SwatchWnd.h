#pragma once

// Small pictures of one size, in rows that scroll. The user picks one with the mouse or the arrow keys. Without any
// pictures the window shows its text.

#include "platform/windows/Controls.h"

#include <memory>
#include <vector>

class OUISwatchCell {
public:
    virtual ~OUISwatchCell() = default;
    virtual void Paint(CDC& dc, const CRect& content) const = 0; // the window draws frame and highlight
    virtual CString ToolTip() const { return {}; }
};

class OUISwatchWnd : public CWnd {
public:
    // What its parent gets with WM_COMMAND. The cell is selected by then; a right click beside the cells selects none.
    enum Notification : WORD { RightClicked = 0x102, Chosen = 0x109 };

    bool Create(CWnd* parent, UINT id, const CSize& cellSize, const CRect& rect = {});
    void SetCellSize(const CSize& size);

    int GetCount() const { return static_cast<int>(m_cells.size()); }
    OUISwatchCell* GetCell(int index) const;          // null for an index that has none
    int AddCell(std::unique_ptr<OUISwatchCell> cell); // at the end; answers its index
    void DelCell(int index);
    void DeleteAllCells();

    int GetSelection() const { return m_selection; } // -1: none
    void Select(int index);                          // and scrolls there; tells nobody
    CRect GetCellRect(int index) const;
    int CellFromPoint(const CPoint& point) const; // -1: none

protected:
    virtual void SendCmd(Notification what);

    void OnPaint();
    bool OnEraseBkgnd(CDC*) { return true; }
    void OnSize(UINT, int, int) { Arrange(); }
    void OnFocus(CWnd*) { Invalidate(false); }
    LRESULT OnGetDlgCode(WPARAM, LPARAM) { return DLGC_WANTARROWS; }
    void OnKeyDown(UINT key, UINT repeats, UINT flags);
    void OnMouseMove(UINT keys, CPoint point);
    void OnDestroy();
    void OnMouseLeave() { SetHot(-1); }
    void OnLButtonDown(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);
    void OnRButtonUp(UINT keys, CPoint point);
    bool OnMouseWheel(UINT keys, SHORT delta, CPoint screen);
    void OnVScroll(UINT code, UINT position, CScrollBar*);
    DECLARE_MESSAGE_MAP()

private:
    void Arrange();
    void ScrollTo(int top);
    void SetHot(int index);
    void PaintCell(CDC& dc, int index) const;

    std::vector<std::unique_ptr<OUISwatchCell>> m_cells;
    CScrollBar m_scrollBar;
    CSize m_cellSize{1, 1};
    CRect m_area; // of the cells, inside the frame and beside the scroll bar
    int m_columns = 1;
    int m_height = 0; // of all rows
    int m_top = 0;    // so many pixels are scrolled away
    int m_selection = -1, m_hot = -1, m_pressed = -1;
};
