#pragma once

// What is open when the desktop's session ends comes back with the next start, with its unsaved changes. Nobody is
// asked at either time. (What a crash leaves is the matter of OCAutoSave.)

bool SaveRestartData();    // true: the open film may be closed now without a question
bool RestoreRestartData(); // true when there was one, and it is open
