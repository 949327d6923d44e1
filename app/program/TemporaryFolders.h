#pragma once

#include "platform/base/String.h"

void AddTempFolder(const CString& folder); // with all that is in it, it is deleted when the program ends
