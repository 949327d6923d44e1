#pragma once

// Tables of keys that stand for commands.

#include "platform/base/Resources.h"

// A table lives until DestroyAcceleratorTable.
HACCEL LoadAccelerators(UINT id); // of the resources; null when there is no such table
HACCEL CreateAcceleratorTable(std::span<const Resources::Accelerator> keys);
void DestroyAcceleratorTable(HACCEL table);

// True when the message is a key of the table. Then its command has been sent to the window; if the command's update
// handler disables it, nothing else happened.
bool TranslateAccelerator(HWND window, HACCEL table, const MSG* message);
