#include "engine/mining/Mine.h"

namespace OrvanAV {

// No reader of files yet: every request fails at once.
void CMine::RequestVideoFrame(const CVideoRequest& request, int& id) {
    static std::atomic<int> lastID;
    id = ++lastID;
    CMineFeedback feedback;
    request.callback(id, request.target, E_FAIL, request.context, &feedback);
}

CContextPtr<CVideoFrame> CMine::FetchVideoFrame(int) {
    return {};
}

void CMine::RevokeVideoRequest(int) {}
void CMine::SetStreamHints(const CHintsMap&) {}

} // namespace OrvanAV
