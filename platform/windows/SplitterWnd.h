#pragma once

#include "platform/windows/Wnd.h"

// Two panes side by side, or one above the other, with a bar between them that the user drags.
class CSplitterWnd : public CWnd {
public:
    enum Direction { Columns, Rows };
    bool Create(CWnd* parent, UINT id, Direction direction);

    // Both are its children. One of them keeps its size when the splitter gets another one, but leaves most of a small
    // one to the other, unless the user wants it otherwise.
    enum Keeps { First, Last };
    void SetPanes(CWnd* first, CWnd* last, Keeps keeps, int size);
    int GetSize() const { return m_size; } // of the pane that keeps its size, as the user has dragged it

protected:
    void OnSize(UINT, int, int) { Arrange(); }
    void OnLButtonDown(UINT keys, CPoint point);
    void OnLButtonUp(UINT, CPoint);
    void OnMouseMove(UINT keys, CPoint point);
    DECLARE_MESSAGE_MAP()

private:
    int GetLength() const; // of both panes
    int GetKept() const;   // the size that the one has now
    void Arrange();

    Direction m_direction = Columns;
    CWnd* m_first = nullptr;
    CWnd* m_last = nullptr;
    Keeps m_keeps = First;
    int m_size = 0;
    double m_largestPart = 0.4; // of the length
    int m_grip = 0;             // from the bar to where it was taken
};
