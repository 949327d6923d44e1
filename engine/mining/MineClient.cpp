#include "engine/mining/MineClient.h"

namespace OrvanAV {

void MineClient::Answer(HRESULT result, const MineData& data) {
    {
        const std::lock_guard lock(m_lock);
        if (data) {
            m_data.push_back(data);
        }
        m_isUnreadable = m_isUnreadable || result == MineResult_Unreadable;
        m_isGuessed = m_isGuessed || result == MineResult_Guessed;
        if (--m_missing > 0) {
            return;
        }
        if (m_isUnreadable) {
            result = MineResult_Unreadable;
        } else if (!m_data.empty()) {
            result = m_isGuessed ? MineResult_Guessed : S_OK; // a part that is not in the file is silent
        }
    }
    CallBack(result);
}

void MineClient::End(HRESULT result) {
    if (!CallBack(result) && m_caller.load() != std::this_thread::get_id()) {
        m_state.wait(Calling);
    }
}

bool MineClient::CallBack(HRESULT result) {
    State waiting = Waiting;
    if (!m_state.compare_exchange_strong(waiting, Calling)) {
        return false;
    }
    m_caller = std::this_thread::get_id();
    CMineFeedback feedback;
    m_callback(m_id, *m_target, result, m_context, &feedback);
    m_state = Called;
    m_state.notify_all();
    return true;
}

std::vector<MineData> MineClient::TakeData() {
    const std::lock_guard lock(m_lock);
    return std::move(m_data);
}

} // namespace OrvanAV
