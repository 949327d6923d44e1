#pragma once

// The streams of all files that were described, one for the whole process. What could not be read stays known too,
// until the file changes: films ask again for every frame. Only where a drive gave errors is it worth another try,
// after some seconds. Any thread may call it.

#include "engine/mining/MineClient.h"

#include <chrono>
#include <optional>

namespace OrvanAV {

class FormatCache {
public:
    static FormatCache& Get();

    // False when nothing is known of the file as it was at the target's time. The result of a failure comes without
    // data.
    bool Find(const CMineRequestTarget& target, HRESULT& result, MineData& data);
    void Insert(const CMineRequestTarget& target, HRESULT result, const MineData& data, bool hasReadErrors);
    void Forget(const CString& fileName);
    void Clear();

private:
    struct Entry {
        FileVersion file;
        HRESULT result;
        MineData data;
        std::optional<std::chrono::steady_clock::time_point> end; // of what a drive with errors has given
    };
    std::mutex m_lock; // guards the entries
    std::map<CString, Entry> m_entries;
};

} // namespace OrvanAV
