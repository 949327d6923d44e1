#include "platform/windows/HotKeyCtrl.h"

#include "platform/windows/ControlsQt.h"
#include "platform/windows/Input.h"
#include "platform/windows/QtKeys.h"

#include <QKeySequence>

CString GetKeyName(WORD key, WORD modifiers) {
    const int qtKey = QtKeyOf(key);
    int combination = qtKey;
    combination |= modifiers & HOTKEYF_SHIFT ? int(Qt::SHIFT) : 0;
    combination |= modifiers & HOTKEYF_CONTROL ? int(Qt::CTRL) : 0;
    combination |= modifiers & HOTKEYF_ALT ? int(Qt::ALT) : 0;
    return qtKey ? FromQt(QKeySequence(combination).toString(QKeySequence::NativeText)) : CString();
}

bool IsExtendedKey(int key) {
    return key == VK_PAUSE || (key >= VK_PRIOR && key <= VK_DOWN) || key == VK_INSERT || key == VK_DELETE ||
           key == VK_DIVIDE;
}

IMPLEMENT_DYNAMIC(CHotKeyCtrl, CEdit)

bool CHotKeyCtrl::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) {
    return CEdit::Create(style | ES_READONLY, rect, parent, id);
}

void CHotKeyCtrl::SetHotKey(WORD key, WORD modifiers) {
    m_key = key;
    m_modifiers = modifiers;
    SetWindowText(GetKeyName(key, modifiers));
}

void CHotKeyCtrl::GetHotKey(WORD& key, WORD& modifiers) const {
    key = m_key;
    modifiers = m_modifiers;
}

bool CHotKeyCtrl::Accepts(WORD key) const {
    constexpr int Others[] = {VK_BACK, VK_TAB, VK_RETURN, VK_ESCAPE, VK_SPACE, VK_DELETE};
    return !std::ranges::count(Others, key);
}

bool CHotKeyCtrl::PreTranslateMessage(MSG* message) {
    const auto key = static_cast<WORD>(message->wParam);
    const bool isPressed = message->message == WM_KEYDOWN || message->message == WM_SYSKEYDOWN;
    const bool isModifier = key == VK_SHIFT || key == VK_CONTROL || key == VK_MENU;
    if (!isPressed || isModifier || !Accepts(key)) {
        return CEdit::PreTranslateMessage(message);
    }
    const auto isHeld = [](int modifier) { return GetKeyState(modifier) < 0; };
    SetHotKey(key, (isHeld(VK_SHIFT) ? HOTKEYF_SHIFT : 0) | (isHeld(VK_CONTROL) ? HOTKEYF_CONTROL : 0) |
                       (isHeld(VK_MENU) ? HOTKEYF_ALT : 0) | (message->lParam & 1 << 24 ? HOTKEYF_EXT : 0));
    OnPressed(key);
    return true;
}
