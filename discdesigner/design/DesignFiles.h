#pragma once

#include "platform/base/String.h"

#include <functional>

// The same design, with the user's pictures, films and music where `find` says that each file is now.
CString MoveDesignFiles(const CString& design, const std::function<CString(const CString&)>& find);
