#include "ui/controls/RichEditCtrl.h"

bool KVRichEditCtrl::IsEffectOn(DWORD effect) const {
    CHARFORMAT format;
    GetSelectionCharFormat(format);
    return format.dwMask & format.dwEffects & effect;
}

void KVRichEditCtrl::ToggleEffect(DWORD effect) {
    SetSelectionCharFormat({effect, IsEffectOn(effect) ? 0 : effect});
}

bool KVRichEditCtrl::PreTranslateMessage(MSG* message) {
    return (message->message == WM_KEYDOWN && message->wParam == VK_ESCAPE) ||
           CRichEditCtrl::PreTranslateMessage(message);
}
