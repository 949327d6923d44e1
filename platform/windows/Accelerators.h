#pragma once

// Tables of keys that stand for commands.

#include "platform/base/Resources.h"

HACCEL LoadAccelerators(UINT id); // null when there is no such table
// A table made by the program, until DestroyAcceleratorTable.
HACCEL CreateAcceleratorTable(std::span<const Resources::Accelerator> keys);
void DestroyAcceleratorTable(HACCEL table);

// True when the message is a key of the table. Its command has been sent to the window then, and is done, unless its
// update handler disables it.
bool TranslateAccelerator(HWND window, HACCEL table, const MSG* message);
