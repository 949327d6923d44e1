#pragma once

// What a mine keeps, and who waits for what. Shared with its miners: one that hangs may outlive the mine. Any thread
// may call it; nobody is called back under its lock.

#include "engine/mining/MineCache.h"
#include "engine/mining/MineOptions.h"

namespace OrvanAV {

// A target that has to be read, and all who wait for it.
class CBaseRequest {
public:
    CBaseRequest(const CMineRequestTarget& target, const std::shared_ptr<MineClient>& client)
        : m_target(target.BaseClone()), m_tag(client->GetTag()), m_priority(client->GetPriority()), m_clients{client} {}

    const CMineRequestTarget& GetTarget() const { return *m_target; }
    std::uint32_t GetTag() const { return m_tag; }
    const std::atomic<int>& GetPriority() const { return m_priority; } // the highest of them

private:
    friend class MineProvider;
    const std::unique_ptr<CMineRequestTarget> m_target;
    const std::uint32_t m_tag;
    std::atomic<int> m_priority;
    std::vector<std::shared_ptr<MineClient>> m_clients; // guarded by the provider's lock
};
using MineRequestPtr = std::shared_ptr<CBaseRequest>;

class MineProvider {
public:
    void SetOptions(const CMineOptions& options);
    CMineOptions GetOptions();

    // Answers at once when it can, or joins those who wait for the same. Else comes a request that has to be mined.
    MineRequestPtr Ask(const CMineRequestTarget& target, const std::shared_ptr<MineClient>& client);

    // False when everybody has revoked the request: then it is forgotten.
    bool IsWanted(const MineRequestPtr& request);
    // Keeps the data, and answers all who wait. A request that was answered before is only kept.
    void Deliver(const MineRequestPtr& request, HRESULT result, const MineData& data = nullptr, std::size_t bytes = 0);

    void Forget(const CString& fileName);
    void StopFile(const CString& fileName); // its requests fail from now on, until as many calls of StartFile
    void StartFile(const CString& fileName);
    void Close(); // all requests, open ones and those to come, end as if revoked

private:
    using Clients = std::vector<std::shared_ptr<MineClient>>;
    MineCache& CacheOf(const CMineRequestTarget& target);
    Clients TakeClients(const MineRequestPtr& request); // it is no longer pending

    std::mutex m_lock; // guards everything below
    std::map<const CMineRequestTarget*, MineRequestPtr, ByTarget> m_pending;
    CMineOptions m_options;
    MineCache m_video;
    MineCache m_passing; // moving pictures during an export, which never comes back to them
    MineCache m_audio;
    std::map<CString, int> m_stopped; // in lower case
    bool m_closed = false;
};

} // namespace OrvanAV
