#pragma once

// The picture of the open film, for windows that need its size or one frame of it. User-interface thread only.

#include "app/document/Visitor.h"
#include "engine/foundation/MediaFrame.h"
#include "engine/foundation/StreamInfo.h"
#include "platform/drawing/LtBitmap.h"

const OrvanAV::CVideoStreamInfo* GetDocumentVideoStreamInfo(); // null without a film
CSize GetDocumentSquarePixelSize();                            // then 0 x 0

// Makes the sizes and distances in an object, and in all below it, right for a frame; without one, for the film's.
void ScaleSpatial(Timeline::CTimeObject& object, const OrvanAV::CDIBFormat* format = nullptr);
// Multiplies the same values by a factor, in all objects that it visits.
class SpatialScaler : public Timeline::CEnvelopeTraverser {
public:
    explicit SpatialScaler(double factor) : m_factor(factor) {}
    using CEnvelopeTraverser::VisitKeyframeEnvelope;
    Timeline::Visit_Result VisitKeyframeEnvelope(Timeline::CKeyframeEnvelope* envelope) override;

private:
    const double m_factor;
};

// The frame that is shown at this time, in its full size; null when it cannot be made. Waits for it.
Kernel::CPtr<OrvanAV::CVideoFrame> GrabTimelineFrame(OrvanAV::CTPos time, bool withAlpha, bool squarePixels);
// The same for files; empty when it cannot be made.
OrvanGDI::CLtBitmap GrabTimelinePicture(OrvanAV::CTPos time, bool withAlpha, bool squarePixels);
