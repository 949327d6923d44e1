#pragma once

// What the user is told of the start: in one message, once the main window is there and no dialog is open before it.

#include "platform/base/String.h"

void TellWhenReady(const CString& warning);
// That a file of the settings was damaged, and where it is kept; nothing without such a place.
void TellOfDamage(const CString& what, const CString& setAside);

// Keeps a file that cannot be read as "NAME.damaged", before a new one takes its place. Answers where; empty when there
// is none, or nothing in it.
CString SetAside(const CString& path);
