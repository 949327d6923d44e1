// How the film's pictures are described to the render engine.

#include "app/document/DrawObjects.h"

namespace Timeline {

using namespace OrvanAV;

void CVideoObject::RenderVideo(CVideoRenderUser* user) const {
    if (!IsMuted()) {
        PushVideoState(user);
        ComposeVideo(user);
        PopVideoState(user);
    }
}

void CVideoObject::RenderVideoAlone(CVideoRenderUser*, bool, bool) const {}
void CVideoObject::PushVideoState(CVideoRenderUser*) const {}
void CVideoObject::ComposeVideo(CVideoRenderUser*) const {}
void CVideoObject::PopVideoState(CVideoRenderUser*) const {}

void CVideoTrack::PushVideoState(CVideoRenderUser*) const {}
void CVideoTrack::ComposeVideo(CVideoRenderUser*) const {}
void CVideoTrack::PopVideoState(CVideoRenderUser*) const {}

void CVideoSource::PushVideoState(CVideoRenderUser*) const {}
void CVideoSource::PopVideoState(CVideoRenderUser*) const {}

void CVideoFileSource::RenderVideoAlone(CVideoRenderUser*, bool, bool) const {}
void CVideoFileSource::RenderEmbeddedAudio(CAudioRenderUser*) const {}
void CVideoFileSource::PushVideoState(CVideoRenderUser*) const {}
void CVideoFileSource::ComposeVideo(CVideoRenderUser*) const {}
void CVideoFileSource::PopVideoState(CVideoRenderUser*) const {}

void CVideoProcSource::RenderVideoAlone(CVideoRenderUser*, bool, bool) const {}
void CVideoProcSource::PushVideoState(CVideoRenderUser*) const {}
void CVideoProcSource::ComposeVideo(CVideoRenderUser*) const {}
void CVideoProcSource::PopVideoState(CVideoRenderUser*) const {}

void CDrawSource::RenderVideoAlone(CVideoRenderUser*, bool, bool) const {}
void CDrawSource::PushVideoState(CVideoRenderUser*) const {}
void CDrawSource::ComposeVideo(CVideoRenderUser*) const {}
void CDrawSource::PopVideoState(CVideoRenderUser*) const {}

void CDrawObject::PushVideoState(CVideoRenderUser*) const {}
void CDrawObject::PopVideoState(CVideoRenderUser*) const {}

void CTextObject::RenderVideoAlone(CVideoRenderUser*, bool, bool) const {}
void CTextObject::ComposeVideo(CVideoRenderUser*) const {}

} // namespace Timeline
