#pragma once

#include "platform/base/String.h"

namespace OrvanAV {

// What the name of a file says of its kind. Letter case does not matter.
struct MpegMiningOptions {
    static bool IsMpeg(const CString& path, bool includeAvchd);
    static bool IsMp4(const CString& path);
};

} // namespace OrvanAV
