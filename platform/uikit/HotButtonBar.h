#pragma once

// A row of hot buttons in a window of its own. It owns none of them, and passes their commands on to its parent. Where
// Tab reaches it (WS_TABSTOP), the arrow keys go from button to button as the pointer does, and the space bar presses.

#include "platform/uikit/HotButton.h"
#include "platform/windows/ControlMessages.h"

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
    void OnDestroy();
    void OnMouseLeave();
    void OnLButtonDown(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);
    void OnCaptureChanged(CWnd* window);
    LRESULT OnGetDlgCode(WPARAM, LPARAM) { return m_buttons.size() > 1 ? DLGC_WANTARROWS : 0; }
    void OnSetFocus(CWnd*) { GoToNext(false); }
    void OnKillFocus(CWnd*) { SetHot(nullptr); }
    void OnKeyDown(UINT key, UINT repeats, UINT flags);

    DECLARE_MESSAGE_MAP()

private:
    OUIHotButtonBase* At(CPoint point) const;
    void SetHot(OUIHotButtonBase* button);
    void GoToNext(bool previous);

    std::vector<OUIHotButtonBase*> m_buttons; // null: a separator
    OUIHotButtonBase* m_hot = nullptr;
    OUIHotButtonBase* m_pressed = nullptr;
    CSize m_size;
};
