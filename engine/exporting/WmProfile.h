#pragma once

// What a Windows Media file contains, as the XML text that templates and films keep.

#include "platform/base/Rect.h"
#include "platform/base/String.h"

namespace OrvanAV {

struct WmProfile {
    int videoBitRate = 0; // 0: no pictures
    CSize size = {};
    double frameRate = 0;
    int audioBitRate = 0; // 0: no sound
    int sampleRate = 0;
    int channelCount = 0;

    CString ToXml() const;
    bool FromXml(const CString& xml); // false when there is no stream in it
};

} // namespace OrvanAV
