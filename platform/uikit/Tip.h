#pragma once

// The two places where a control explains itself: a tip beside the pointer, and the status bar of its frame.

#include "platform/base/String.h"

class CWnd;

void ShowTip(const CString& text);     // below the pointer, instead of the one before; empty: none
void ShowTipSoon(const CString& text); // when the pointer rests; at once if another was there
void HideTip();

void ShowPrompt(const CWnd& window, const CString& text); // empty: what the bar shows when nothing happens

// A command's text is "prompt\ntip".
CString PromptOf(const CString& text);
CString TipOf(const CString& text);
