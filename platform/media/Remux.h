#pragma once

// Puts the pictures and the sound of a file into a file of another kind, as they are: nothing is decoded.

#include "platform/base/String.h"

#include <atomic>
#include <functional>

// The container is named as the system's media library does: "mpegts", "vob". What is at `to` stays until the new file
// is complete. `progress` gets the part that is done, from 0 to 1. Answers why it failed, to be shown; empty when it is
// done, or `stop` was set.
CString Remux(const CString& from, const CString& to, const char* container, const std::atomic<bool>& stop,
              const std::function<void(double)>& progress);
