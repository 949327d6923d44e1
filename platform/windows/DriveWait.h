#pragma once

// What a drive may hold up, for the user-interface thread.

#include "platform/base/String.h"

#include <functional>

// True when the drive of this path does not answer, which the user is told then: one of the Texts, with the file's
// name.
bool IsOnSilentDrive(const CString& path, UINT text);

// Another thread does the work; what that throws is thrown here. When that takes longer than a moment, `onDelay` is
// called, and a box says why and lets the user stop waiting. False: he has. The work may go on even then, so it uses
// only what it holds itself.
bool WaitForDrive(std::function<void()> work, const CString& why, const std::function<void()>& onDelay = {});
