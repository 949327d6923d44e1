#include "app/document/FilmPicture.h"

#include "app/document/Envelope.h"
#include "app/document/KestravaDoc.h"
#include "app/document/VideoObjects.h"
#include "app/document/Visitor.h"
#include "engine/foundation/PictureUtilities.h"
#include "engine/playback/RenderEngine.h"
#include "engine/servers/PosterServer.h"
#include "platform/common/KnownFiles.h"

using namespace OrvanAV;
using namespace Timeline;

namespace {

constexpr UINT PosterServerOfTheTimeline = 1;

const CVideoMaster* GetVideoMaster() {
    CKestravaDoc* const document = GetOpenDocument();
    return document && document->GetTimeline() ? document->GetTimeline()->GetVideoMaster() : nullptr;
}

} // namespace

const CVideoStreamInfo* GetDocumentVideoStreamInfo() {
    const CVideoMaster* const master = GetVideoMaster();
    return master ? master->GetStreamInfo() : nullptr;
}

CSize GetDocumentSquarePixelSize() {
    const CVideoStreamInfo* const stream = GetDocumentVideoStreamInfo();
    return stream ? stream->GetDIBFormat().GetSquarePixelSize() : CSize();
}

void ScaleSpatial(CTimeObject& object, const CDIBFormat* format) {
    struct Scaler : CEnvelopeTraverser {
        explicit Scaler(const CDIBFormat& format) : format(format) {}
        Visit_Result VisitKeyframeEnvelope(CKeyframeEnvelope* envelope) override {
            envelope->SetSpatialScale(GetScaleForVideoFormat(envelope->GetReferenceFormat(), format));
            return Visit_Continue;
        }
        const CDIBFormat& format;
    };
    if (const CDIBFormat* const frame = format ? format : GetProjectVideoFormat()) {
        Scaler(*frame).Traverse(&object);
    }
}

Visit_Result SpatialScaler::VisitKeyframeEnvelope(CKeyframeEnvelope* envelope) {
    envelope->MultiplyScale(m_factor);
    return Visit_Continue;
}

Kernel::CPtr<CVideoFrame> GrabTimelineFrame(CTPos time, bool withAlpha, bool squarePixels) {
    const CVideoMaster* const master = GetVideoMaster();
    CRenderEngine* const engine = master ? GetOpenDocument()->GetRenderEngine() : nullptr;
    if (!engine) {
        return {};
    }
    CVideoStreamInfo stream = *master->GetStreamInfo();
    CDIBFormat& picture = stream.GetDIBFormat();
    if (squarePixels) {
        picture.SetFrameSize(picture.GetSquarePixelSize());
        picture.SetPixelAspectRatio(1);
    }
    picture.SetPixelFormat(withAlpha ? PixelFormat::Bgra32 : PixelFormat::Bgr24);
    PosterFormat format{time, picture.GetFrameSize()};
    format.time.SetFromStandardRate(stream.GetFrameRate());
    format.usesPixelAspect = squarePixels;
    format.useProxies = false;

    CPosterServer& server = *engine->GetPosterServer(PosterServerOfTheTimeline);
    CVideoRenderUser* const film = server.GetVideoRenderUser();
    master->RenderVideo(film);
    Kernel::CPtr<CVideoFrame> frame;
    const CPosterServer::Result result = server.OrderNow(frame, *film, stream, format, false);
    server.ReleaseVideoRenderUser(film);
    // A damaged clip has no more than that, but a drive that sleeps will answer again.
    const bool isAsleep = result == CPosterServer::Result_Incomplete && KnownFiles::IsAnySilent();
    return result != CPosterServer::Result_None && !isAsleep ? frame : nullptr;
}

OrvanGDI::CLtBitmap GrabTimelinePicture(CTPos time, bool withAlpha, bool squarePixels) {
    const Kernel::CPtr<CVideoFrame> frame = GrabTimelineFrame(time, withAlpha, squarePixels);
    if (!frame || !frame->GetBitmap() || frame->GetValidRect().IsRectEmpty()) {
        return {};
    }
    const CRect part = frame->GetValidRect();
    OrvanGDI::CLtBitmap picture(part.Width(), part.Height(), withAlpha ? 32 : 24);
    picture.BitBlt(0, 0, part.Width(), part.Height(), *frame->GetBitmap(), part.left, part.top);
    return picture;
}
