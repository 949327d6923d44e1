#pragma once

#include "platform/base/Sync.h"

namespace Story {

// Held by whoever reads or changes texts that several threads can reach.
CCriticalSection& GetLock();

} // namespace Story
