#pragma once

// What a drive may hold up, for the user-interface thread.

#include "platform/base/String.h"

#include <functional>

// Another thread does the work. When that takes longer than a moment, `onDelay` is called, and a box says why and lets
// the user stop waiting. False: he has. The work may go on even then, so it uses only what it holds itself.
bool WaitForDrive(std::function<void()> work, const CString& why, const std::function<void()>& onDelay = {});
