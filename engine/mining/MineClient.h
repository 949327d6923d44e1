#pragma once

// One who asked the mine for something, until the answer is fetched.

#include "engine/mining/MineRequest.h"

#include <atomic>
#include <mutex>
#include <thread>
#include <vector>

namespace OrvanAV {

// What readers of files find: a frame, a block of sound, the streams of a file. Shared, so never changed.
using MineData = Kernel::CPtr<Kernel::CRefCount>;

// Called back once, by whoever comes first: the answer, or the end of the wish for one. Any thread may call it.
class MineClient {
public:
    // Sound may come in several parts; the last one calls back.
    template<class Target>
    MineClient(int id, const CMineRequest<Target>& request, int parts)
        : m_id(id), m_target(request.target.BaseClone()), m_callback(request.callback), m_context(request.context),
          m_tag(request.tag), m_priority(request.priority), m_missing(parts) {}

    std::uint32_t GetTag() const { return m_tag; }
    int GetPriority() const { return m_priority; }
    const CMineRequestTarget& GetTarget() const { return *m_target; }
    bool IsWaiting() const { return m_state == Waiting; }

    void Answer(HRESULT result, const MineData& data);
    // When this returns, the call back has been made and is not under way on another thread.
    void End(HRESULT result);

    std::vector<MineData> TakeData();

private:
    enum State { Waiting, Calling, Called };
    bool CallBack(HRESULT result); // false: that was or is done already

    const int m_id;
    const std::unique_ptr<CMineRequestTarget> m_target;
    const MineCallback m_callback;
    void* const m_context;
    const std::uint32_t m_tag;
    const int m_priority;

    std::atomic<State> m_state = Waiting;
    std::atomic<std::thread::id> m_caller; // who calls back

    std::mutex m_lock; // guards what follows
    int m_missing;
    bool m_isUnreadable = false; // one of the parts
    bool m_isGuessed = false;
    std::vector<MineData> m_data;
};

} // namespace OrvanAV
