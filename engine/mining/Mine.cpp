#include "engine/mining/Mine.h"

#include "engine/mining/FormatCache.h"
#include "engine/mining/MineThread.h"

#include <algorithm>

namespace OrvanAV {
namespace {

// The blocks that hold a range of samples.
std::vector<CAudioRequestTarget> CutIntoBlocks(const CAudioRequestTarget& target) {
    const CPCMFormat& format = target.GetStreamInfo().GetPCMFormat();
    const std::int64_t samples =
        AudioBlockBytes() * 8 / std::max(format.GetChannelCount() * format.GetBitsPerSample(), 1);
    std::vector<CAudioRequestTarget> blocks;
    std::int64_t start = std::max<std::int64_t>(target.GetRange().GetLeft().GetSamples(), 0) / samples * samples;
    for (; start < target.GetRange().GetRight().GetSamples(); start += samples) {
        blocks.push_back(target);
        blocks.back().SetRange(CTRange(start, start + samples));
    }
    return blocks;
}

// Pictures that have no pixels yet come in a frame of the caller's own, which may then be changed in place.
CContextPtr<CVideoFrame> GiveOut(CVideoFrame* frame) {
    return frame->GetBitmap()->GetPicture() ? frame->Clone() : frame;
}

} // namespace

CMine::CMine() : m_allocator(std::make_unique<CBitmapAllocator>()) {}
CMine::~CMine() {
    CMine::Shutdown();
}

void CMine::StartUp() {
    const std::lock_guard lock(m_lock);
    if (!m_thread) {
        m_thread = std::make_shared<CMineThread>(*m_allocator);
        m_thread->GetProvider().SetOptions(m_options);
        m_thread->Start();
    }
}
void CMine::Shutdown() {
    std::shared_ptr<CMineThread> thread;
    {
        const std::lock_guard lock(m_lock);
        thread.swap(m_thread);
    }
    if (thread) {
        thread->End();
    }
}
std::shared_ptr<CMineThread> CMine::GetThread() const {
    const std::lock_guard lock(m_lock);
    return m_thread;
}

void CMine::SetOptions(const CMineOptions& options) {
    const std::lock_guard lock(m_lock);
    m_options = options;
    if (m_thread) {
        m_thread->GetProvider().SetOptions(options);
    }
}
void CMine::GetOptions(CMineOptions& options) const {
    const std::lock_guard lock(m_lock);
    options = m_options;
}
void CMine::SetBitmapAllocator(CBitmapAllocator* allocator) {
    const std::lock_guard lock(m_lock);
    *m_allocator = *allocator;
}

// --- Asking ----------------------------------------------------------------------------------------------------------

template<class Target>
std::shared_ptr<MineClient> CMine::AddClient(const CMineRequest<Target>& request, int& id, int parts) {
    const std::lock_guard lock(m_lock);
    m_lastID = m_lastID == INT_MAX ? 1 : m_lastID + 1;
    id = m_lastID;
    return m_clients[id] = std::make_shared<MineClient>(id, request, parts);
}

void CMine::Ask(const CMineRequestTarget& target, const std::shared_ptr<MineClient>& client) const {
    const std::shared_ptr<CMineThread> thread = GetThread();
    if (!thread) {
        client->End(E_FAIL);
    } else if (const MineRequestPtr request = thread->GetProvider().Ask(target, client)) {
        thread->DispatchRequest(request);
    }
}

void CMine::RequestFormats(const CFormatRequest& request, int& id) {
    Ask(request.target, AddClient(request, id));
}
void CMine::RequestVideoFrame(const CVideoRequest& request, int& id) {
    Ask(request.target, AddClient(request, id));
}
void CMine::RequestAudioSamples(const CAudioRequest& request, int& id) {
    const std::vector<CAudioRequestTarget> blocks = CutIntoBlocks(request.target);
    const auto client = AddClient(request, id, static_cast<int>(blocks.size()));
    if (blocks.empty()) {
        client->End(MineResult_NoSound);
    }
    for (const CAudioRequestTarget& block : blocks) {
        Ask(block, client);
    }
}

// --- Fetching and revoking -------------------------------------------------------------------------------------------

std::vector<MineData> CMine::Fetch(int id) {
    std::shared_ptr<MineClient> client;
    {
        const std::lock_guard lock(m_lock);
        const auto found = m_clients.find(id);
        if (found == m_clients.end() || found->second->IsWaiting()) {
            return {};
        }
        client = std::move(found->second);
        m_clients.erase(found);
    }
    return client->TakeData();
}

Kernel::CPtr<CMediaFileStreamsInfo> CMine::FetchFormats(int id) {
    const std::vector<MineData> data = Fetch(id);
    return data.empty() ? nullptr : static_cast<CMediaFileStreamsInfo*>(data.front().Get());
}
CContextPtr<CVideoFrame> CMine::FetchVideoFrame(int id) {
    const std::vector<MineData> data = Fetch(id);
    return data.empty() ? nullptr : GiveOut(static_cast<CVideoFrame*>(data.front().Get()));
}
bool CMine::FetchAudioSamples(int id, std::vector<CContextPtr<CAudioFrame>>& blocks) {
    blocks.clear();
    for (const MineData& data : Fetch(id)) {
        blocks.emplace_back(static_cast<CAudioFrame*>(data.Get()));
    }
    std::ranges::sort(blocks, {}, [](const auto& block) { return block->GetLogicalRange().GetLeft(); });
    return !blocks.empty();
}

void CMine::Revoke(int id) {
    std::shared_ptr<MineClient> client;
    {
        const std::lock_guard lock(m_lock);
        const auto found = m_clients.find(id);
        if (found == m_clients.end()) {
            return;
        }
        client = std::move(found->second);
        m_clients.erase(found);
    }
    client->End(MineResult_Revoked);
}
void CMine::RevokeFormatRequest(int id) {
    Revoke(id);
}
void CMine::RevokeVideoRequest(int id) {
    Revoke(id);
}
void CMine::RevokeAudioRequest(int id) {
    Revoke(id);
}

// The readers see for themselves in which order frames are wanted.
void CMine::SetStreamHints(const CHintsMap&) {}

void CMine::CloseStream(const CVideoRequestTarget& target, std::uint32_t tag) {
    if (const auto thread = GetThread()) {
        thread->CloseStream(target, tag);
        if (target.GetStreamInfo().IsStatic()) {
            thread->GetProvider().Forget(target.GetFileName());
        }
    }
}

// --- Files -----------------------------------------------------------------------------------------------------------

void CMine::CloseUnused() {
    if (const std::shared_ptr<CMineThread> thread = GetThread()) {
        thread->CloseUnused();
    }
}

void CMine::StopMiningFile(const CString& fileName) {
    if (const auto thread = GetThread()) {
        thread->GetProvider().StopFile(fileName);
        thread->StopFile(fileName);
    }
}
void CMine::StartMiningFile(const CString& fileName) {
    if (const auto thread = GetThread()) {
        thread->GetProvider().StartFile(fileName);
    }
}
void CMine::FlushFile(const CString& fileName) {
    if (const auto thread = GetThread()) {
        thread->GetProvider().Forget(fileName);
    }
}
void CMine::FlushFormats() {
    FormatCache::Get().Clear();
}
void InvalidateCachedFormats(const CString& fileName) {
    FormatCache::Get().Forget(fileName);
}

} // namespace OrvanAV
