// What media files hold, and who may read them: asked of the engine's mine.

#include "engine/foundation/RefEvent.h"
#include "engine/mining/LateFiles.h"
#include "engine/mining/Mine.h"
#include "engine/playback/ManufactureThread.h"
#include "engine/playback/RenderEngine.h"
#include "platform/base/Messages.h"
#include "platform/windows/Wnd.h"

namespace OrvanAV {

namespace {

struct RefNotifyMsg : Kernel::CRefCount {
    RefNotifyMsg(HWND window, UINT message) : window(window), message(message) {}
    const HWND window;
    const UINT message;
};

} // namespace

bool CRenderEngine::GetFileFormats(Kernel::CPtr<CMediaFileStreamsInfo>& streams, const CString& path,
                                   int milliseconds) {
    return LateFiles::GetFormats(*m_mine, path, milliseconds, streams);
}

int CRenderEngine::RequestFileFormats(const CString& path, CWnd* window, UINT message) {
    const Kernel::CPtr<RefNotifyMsg> notify(new RefNotifyMsg(window ? window->GetSafeHwnd() : nullptr, message));
    const MineCallback post = [](int id, const CMineRequestTarget&, HRESULT result, void* context, CMineFeedback*) {
        const Kernel::CPtr<RefNotifyMsg> notify = Receive<RefNotifyMsg>(context);
        PostMessage(notify->window, notify->message, static_cast<WPARAM>(id), result);
    };
    int id = 0;
    m_mine->RequestFormats({CFormatRequestTarget(path), post, GiveTo(notify)}, id);
    return id;
}

void CRenderEngine::RevokeFormatRequest(int request) {
    m_mine->RevokeFormatRequest(request);
}

bool CRenderEngine::FetchFileFormats(Kernel::CPtr<CMediaFileStreamsInfo>& streams, int request) {
    const Kernel::CPtr<CMediaFileStreamsInfo> fetched = m_mine->FetchFormats(request);
    if (fetched) {
        streams = fetched;
    }
    return fetched != nullptr;
}

void CRenderEngine::SetMineOptions(const CMineOptions& options) {
    m_mine->SetOptions(options);
}

void CRenderEngine::GetMineOptions(CMineOptions& options) const {
    m_mine->GetOptions(options);
}

void CRenderEngine::StopMiningFile(const CString& path) {
    m_mine->StopMiningFile(path);
}

void CRenderEngine::StartMiningFile(const CString& path) {
    m_mine->StartMiningFile(path);
}

void CRenderEngine::FlushFile(const CString& path) {
    m_mine->FlushFile(path);
    for (CManufactureThread* const maker : GetMakers()) {
        maker->ForgetFiles();
    }
}

void CRenderEngine::FlushFormats() {
    m_mine->FlushFormats();
}

void CRenderEngine::FlushMine() {
    m_mine->Shutdown();
    m_mine->StartUp();
}

} // namespace OrvanAV
