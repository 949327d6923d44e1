#pragma once

// Media files that are not where the film has them. The user shows where they are now, in one step that can be undone:
// it may have been the wrong file. What lies in the same folder is found with them.

#include "platform/base/String.h"

namespace Timeline {
class CFileSource;
}

void AskForMissingMedia(); // once for each film that was opened
// One that the user has chosen. It may also be there, but without what its clips show.
void LocateMissingFile(const CString& path);

// Tells the user when the file cannot be read, or has no picture for a clip that shows one, or no sound to be heard.
bool CheckReplacement(Timeline::CFileSource& clip, const CString& path);
