#pragma once

// A row of hot buttons in a window of its own. It owns none of them, and passes their commands on to its parent.

#include "platform/uikit/HotButton.h"

#include <vector>

class OUIHotButtonBar : public CWnd {
public:
    // In any order with the creation of bar and buttons, which get the bar as their parent.
    bool Create(CWnd* parent, UINT id);
    void AddButton(OUIHotButtonBase* button, int index = -1); // -1: at the end
    void AddSeparator() { AddButton(nullptr); }

    void ResizeToContent(int gap = 0); // between buttons. Keeps the place
    CSize GetContentSize() const { return m_size; }

protected:
    bool OnCommand(WPARAM wParam, LPARAM lParam) override;
    void OnPaint();
    bool OnEraseBkgnd(CDC*) { return true; }
    void OnMouseMove(UINT keys, CPoint point);
    void OnMouseLeave();
    void OnLButtonDown(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);
    void OnCaptureChanged(CWnd* window);

    DECLARE_MESSAGE_MAP()

private:
    OUIHotButtonBase* At(CPoint point) const;

    std::vector<OUIHotButtonBase*> m_buttons; // null: a separator
    OUIHotButtonBase* m_hot = nullptr;
    OUIHotButtonBase* m_pressed = nullptr;
    CSize m_size;
};
