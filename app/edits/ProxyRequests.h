#pragma once

#include "app/document/Selections.h"

#include <set>

// Has small copies made of the large films among these clips, unless the user wants none.
void RequestProxies(const SourceSelection& clips);

// Nobody waits any more for those of other files.
void RevokeOtherProxies(const std::set<CString>& files);
