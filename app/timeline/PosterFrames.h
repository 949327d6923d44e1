#pragma once

// Frames along a clip, spread evenly over the part that it plays, or over its whole file.

#include "app/timeline/MediaDisplay.h"

#include <memory>

namespace OrvanAV {
class CPosterServer;
class CRenderEngine;
class CVideoStreamInfo;
} // namespace OrvanAV

namespace TimelineUI {

OrvanAV::CPosterServer* GetPosterServer(const OrvanAV::CRenderEngine& engine); // for the clips of the film
// Of a clip as a little film of its own: at the rate of the film, and in the shape of its file if it has one.
OrvanAV::CVideoStreamInfo GetPosterFormat(const Timeline::CSource& clip);

std::unique_ptr<MediaDisplay> CreatePosterFrames(BaseTimelineControl& control, const Timeline::CSource& clip,
                                                 MediaDisplay::Extent extent);

} // namespace TimelineUI
