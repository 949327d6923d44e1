#pragma once

// Times as people read them.

#include "engine/foundation/TimeBase.h"
#include "platform/base/String.h"

namespace OrvanAV {

// Hours, minutes and seconds: "0:01:02.50". With decimals below 0, as many as are needed.
CString FormatTPos(CTPos position, int decimals);

} // namespace OrvanAV
