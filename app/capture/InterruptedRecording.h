#pragma once

// Recordings are in the film's media only when their dialog has closed. So the settings say which there are until then:
// if the program or the computer stops before, the next start finds them.

#include "platform/base/String.h"

#include <vector>

void NoteRecording(const CString& path);              // that is going on; empty: none is any more
void NoteRecorded(const std::vector<CString>& paths); // those that are complete
void TakeInterruptedRecording();                      // into the open film, and tells the user
