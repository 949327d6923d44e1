#pragma once

#include "platform/base/File.h"

// For files of others, that may lie on a scratched disc or on a network that has gone: all these bytes, or false, and
// never an exception.
bool ReadWhole(CFile& file, void* buffer, std::size_t size);
