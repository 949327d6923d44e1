#include "engine/mining/MineCache.h"

#include "engine/foundation/MediaFrame.h"
#include "engine/foundation/MediaUtilities.h"

namespace OrvanAV {

void MineCache::SetLimit(std::size_t bytes) {
    m_limit = bytes;
    Trim();
}

void MineCache::Insert(const CMineRequestTarget& target, const MineData& data, std::size_t bytes) {
    if (const auto known = m_byTarget.find(&target); known != m_byTarget.end()) {
        Remove(known->second);
    }
    m_entries.push_front({target.BaseClone(), data, bytes});
    m_byTarget[m_entries.front().target.get()] = m_entries.begin();
    m_bytes += bytes;
    DropOldPixels();
    Trim();
}

MineData MineCache::Find(const CMineRequestTarget& target) {
    const auto found = m_byTarget.find(&target);
    if (found == m_byTarget.end()) {
        return nullptr;
    }
    m_entries.splice(m_entries.begin(), m_entries, found->second);
    return m_entries.front().data;
}

void MineCache::Forget(const CString& fileName) {
    for (auto entry = m_entries.begin(); entry != m_entries.end();) {
        const auto current = entry++;
        if (current->target->GetFileName() == fileName) {
            Remove(current);
        }
    }
}

void MineCache::DropOldPixels() {
    constexpr std::size_t Newest = 3;
    if (m_entries.size() > Newest) {
        MineData& data = std::next(m_entries.begin(), Newest)->data;
        const auto* const frame = dynamic_cast<const CVideoFrame*>(data.Get());
        if (frame && frame->GetBitmap()->GetPicture()) {
            data = frame->Clone(); // others may still need the pixels
        }
    }
}

void MineCache::Remove(Entries::iterator entry) {
    m_bytes -= entry->bytes;
    m_byTarget.erase(entry->target.get());
    m_entries.erase(entry);
}

static bool IsUsed(const MineData& data) {
    const auto* const frame = dynamic_cast<const CVideoFrame*>(data.Get());
    return frame && frame->GetUseCount() > 1; // one is the mine's
}

void MineCache::Trim() {
    const std::size_t newest = m_limit > 0 ? 3 : 1;
    while (m_bytes > m_limit && m_entries.size() > 1 &&
           (m_entries.size() > newest || (m_bytes > GetMemoryLimit(m_bytes) && !IsUsed(m_entries.back().data)))) {
        Remove(std::prev(m_entries.end()));
    }
}

} // namespace OrvanAV
