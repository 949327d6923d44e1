#pragma once

#include "app/document/Selections.h"

// Has small copies made of the large films among these clips, unless the user wants none.
void RequestProxies(const SourceSelection& clips);
