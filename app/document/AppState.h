#pragma once

// What the program's windows remember of each object: whether its rows are open, how high they are. Objects hold only
// a number, the film holds the states, so that undoing an edit finds them again.

#include "platform/base/Object.h"

#include <map>
#include <memory>

namespace Timeline {

class CTimeline;

class CAppState : public CObject {
    DECLARE_DYNAMIC(CAppState)
public:
    virtual std::unique_ptr<CAppState> Clone() const = 0;
};

class CAppStateMap {
public:
    static constexpr std::int32_t None = -1; // the number of an object without state

    CAppStateMap() = default;
    CAppStateMap(const CAppStateMap& other);
    CAppStateMap(CAppStateMap&&) = default;
    CAppStateMap& operator=(CAppStateMap&&) = default;

    std::int32_t Add(std::unique_ptr<CAppState> state); // its number, never used before
    CAppState* Get(std::int32_t index) const;           // or null
    void Remove(std::int32_t index) { m_states.erase(index); }
    std::int32_t Duplicate(std::int32_t index); // the number of a copy, or None
    void Clear() { m_states.clear(); }
    void Tidy(const CTimeline& timeline); // drops the states of objects that are not in it
    std::size_t GetCount() const { return m_states.size(); }

    void Serialize(CArchive& archive);

private:
    std::map<std::int32_t, std::unique_ptr<CAppState>> m_states;
    std::int32_t m_next = 0;
};

// Tells an object from all others, in every film.
class CAppStateID {
public:
    CAppStateID() = default; // of nothing
    static CAppStateID Create();

    bool IsNull() const { return m_null; }
    void Serialize(CArchive& archive);

    friend bool operator==(const CAppStateID& a, const CAppStateID& b) {
        return a.m_null == b.m_null && (a.m_null || a.m_id == b.m_id);
    }
    friend bool operator<(const CAppStateID& a, const CAppStateID& b) { return a.m_id < b.m_id; }

private:
    GUID m_id;
    bool m_null = true;
};

} // namespace Timeline
