#include "engine/playback/VideoPreviewHolder.h"

#include "engine/playback/RenderEngine.h"
#include "engine/playback/VideoDevice.h"
#include "platform/base/Messages.h"

namespace OrvanAV {

CVideoPreviewHolder::CVideoPreviewHolder() = default;
CVideoPreviewHolder::~CVideoPreviewHolder() = default;

void CVideoPreviewHolder::Init(CRenderEngine* engine, const CPreviewOptions& options) {
    m_engine = engine;
    if (GetVideoWindowHandler() && IsWindow(GetHWND())) {
        SetDisplayWindow(GetHWND());
        m_engine->SetPreviewOptions(options);
    }
}

CVideoWindowHandler* CVideoPreviewHolder::GetVideoWindowHandler() const {
    return m_engine ? m_engine->GetVideoWindowHandler() : nullptr;
}

void CVideoPreviewHolder::SetDisplayWindow(HWND window) {
    if (CVideoWindowHandler* const video = GetVideoWindowHandler()) {
        video->SetDisplayWindow(window);
    }
}

void CVideoPreviewHolder::SetViewTransform(const O2DLtGeneral& view, bool repaint) {
    if (CVideoWindowHandler* const video = GetVideoWindowHandler()) {
        video->SetViewTransform(view, repaint);
    }
}

void CVideoPreviewHolder::OnParentShow(bool shown, UINT) {
    SetDisplayWindow(shown ? GetHWND() : nullptr);
}

void CVideoPreviewHolder::OnParentDestroy() {
    SetDisplayWindow(nullptr);
}

} // namespace OrvanAV
