#pragma once

// Recordings are added to the film's media when their dialog closes. Until then their names stand in the settings: if
// the program or the computer stops, the next start finds them.

#include "platform/base/String.h"

#include <vector>

void NoteRecording(const CString& path);              // that is going on; empty: none is any more
void NoteRecorded(const std::vector<CString>& paths); // those that are complete
void TakeInterruptedRecording();                      // into the open film, and tells the user
