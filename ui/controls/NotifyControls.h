#pragma once

// Controls that tell their parent when the user has finished changing them: by WM_COMMAND, with a ControlNotification
// in the high word.

#include "platform/windows/Controls.h"

enum ControlNotification : WORD {
    CN_VALUE_CHANGED = 0x7F40,
    CN_SLIDER_MOVED,
    CN_COLOUR_CHANGED,
    CN_COMBO_CHOSEN,
    CN_ALIGNMENT_CHANGED,
    CN_LIST_CHOSEN,
    CN_EYEDROPPER_TAKEN, // nothing has changed yet
    CN_EYEDROPPER_BACK,
};

void NotifyParentOfChange(const CWnd& control, ControlNotification what = CN_VALUE_CHANGED);

// An edit whose value has arrows: those of the keyboard, and a CEditSpin that is made right after it.
class CSpinEdit : public CEdit {
public:
    virtual void Spin(int /*delta*/) {} // -1 is up
};

class CEditSpin : public CSpinButtonCtrl {
public:
    bool OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
};

// When Enter is pressed after typing; Escape takes the typing back. The parent hears that the keyboard has gone
// elsewhere only if something was typed. What makes no sense is taken back too.
class CNotifyEdit : public CSpinEdit {
public:
    void ShowText(const CString& text); // as SetWindowText, but also before the window is made
    bool IsEdited() const;              // it no longer has the text that the program gave it
    bool ShowsNumber() const { return !IsEdited() && !IsValue(u" "); } // and nobody is typing another one
    void Commit();                                                     // what was typed, as Enter does
    bool Revert();                                                     // takes the typing back; false: there was none

    bool PreTranslateMessage(MSG* message) override;
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    bool OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;

protected:
    const CString& GetShownText() const { return m_shown; }
    virtual bool IsValue(const CString& /*text*/) const { return true; }

private:
    bool IsNewValue();

    CString m_shown;
};

// When another entry is chosen. One that can be typed in: also on Enter, and when the keyboard goes elsewhere.
// The wheel is left to the parent, so that scrolling past it changes nothing.
class CNotifyCombo : public CComboBox {
public:
    bool PreTranslateMessage(MSG* message) override;
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    bool OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;

private:
    bool IsEditable() const { return (GetStyle() & CBS_TYPEMASK) != CBS_DROPDOWNLIST; }

    int m_known = -1; // the entry that the parent has set or heard of
};

class CNotifyList : public CListBox {
    void OnSelChange();
    DECLARE_MESSAGE_MAP()
};
