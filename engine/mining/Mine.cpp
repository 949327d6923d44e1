#include "engine/mining/Mine.h"

namespace OrvanAV {
namespace {

// No reader of files yet: every request fails at once.
template<class Target>
void Refuse(const CMineRequest<Target>& request, int& id) {
    static std::atomic<int> lastID;
    id = ++lastID;
    CMineFeedback feedback;
    request.callback(id, request.target, E_FAIL, request.context, &feedback);
}

} // namespace

CMine::CMine() = default;
CMine::~CMine() = default;

void CMine::StartUp() {}
void CMine::Shutdown() {}
void CMine::SetOptions(const CMineOptions& options) {
    m_options = options;
}
void CMine::GetOptions(CMineOptions& options) const {
    options = m_options;
}
void CMine::SetBitmapAllocator(CBitmapAllocator*) {}

void CMine::RequestFormats(const CFormatRequest& request, int& id) {
    Refuse(request, id);
}
void CMine::RequestVideoFrame(const CVideoRequest& request, int& id) {
    Refuse(request, id);
}
void CMine::RequestAudioSamples(const CAudioRequest& request, int& id) {
    Refuse(request, id);
}

Kernel::CPtr<CMediaFileStreamsInfo> CMine::FetchFormats(int) {
    return {};
}
CContextPtr<CVideoFrame> CMine::FetchVideoFrame(int) {
    return {};
}
bool CMine::FetchAudioSamples(int, std::vector<CContextPtr<CAudioFrame>>&) {
    return false;
}

void CMine::RevokeFormatRequest(int) {}
void CMine::RevokeVideoRequest(int) {}
void CMine::RevokeAudioRequest(int) {}
void CMine::SetStreamHints(const CHintsMap&) {}
void CMine::StopMiningFile(const CString&) {}
void CMine::StartMiningFile(const CString&) {}
void CMine::FlushFile(const CString&) {}
void CMine::FlushFormats() {}
void InvalidateCachedFormats(const CString&) {}

} // namespace OrvanAV
