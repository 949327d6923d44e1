#pragma once

// For tests: uses the program's windows as a person would, with the events that the desktop would send. Every function
// returns when all that followed from it has been handled.

#include "platform/base/Rect.h"
#include "platform/base/WindowMessages.h"

#include <functional>

class CWnd;

namespace TestInput {

// Connects the test program to the desktop (an invisible one, where ctest runs it). Call it first; again does nothing.
void Start();

void HandleMessages(int milliseconds = 0); // until nothing is left to do, and at least so long

// Places are on the screen; buttons are VK_LBUTTON, VK_RBUTTON or VK_MBUTTON.
void Move(const CPoint& to);
void Press(int button = VK_LBUTTON);
void Release(int button = VK_LBUTTON);
void Click(const CPoint& at, int button = VK_LBUTTON);
void Click(const CWnd& window, int button = VK_LBUTTON); // its middle
void DoubleClick(const CPoint& at);
void Wheel(int notches); // away from the person: positive

// A key with the modifiers (VK_SHIFT ...) that are held meanwhile.
void Key(int key, std::initializer_list<int> modifiers = {});
void Hold(int modifier, bool down = true); // for the mouse and all keys, until it is let go
void Type(const char* text);
void Compose(const char* text); // as an input method does: it is not finished yet

// All that `input` does arrives before the program handles any of it, as on a busy machine.
void Together(const std::function<void()>& input);

} // namespace TestInput
