#pragma once

// The keys of commands, as menus and tips name them. Texts of commands and items of menus get theirs as they are
// loaded.

#include "platform/base/String.h"

namespace Resources {
struct Accelerator;
}

// "Ctrl+S", as keyboards of the desktop's language name them: "Strg+S".
CString TranslatedKeys(const CString& english);

CString GetEnglishName(const Resources::Accelerator& key); // "Ctrl+S"

// "Ctrl+S": the first key that a table in the resources has for the command. Empty when there is none.
CString GetKeyName(UINT command);
