#pragma once

#include "engine/foundation/TimeBase.h"
#include "platform/base/Rect.h"

namespace OrvanAV {

// What a poster shall show, and how large.
struct PosterFormat {
    CTPos time;  // in the units of the stream: frames, or ticks at a variable rate
    CSize box{}; // the picture keeps its shape in it
    bool usesPixelAspect = true;
    bool useProxies = true;
    bool isExactSize = false; // of a film: the box may be larger than the film's own frame
    CRect clip{};             // of a film: only this part of the poster; empty: all of it
    std::uint32_t reader = 0; // whose decoders are used: pictures in a row come fastest from the same one
};

} // namespace OrvanAV
