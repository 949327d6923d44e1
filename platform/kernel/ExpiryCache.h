#pragma once

// Keeps what was used last, within a number of bytes and of entries. When there is more, the oldest entries go until a
// quarter of both is free again. Any thread may call it.

#include "platform/base/Sync.h"
#include "platform/base/Types.h"

#include <chrono>
#include <map>
#include <utility>
#include <vector>

namespace Kernel {

template<class Item, class Key>
class CExpiryCache {
public:
    CExpiryCache(DWORD byteBudget, DWORD countBudget) : m_byteBudget(byteBudget), m_countBudget(countBudget) {}
    virtual ~CExpiryCache() = default;

    void SetCountLimit(DWORD countBudget) {
        std::vector<Item> removed; // its items end after the lock, since that may take long
        const CSingleLock lock(&m_lock, true);
        m_countBudget = countBudget;
        Trim(removed);
    }
    void Insert(const Key& key, Item item, DWORD bytes) {
        std::vector<Item> removed;
        const CSingleLock lock(&m_lock, true);
        Entry& entry = m_entries[key];
        m_bytes = m_bytes - entry.bytes + bytes;
        std::swap(entry.item, item);
        entry.bytes = bytes;
        entry.stamp = GetStamp();
        Trim(removed);
    }
    bool Find(const Key& key, Item& item) {
        const CSingleLock lock(&m_lock, true);
        const auto found = m_entries.find(key);
        if (found == m_entries.end()) {
            return false;
        }
        found->second.stamp = GetStamp();
        item = found->second.item;
        return true;
    }
    void Flush() {
        std::map<Key, Entry> removed;
        const CSingleLock lock(&m_lock, true);
        m_entries.swap(removed);
        m_bytes = 0;
    }
    template<class Condition>
    void FlushIf(Condition condition) { // of an item
        std::vector<Item> removed;
        const CSingleLock lock(&m_lock, true);
        std::erase_if(m_entries, [&](auto& entry) {
            const bool goes = condition(std::as_const(entry.second.item));
            if (goes) {
                m_bytes -= entry.second.bytes;
                removed.push_back(std::move(entry.second.item));
            }
            return goes;
        });
    }

protected:
    struct Entry {
        Item item{};
        DWORD bytes = 0;
        std::int64_t stamp = 0; // of its last use
    };

    virtual std::int64_t GetStamp() const { return std::chrono::steady_clock::now().time_since_epoch().count(); }

    CCriticalSection m_lock; // guards everything below
    std::map<Key, Entry> m_entries;

private:
    bool Exceeds(std::uint64_t count, std::uint64_t bytes) const { return m_entries.size() > count || m_bytes > bytes; }
    void Trim(std::vector<Item>& removed) {
        if (!Exceeds(m_countBudget, m_byteBudget)) {
            return;
        }
        std::map<std::int64_t, typename std::map<Key, Entry>::iterator> byAge; // of equal ones only the first
        for (auto entry = m_entries.begin(); entry != m_entries.end(); ++entry) {
            byAge.emplace(entry->second.stamp, entry);
        }
        for (const auto& [stamp, oldest] : byAge) {
            if (!Exceeds(m_countBudget / 4 * 3, m_byteBudget / 4 * 3)) {
                break;
            }
            m_bytes -= oldest->second.bytes;
            removed.push_back(std::move(oldest->second.item));
            m_entries.erase(oldest);
        }
    }

    DWORD m_byteBudget;
    DWORD m_countBudget;
    std::uint64_t m_bytes = 0;
};

} // namespace Kernel
