#pragma once

// Copies media from a memory card, a camera or a phone to this computer: first the device is chosen, then the media.

#include "platform/base/String.h"

#include <vector>

// The copies that shall go to the media pane. Nothing: the wizard was left, or the user only wanted to copy.
std::vector<CString> RunRemovableDeviceImport();
