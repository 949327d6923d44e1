#include "engine/mining/MineProvider.h"

#include "engine/mining/FormatCache.h"
#include "engine/mining/ReaderPool.h"

#include <algorithm>

namespace OrvanAV {
namespace {

CString Lower(CString text) {
    text.MakeLower();
    return text;
}

} // namespace

void MineProvider::SetOptions(const CMineOptions& options) {
    const bool begins = options.isExact && !GetOptions().isExact;
    if (begins) { // encoders need the memory more than what was watched before
        ReaderPool::Get().CloseUnused({});
    }
    const std::lock_guard lock(m_lock);
    if (begins) {
        m_video.SetLimit(0);
    }
    m_options = options;
    m_passing.SetLimit(options.isExact ? 16 << 20 : 0);
    m_video.SetLimit(static_cast<std::size_t>(options.largeVideoCache + options.smallVideoCache) << 20);
    m_audio.SetLimit(16 << 20); // a minute and a half
}
CMineOptions MineProvider::GetOptions() {
    const std::lock_guard lock(m_lock);
    return m_options;
}

MineCache& MineProvider::CacheOf(const CMineRequestTarget& target) {
    const auto* const picture = dynamic_cast<const CVideoRequestTarget*>(&target);
    if (picture && m_options.isExact && !picture->GetStreamInfo().IsStatic()) {
        return m_passing;
    }
    return target.GetType() == CMineRequestTarget::Audio ? m_audio : m_video;
}

MineRequestPtr MineProvider::Ask(const CMineRequestTarget& target, const std::shared_ptr<MineClient>& client) {
    HRESULT result = S_OK;
    MineData data;
    const bool isFormat = target.GetType() == CMineRequestTarget::Formats;
    const bool isKnownFormat = isFormat && FormatCache::Get().Find(target, result, data);
    {
        const std::lock_guard lock(m_lock);
        if (m_closed) {
            result = MineResult_Revoked;
        } else if (!m_stopped.empty() && m_stopped.contains(Lower(target.GetFileName()))) {
            result = MineResult_Unreadable; // its drive may have held up a reader
        } else if (!isKnownFormat && (isFormat || !(data = CacheOf(target).Find(target)))) {
            if (const auto pending = m_pending.find(&target); pending != m_pending.end()) {
                CBaseRequest& request = *pending->second;
                request.m_priority = std::max(request.m_priority.load(), client->GetPriority());
                request.m_clients.push_back(client);
                return nullptr;
            }
            const auto request = std::make_shared<CBaseRequest>(target, client);
            m_pending[&request->GetTarget()] = request;
            return request;
        }
    }
    client->Answer(result, data);
    return nullptr;
}

bool MineProvider::IsWanted(const MineRequestPtr& request) {
    const std::lock_guard lock(m_lock);
    if (std::ranges::any_of(request->m_clients, [](const auto& client) { return client->IsWaiting(); })) {
        return true;
    }
    TakeClients(request);
    return false;
}

MineProvider::Clients MineProvider::TakeClients(const MineRequestPtr& request) {
    if (const auto pending = m_pending.find(&request->GetTarget());
        pending != m_pending.end() && pending->second == request) {
        m_pending.erase(pending);
    }
    return std::exchange(request->m_clients, {});
}

void MineProvider::Deliver(const MineRequestPtr& request, HRESULT result, const MineData& data, std::size_t bytes) {
    Clients clients;
    {
        const std::lock_guard lock(m_lock);
        if (bytes > 0 && !m_closed) {
            CacheOf(request->GetTarget()).Insert(request->GetTarget(), data, bytes);
        }
        clients = TakeClients(request);
    }
    for (const auto& client : clients) {
        client->Answer(result, data);
    }
}

void MineProvider::Forget(const CString& fileName) {
    const std::lock_guard lock(m_lock);
    m_video.Forget(fileName);
    m_passing.Forget(fileName);
    m_audio.Forget(fileName);
}

void MineProvider::StopFile(const CString& fileName) {
    const std::lock_guard lock(m_lock);
    ++m_stopped[Lower(fileName)];
}
void MineProvider::StartFile(const CString& fileName) {
    const std::lock_guard lock(m_lock);
    if (const auto stopped = m_stopped.find(Lower(fileName)); stopped != m_stopped.end() && --stopped->second == 0) {
        m_stopped.erase(stopped);
    }
}

void MineProvider::Close() {
    decltype(m_pending) pending;
    Clients clients;
    {
        const std::lock_guard lock(m_lock);
        m_closed = true;
        for (const auto& [target, request] : std::exchange(m_pending, {})) {
            clients.insert(clients.end(), request->m_clients.begin(), request->m_clients.end());
            request->m_clients.clear();
        }
    }
    for (const auto& client : clients) {
        client->End(MineResult_Revoked);
    }
}

} // namespace OrvanAV
