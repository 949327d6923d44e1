#pragma once

// Shows one child window that may be higher than itself; then it has a scroll bar, and the wheel turns it.

#include "ui/controls/SimpleScrollBar.h"

class KVUpDownWnd : public CWnd, private CSimpleScrollBarListener {
public:
    bool Create(CWnd* parent);
    void SetChild(CWnd* child) { m_child = child; }
    int SetChildHeight(int height); // answers the width that it gets
    void ScrollToStart() { m_bar.SetPos(0, true); }
    void EnsureVisible(const CWnd& control); // anywhere in the child

protected:
    bool OnEraseBkgnd(CDC* dc);
    bool OnMouseWheel(UINT keys, SHORT delta, CPoint screen);
    DECLARE_MESSAGE_MAP()

private:
    void OnVScrollPos(int position, CSimpleScrollBar*) override;

    CSimpleScrollBar m_bar{this, true};
    CWnd* m_child = nullptr;
};
