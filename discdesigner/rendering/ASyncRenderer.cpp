#include "discdesigner/rendering/ASyncRenderer.h"

#include "platform/base/Messages.h"

#include <omp.h>

bool ASyncRendererRequest::Render(HANDLE stop) {
    m_info.stop = stop;
    m_picture = RenderPage(m_objects, m_info);
    return m_picture != nullptr;
}

ASyncRenderer::ASyncRenderer() {
    SetThreadPriority(THREAD_PRIORITY_BELOW_NORMAL);
}

ASyncRenderer::~ASyncRenderer() {
    Abort();
    WaitUntilFinished();
}

void ASyncRenderer::Remove(std::vector<Request>& requests, int id) {
    std::erase_if(requests, [id](const Request& request) { return request->GetID() == id; });
}

void ASyncRenderer::AddRequest(Request request) {
    const std::lock_guard lock(m_lock);
    Remove(m_pending, request->GetID());
    m_pending.push_back(std::move(request));
    m_hasWork.SetEvent();
}

ASyncRenderer::Request ASyncRenderer::GetCompletedRequest(int id) {
    const std::lock_guard lock(m_lock);
    const auto found = std::ranges::find(m_completed, id, [](const Request& request) { return request->GetID(); });
    if (found == m_completed.end()) {
        return nullptr;
    }
    Request request = std::move(*found);
    m_completed.erase(found);
    return request;
}

void ASyncRenderer::RemoveRequests(int id) {
    const std::lock_guard lock(m_lock);
    Remove(m_pending, id);
    Remove(m_completed, id);
    if (m_current == id) {
        m_current.reset();
    }
}

void ASyncRenderer::PrioritiseRequests(const std::vector<int>& ids) {
    const std::lock_guard lock(m_lock);
    std::ranges::stable_partition(
        m_pending, [&](const Request& request) { return std::ranges::find(ids, request->GetID()) != ids.end(); });
}

ASyncRenderer::Request ASyncRenderer::TakeNext() {
    const std::lock_guard lock(m_lock);
    if (m_pending.empty()) {
        return nullptr;
    }
    Request request = std::move(m_pending.front());
    m_pending.erase(m_pending.begin());
    m_current = request->GetID();
    return request;
}

void ASyncRenderer::Go() {
    omp_set_num_threads(2); // the film may be playing
    while (!IsAborted()) {
        Request request = TakeNext();
        if (!request) {
            WaitForSingleObject(m_hasWork, INFINITE);
            continue;
        }
        const int id = request->GetID();
        const bool drawn = request->Render(GetExitEvent());
        {
            const std::lock_guard lock(m_lock);
            if (!m_current) {
                continue; // not wanted any more
            }
            if (drawn) {
                Remove(m_completed, id); // an older picture
                m_completed.push_back(std::move(request));
            }
        }
        PostMessage(m_owner, Rendered, drawn, id);
    }
}
