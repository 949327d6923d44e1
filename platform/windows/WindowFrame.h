#pragma once

// Inside the layer: the frames that windows draw themselves. Children may have a border; small floating windows
// (WS_EX_TOOLWINDOW) have a narrow caption of their own. All other frames are the desktop's.

#include "platform/base/Rect.h"

class Window;

inline constexpr UINT WM_NCLBUTTONUP = 0x00A2;

// Is it a small floating window?
bool HasOwnCaption(DWORD style, DWORD extendedStyle);

// On each side.
CRect FrameWidths(const Window& window);

void PaintFrame(Window& window);
int HitTestFrame(const Window& window, const CPoint& screen); // HT

// The left button went down there: moves or sizes the window until it is up again. Escape takes it back.
void PressOnFrame(Window& window, int hit, const CPoint& screen);
void ReleaseOnFrame(const Window& window, int hit);
