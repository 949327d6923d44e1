#pragma once

// For libraries that draw into a window by themselves.

#include <cstdint>

class CWnd;

// The X11 window of a top-level window; 0 where the desktop has none that others could draw into.
std::uintptr_t GetNativeWindow(const CWnd& window);

// X11 gives keys to what lies under the mouse, and so to a library's own window inside of ours. From now on ours gets
// those that play a film or undo a step: the space bar, function keys, and Ctrl with most letters. All others are left
// to the library, which may have fields to type in, and to copy from.
void KeepShortcuts(const CWnd& window);
