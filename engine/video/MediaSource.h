#pragma once

#include "engine/foundation/StreamInfo.h"
#include "platform/geometry/DblRect.h"

namespace OrvanAV {

class CVideoRequestTarget;

// Which picture of which file, and how it is read.
struct MediaSource {
    CString fileName;
    int stream = 0;
    int frame = 0;  // by its number; negative: by its time
    CTPos time = 0; // from the start of the stream
    CVideoStreamInfo format;
    O2DDblRect crop{0, 0, 1, 1}; // what is shown, as fractions of the picture
    std::uint32_t tag = 0;       // see CVideoRequest
    bool inOrder = false;        // see CVideoRequest
    bool forward = true;         // the direction of playing
    bool isNative = false;       // wanted as it is decoded

    CVideoRequestTarget GetRequestTarget() const;
    friend bool operator==(const MediaSource&, const MediaSource&) = default;
};

} // namespace OrvanAV
