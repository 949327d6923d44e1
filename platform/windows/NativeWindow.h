#pragma once

// For libraries that draw into a window by themselves.

#include <cstdint>

class CWnd;

// The X11 window of a top-level window; 0 where the desktop has none that others could draw into.
std::uintptr_t GetNativeWindow(const CWnd& window);
