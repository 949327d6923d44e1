#include "engine/mining/FormatCache.h"

namespace OrvanAV {

FormatCache& FormatCache::Get() {
    static FormatCache& cache = *new FormatCache; // never destroyed: a miner may hang beyond main()
    return cache;
}

bool FormatCache::Find(const CMineRequestTarget& target, HRESULT& result, MineData& data) {
    const std::lock_guard lock(m_lock);
    const auto found = m_entries.find(target.GetFileName());
    if (found == m_entries.end() || found->second.file != target.GetFileVersion() ||
        (found->second.end && *found->second.end < std::chrono::steady_clock::now())) {
        return false;
    }
    result = found->second.result;
    data = found->second.data;
    return true;
}
void FormatCache::Insert(const CMineRequestTarget& target, HRESULT result, const MineData& data, bool hasReadErrors) {
    constexpr std::chrono::seconds UntilNextTry(10);
    const std::lock_guard lock(m_lock);
    Entry& entry = m_entries[target.GetFileName()] = {target.GetFileVersion(), result, data, {}};
    if (hasReadErrors) {
        entry.end = std::chrono::steady_clock::now() + UntilNextTry;
    }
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
