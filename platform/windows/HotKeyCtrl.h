#pragma once

// A field into which the user presses a combination of keys, instead of typing its name.

#include "platform/windows/Controls.h"

enum HotKeyModifier : WORD {
    HOTKEYF_SHIFT = 1,
    HOTKEYF_CONTROL = 2,
    HOTKEYF_ALT = 4,
    HOTKEYF_EXT = 8, // of two keys with one number, the one that the keypad does not have
};

CString GetKeyName(WORD key, WORD modifiers); // "Ctrl+Shift+F1"; empty for what is no key
bool IsExtendedKey(int key);                  // its messages have bit 24

class CHotKeyCtrl : public CEdit {
    DECLARE_DYNAMIC(CHotKeyCtrl)
public:
    bool Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    void SetHotKey(WORD key, WORD modifiers);
    void GetHotKey(WORD& key, WORD& modifiers) const;

    bool PreTranslateMessage(MSG* message) override;

protected:
    virtual bool Accepts(WORD key) const; // else the dialog gets it
    virtual void OnPressed(WORD /*key*/) {}

private:
    WORD m_key = 0;
    WORD m_modifiers = 0;
};
