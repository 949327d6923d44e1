#pragma once

// Handing things to other programs, through the desktop.

#include "platform/base/String.h"

// With the program that the user has chosen for it: a file, a folder, or a link. False when there is none.
bool ShellOpen(const CString& target);

void ShellShowInFolder(const CString& file); // the file manager, with the file marked
