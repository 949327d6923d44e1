#pragma once

// How strongly the sound server takes in a microphone, from 0 to 1: as the desktop's own mixer shows it, and for all
// programs.

#include "platform/base/String.h"

#include <optional>

std::optional<double> GetInputLevel(const CString& microphone); // none: it cannot be told or changed
bool SetInputLevel(const CString& microphone, double level);
