#pragma once

// What somebody sees whose start takes long: the picture of the about box, and what the program is busy with. Most
// starts are over before anybody could read that, and show nothing.

#include "platform/base/String.h"

void EnableSplash(bool enable);          // off at first, and after the start. Off also closes it
void ShowSplash(const CString& message); // "Opening holiday...". It goes when somebody has to be asked something
