#pragma once

// How the sound server takes in a microphone: as the desktop's own mixer shows it, and for all programs. The server
// keeps it for each of them.

#include "platform/base/String.h"

#include <optional>
#include <vector>

// How strongly, from 0 to 1. One that the desktop has muted is at 0, and is heard again when it gets another level.
std::optional<double> GetInputLevel(const CString& microphone); // none: it cannot be told or changed
bool SetInputLevel(const CString& microphone, double level);

CString GetInputFormat(const CString& microphone); // as it delivers sound: "PCM 48000Hz, 16 bit, 2 channels"

// Sound cards have several sockets and record one of them: "Microphone", "Line In".
struct InputLines {
    std::vector<CString> all = {}; // empty when there is no choice
    CString chosen = {};
};
InputLines GetInputLines(const CString& microphone);
bool SetInputLine(const CString& microphone, const CString& line);
