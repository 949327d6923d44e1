#include "platform/windows/NativeWindow.h"

#include "platform/windows/WindowTable.h"

#include <QGuiApplication>

std::uintptr_t GetNativeWindow(const CWnd& window) {
    const Window* const found = Window::Find(window.m_hWnd);
    return found && found->widget && QGuiApplication::platformName() == "xcb" ? found->widget->winId() : 0;
}
