#pragma once

// Work that a drive may hold up, on a thread of its own.

#include <functional>

// Waits for the work, and throws what that throws. Ten times a second `goesOn` is asked, with the milliseconds so far.
// False when that has given up: the work may still go on, so it uses only what it holds itself, and is deleted on its
// thread.
bool DoForDrive(std::function<void()> work, const std::function<bool(int waited)>& goesOn);
