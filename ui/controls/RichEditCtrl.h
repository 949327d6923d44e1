#pragma once

#include "platform/windows/RichEdit.h"

// In a dialog: Escape does not close it while one writes here. Effects are CFE_BOLD, CFE_ITALIC and CFE_UNDERLINE.
class KVRichEditCtrl : public CRichEditCtrl {
public:
    bool IsEffectOn(DWORD effect) const; // for all that is selected
    void ToggleEffect(DWORD effect);
    bool PreTranslateMessage(MSG* message) override;
};
