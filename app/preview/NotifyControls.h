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
};

void NotifyParentOfChange(const CWnd& control, ControlNotification what = CN_VALUE_CHANGED);

// When its list closes, when Enter is pressed, and when the keyboard goes elsewhere.
class CNotifyCombo : public CComboBox {
public:
    bool PreTranslateMessage(MSG* message) override;

private:
    void OnChosen() { NotifyParentOfChange(*this, CN_COMBO_CHOSEN); }
    void OnCloseUp();
    DECLARE_MESSAGE_MAP()
};

class CNotifyList : public CListBox {
    void OnSelChange();
    DECLARE_MESSAGE_MAP()
};
