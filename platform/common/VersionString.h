#pragma once

// What the program says of itself, and texts that name it by placeholders: "%=ProductName% %=FileVersion%".

#include "platform/base/String.h"

class OCVersionString {
public:
    // Other percent signs stay, for formatting afterwards.
    static CString Expand(const CString& text);
};
