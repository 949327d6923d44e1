#pragma once

// The streams of all files that were described, one for the whole process. What could not be read stays known too,
// until the file changes: films ask again for every frame. Any thread may call it.

#include "engine/mining/MineClient.h"

namespace OrvanAV {

class FormatCache {
public:
    static FormatCache& Get();

    // False when nothing is known of the file as it was at the target's time. Data without a value: it cannot be read.
    bool Find(const CMineRequestTarget& target, MineData& data);
    void Insert(const CMineRequestTarget& target, const MineData& data);
    void Forget(const CString& fileName);
    void Clear();

private:
    struct Entry {
        FILETIME fileTime;
        MineData data;
    };
    std::mutex m_lock; // guards the entries
    std::map<CString, Entry> m_entries;
};

} // namespace OrvanAV
