#pragma once

// The picture of the open film, for windows that need its size or one frame of it. User-interface thread only.

#include "engine/foundation/MediaFrame.h"
#include "engine/foundation/StreamInfo.h"
#include "platform/drawing/LtBitmap.h"

namespace Timeline {
class CTimeObject;
}

const OrvanAV::CVideoStreamInfo* GetDocumentVideoStreamInfo(); // null without a film
CSize GetDocumentSquarePixelSize();                            // then 0 x 0

// Makes the sizes and distances in an object, and in all below it, right for a frame; without one, for the film's.
void ScaleSpatial(Timeline::CTimeObject& object, const OrvanAV::CDIBFormat* format = nullptr);

// The frame that is shown at this time, in its full size; null when it cannot be made. Waits for it.
Kernel::CPtr<OrvanAV::CVideoFrame> GrabTimelineFrame(OrvanAV::CTPos time, bool withAlpha, bool squarePixels);
// The same for files; empty when it cannot be made.
OrvanGDI::CLtBitmap GrabTimelinePicture(OrvanAV::CTPos time, bool withAlpha, bool squarePixels);
