#pragma once

// A recording is in the film's media only when it has ended. So the settings say which one is going on: if the program
// or the computer stops before, the next start finds it.

#include "platform/base/String.h"

void NoteRecording(const CString& path); // empty: none is going on any more
void TakeInterruptedRecording();         // into the open film, and tells the user
