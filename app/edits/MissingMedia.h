#pragma once

// Media files that are not where the film has them. The user shows where they are now, in one step that can be undone:
// it may have been the wrong file. What lies in the same folder is found with them.

#include "platform/base/String.h"

void AskForMissingMedia();                   // once for each film that was opened
void LocateMissingFile(const CString& path); // which the user has chosen
