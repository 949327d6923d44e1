#pragma once

// Frames along a clip, spread evenly from its first to its last: those that it plays, or those of its whole file.

#include "app/timeline/MediaDisplay.h"

#include <memory>

namespace TimelineUI {

std::unique_ptr<MediaDisplay> CreatePosterFrames(BaseTimelineControl& control, const Timeline::CSource& clip,
                                                 MediaDisplay::Extent extent);

} // namespace TimelineUI
