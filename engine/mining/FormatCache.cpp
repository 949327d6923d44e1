#include "engine/mining/FormatCache.h"

namespace OrvanAV {

FormatCache& FormatCache::Get() {
    static FormatCache& cache = *new FormatCache; // never destroyed: a miner may hang beyond main()
    return cache;
}

bool FormatCache::Find(const CMineRequestTarget& target, MineData& data) {
    const std::lock_guard lock(m_lock);
    const auto found = m_entries.find(target.GetFileName());
    if (found == m_entries.end() || found->second.fileTime != target.GetFileTime()) {
        return false;
    }
    data = found->second.data;
    return true;
}
void FormatCache::Insert(const CMineRequestTarget& target, const MineData& data) {
    const std::lock_guard lock(m_lock);
    m_entries[target.GetFileName()] = {target.GetFileTime(), data};
}
void FormatCache::Forget(const CString& fileName) {
    const std::lock_guard lock(m_lock);
    m_entries.erase(fileName);
}
void FormatCache::Clear() {
    const std::lock_guard lock(m_lock);
    m_entries.clear();
}

} // namespace OrvanAV
