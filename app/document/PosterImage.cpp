#include "app/document/PosterImage.h"

#include "app/document/KestravaDoc.h"
#include "app/document/Media.h"
#include "engine/description/RenderUsers.h"
#include "engine/foundation/PictureUtilities.h"
#include "engine/parameters/MotionParams.h"
#include "engine/playback/RenderEngine.h"
#include "platform/base/Messages.h"

using namespace OrvanAV;
using namespace Timeline;

namespace {

// As it is seen: upright, and in the steps of the film that it is in.
CVideoStreamInfo DescribePoster(CVideoStreamInfo stream, double frameRate, bool alpha) {
    stream.GetDIBFormat().SetPixelAspectRatio(LookupPAR(stream.GetDIBFormat().GetPixelAspectRatio()));
    stream = MakeUpright(stream);
    if (alpha) {
        stream.GetDIBFormat().SetPixelFormat(PixelFormat::Bgra32);
    }
    stream.SetFrameRate(frameRate);
    stream.SetInterlacingType(Interlace_None);
    return stream;
}

} // namespace

PosterImage::PosterImage(int serverIndex, LPARAM cookie)
    : m_server(GetRenderEngine() ? GetRenderEngine()->GetPosterServer(static_cast<UINT>(serverIndex)) : nullptr),
      m_cookie(cookie ? cookie : reinterpret_cast<LPARAM>(this)) {}

void PosterImage::Request(const CVideoObject* object, CTPos position, bool alpha, bool withEffects, bool withEnvelopes,
                          const O2DLtPlanar* transform) {
    DropRequest();
    const CTimeObject* const node = object ? object->GetTimeObject() : nullptr;
    const CVideoStreamInfo* const film = node && node->GetParent() ? GetOutermostVideoStreamInfo(*node) : nullptr;
    if (!film || !m_server) {
        m_last = {};
        return;
    }
    const CVideoStreamInfo stream = DescribePoster(*node->GetVideoStreamInfo(), film->GetFrameRate(), alpha);
    m_format = stream.GetDIBFormat();
    m_blend = alpha;

    m_description = m_server->GetVideoRenderUser();
    if (transform) {
        const Kernel::CPtr<CMotionParams> motion = new CMotionParams;
        motion->SetComposed(*transform, {}, m_format, CMotionParams::NoRotation);
        CParamsEnvelope<CMotionParams, CParamsTarget> envelope(motion);
        C1DKeyVal<Kernel::CPtr<CMotionParams>> key;
        key.value = motion;
        envelope.AddKey(key);
        m_description->PushMotionEnvelope(&envelope);
    }
    object->RenderVideoAlone(m_description, withEffects, withEnvelopes);
    if (transform) {
        m_description->PopMotionEnvelope();
    }

    CTPos frame(node->GetTimelineXForm().ApplyTo(position, Round_HalfUp).GetSamples() -
                node->GetTimelineRange().GetLeft().GetSamples());
    frame.SetFromStandardRate(film->GetFrameRate());
    m_request = std::make_unique<CVRUPosterRequest>(m_server, m_description, stream, frame);
    m_request->SetWantNearFrames(!alpha); // what lies over another picture must be of its time
}

bool PosterImage::Draw(CDC& dc, const CRect& target, const CWnd& notified, bool exactSize, const CRect* clip) {
    const CRect part = clip ? target & *clip : target;
    if (!m_request || part.IsRectEmpty()) {
        return false;
    }
    // The target may have the shape of the picture, or that of its pixels.
    const double width = static_cast<double>(target.Width()) * m_format.GetHeight() / target.Height();
    const bool squarePixels = std::abs(width - m_format.GetSquareWidth()) <= std::abs(width - m_format.GetWidth());
    const CRect wanted = part - target.TopLeft();
    if (const auto frame =
            m_request->Order(target.Size(), m_cookie, &notified, squarePixels, exactSize, clip ? &wanted : nullptr)) {
        m_last = {frame, part, target};
    } else if (m_request->IsBroken()) {
        m_last = {};
    }
    if (!m_last.frame) {
        return false;
    }
    const CRect place = MapPart(m_last.part, m_last.whole, target);
    if (m_blend) {
        m_last.frame->BlendToDevice(dc, place);
    } else {
        m_last.frame->PaintToDevice(dc, place, false);
    }
    return true;
}

bool PosterImage::OnPosterNotify(LPARAM cookie) {
    if (cookie != m_cookie || !m_request) {
        return false;
    }
    ReplyMessage(0);
    m_request->OnReceived();
    return true;
}

void PosterImage::Revoke() {
    if (m_request) {
        m_request->Revoke();
    }
}

void PosterImage::Clear() {
    if (m_request) {
        m_request->Clear();
    }
    m_last = {};
}

void PosterImage::Release() {
    DropRequest();
    m_last = {};
}

void PosterImage::DropRequest() {
    m_request.reset();
    if (m_description) {
        m_server->ReleaseVideoRenderUser(std::exchange(m_description, nullptr));
    }
}
