#include "platform/windows/NativeWindow.h"

#include "platform/windows/WindowTable.h"

#include <QGuiApplication>
#include <cstdlib>
#include <memory>
#include <xcb/xcb.h>

std::uintptr_t GetNativeWindow(const CWnd& window) {
    const Window* const found = Window::Find(window.m_hWnd);
    return found && found->widget && QGuiApplication::platformName() == "xcb" ? found->widget->winId() : 0;
}

void KeepShortcuts(const CWnd& window) {
    const auto* const desktop = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    const auto native = static_cast<xcb_window_t>(GetNativeWindow(window));
    if (!desktop || !native) {
        return;
    }
    constexpr xcb_keysym_t Space = 0x20, LetterA = 0x61, LetterZ = 0x7A, FunctionKey1 = 0xFFBE, FunctionKey12 = 0xFFC9;
    const auto isKept = [](xcb_keysym_t key, bool withCtrl) {
        const bool forText = key == 'a' || key == 'c' || key == 'v' || key == 'x';
        return withCtrl ? key >= LetterA && key <= LetterZ && !forText
                        : key == Space || (key >= FunctionKey1 && key <= FunctionKey12);
    };
    xcb_connection_t* const display = desktop->connection();
    const xcb_setup_t& keyboard = *xcb_get_setup(display);
    const auto count = static_cast<std::uint8_t>(keyboard.max_keycode - keyboard.min_keycode + 1);
    const std::unique_ptr<xcb_get_keyboard_mapping_reply_t, decltype(&std::free)> keys(
        xcb_get_keyboard_mapping_reply(display, xcb_get_keyboard_mapping(display, keyboard.min_keycode, count),
                                       nullptr),
        std::free);
    for (int i = 0; keys && i < count; ++i) {
        const xcb_keysym_t key = xcb_get_keyboard_mapping_keysyms(keys.get())[i * keys->keysyms_per_keycode];
        for (const int modifiers : {0, int{XCB_MOD_MASK_CONTROL}, XCB_MOD_MASK_CONTROL | XCB_MOD_MASK_SHIFT}) {
            for (const int locks :
                 {0, int{XCB_MOD_MASK_LOCK}, int{XCB_MOD_MASK_2}, XCB_MOD_MASK_LOCK | XCB_MOD_MASK_2}) {
                if (isKept(key, modifiers != 0)) {
                    xcb_grab_key(display, false, native, static_cast<std::uint16_t>(modifiers | locks),
                                 static_cast<xcb_keycode_t>(keyboard.min_keycode + i), XCB_GRAB_MODE_ASYNC,
                                 XCB_GRAB_MODE_ASYNC);
                }
            }
        }
    }
    xcb_flush(display);
}
