#include "engine/playback/Warehouse.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace OrvanAV {

void CWarehouse::SetCapacity(int capacity) {
    const std::lock_guard lock(m_lock);
    m_capacity = capacity;
    UpdateEvents();
}

void CWarehouse::SetMergeLimit(int limit) {
    const std::lock_guard lock(m_lock);
    m_mergeLimit = limit;
}

int CWarehouse::GetCount() const {
    const std::lock_guard lock(m_lock);
    return static_cast<int>(m_entries.size());
}

bool CWarehouse::HasStock() const {
    const std::lock_guard lock(m_lock);
    return m_taken < m_entries.size();
}

void CWarehouse::UpdateEvents() {
    const auto set = [](CEvent& event, bool signalled) { signalled ? event.SetEvent() : event.ResetEvent(); };
    set(m_hasStock, m_taken < m_entries.size());
    set(m_hasSpace, static_cast<int>(m_entries.size()) < m_capacity);
}

bool CWarehouse::Lengthen(const CMediaFrame* frame, const CTRange& range) {
    if (m_entries.empty() || m_entries.back().frame != frame || m_entries.back().range.GetRight() != range.GetLeft() ||
        (m_mergeLimit >= 0 && m_merges >= m_mergeLimit)) {
        return false;
    }
    m_entries.back().range.SetRight(range.GetRight());
    ++m_merges;
    return true;
}

void CWarehouse::Append(CMediaFrame* frame, const CTRange& range) {
    m_merges = 0;
    m_entries.push_back({frame, range});
    UpdateEvents();
}

bool CWarehouse::TryStoreFrame(CMediaFrame* frame, const CTRange& range) {
    const std::lock_guard lock(m_lock);
    if (!IsDelivering()) {
        return false;
    }
    if (Lengthen(frame, range)) {
        return true;
    }
    if (static_cast<int>(m_entries.size()) >= m_capacity) {
        return false;
    }
    Append(frame, range);
    return true;
}

bool CWarehouse::StoreFrame(CMediaFrame* frame, const CTRange& range, DWORD ms) {
    int clears;
    {
        const std::lock_guard lock(m_lock);
        if (!IsDelivering()) {
            return false;
        }
        if (Lengthen(frame, range)) {
            return true;
        }
        clears = m_clears;
    }
    WaitForSingleObject(m_hasSpace, ms);
    const std::lock_guard lock(m_lock);
    if (!IsDelivering() || m_clears != clears) { // a frame from before a seek is of no use after it
        return false;
    }
    Append(frame, range);
    return true;
}

bool CWarehouse::GetFrame(CContextPtr<CMediaFrame>& frame, CTRange* range, DWORD ms) {
    frame = {};
    if (!IsDelivering()) {
        return false;
    }
    WaitForSingleObject(m_hasStock, ms);
    const std::lock_guard lock(m_lock);
    if (!IsDelivering() || m_taken == m_entries.size()) {
        return false;
    }
    const Entry& entry = m_entries[m_taken++];
    frame = entry.frame;
    if (range) {
        *range = entry.range;
    }
    UpdateEvents();
    return true;
}

void CWarehouse::ReturnFrame(const CMediaFrame* frame) {
    Entry returned; // goes after the lock
    const std::lock_guard lock(m_lock);
    const auto end = m_entries.begin() + static_cast<std::ptrdiff_t>(m_taken);
    const auto found = std::find_if(m_entries.begin(), end, [=](const Entry& entry) { return entry.frame == frame; });
    if (found != end) {
        returned = std::move(*found);
        m_entries.erase(found);
        --m_taken;
        UpdateEvents();
    }
}

CContextPtr<CMediaFrame> CWarehouse::FindFrame(CTPos playback) const {
    const std::lock_guard lock(m_lock);
    const auto found = std::find_if(m_entries.rbegin(), m_entries.rend(), [=](const Entry& entry) {
        return entry.frame && entry.range.GetLeft() <= playback;
    });
    return found != m_entries.rend() ? found->frame : CContextPtr<CMediaFrame>();
}

void CWarehouse::DropFrom(CTPos playback) {
    std::deque<Entry> dropped; // go after the lock
    const std::lock_guard lock(m_lock);
    const auto first =
        std::find_if(m_entries.begin() + static_cast<std::ptrdiff_t>(m_taken), m_entries.end(),
                     [=](const Entry& entry) { return !entry.frame || entry.range.GetLeft() >= playback; });
    std::move(first, m_entries.end(), std::back_inserter(dropped));
    m_entries.erase(first, m_entries.end());
    m_merges = 0;
    UpdateEvents();
}

void CWarehouse::Clear() {
    std::deque<Entry> dropped; // go after the lock
    const std::lock_guard lock(m_lock);
    dropped.swap(m_entries);
    m_taken = 0;
    m_merges = 0;
    ++m_clears;
    UpdateEvents();
}

void CWarehouse::EndFlush() {
    Clear();
    CPlayable::EndFlush();
}

bool CWarehouse::StopToPause() {
    Clear();
    OnStateChange(PlayState::Pause);
    return true;
}

void CWarehouse::PauseToStop() {
    Clear();
    OnStateChange(PlayState::Stop);
}

} // namespace OrvanAV
