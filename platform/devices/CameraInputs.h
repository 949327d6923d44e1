#pragma once

// Capture cards have several sockets and record one of them. The driver is asked for that without the library that
// records, since the choice holds from one recording to the next.

#include "platform/devices/GstPointers.h"

std::vector<CString> GetCameraInputs(GstDevice* camera); // empty when there is no choice
bool SetCameraInput(GstDevice* camera, const CString& input);
