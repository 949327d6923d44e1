#include "app/document/AppState.h"

#include "app/document/Timeline.h"
#include "app/document/Visitor.h"
#include "platform/kernel/PtrMap.h"

#include <unordered_set>

namespace Timeline {

IMPLEMENT_DYNAMIC(CAppState, CObject)

CAppStateMap::CAppStateMap(const CAppStateMap& other) : m_next(other.m_next) {
    for (const auto& [index, state] : other.m_states) {
        m_states.emplace_hint(m_states.end(), index, state->Clone());
    }
}

std::int32_t CAppStateMap::Add(std::unique_ptr<CAppState> state) {
    m_states[m_next] = std::move(state);
    return m_next++;
}

CAppState* CAppStateMap::Get(std::int32_t index) const {
    const auto found = m_states.find(index);
    return found == m_states.end() ? nullptr : found->second.get();
}

std::int32_t CAppStateMap::Duplicate(std::int32_t index) {
    const CAppState* const state = Get(index);
    return state ? Add(state->Clone()) : None;
}

void CAppStateMap::Tidy(const CTimeline& timeline) {
    struct Collector : CVisitor {
        Visit_Result VisitTimeObject(const CTimeObject* object) override {
            used.insert(object->GetAppStateIndex());
            return Visit_Continue;
        }
        std::unordered_set<std::int32_t> used;
    } collector;
    collector.Traverse(&timeline);
    std::erase_if(m_states, [&](const auto& entry) { return !collector.used.contains(entry.first); });
}

void CAppStateMap::Serialize(CArchive& archive) {
    const Persist::CPtrMapsSession session(archive);
    std::int32_t version = 10, count = static_cast<std::int32_t>(m_states.size());
    OCFF::Serialize(archive, version);
    OCFF::Serialize(archive, m_next);
    OCFF::Serialize(archive, count);
    if (archive.IsStoring()) {
        for (const auto& [index, state] : m_states) {
            archive << index;
            archive.WriteObject(state.get());
        }
        return;
    }
    m_states.clear();
    for (; count > 0; --count) {
        std::int32_t index = None;
        archive >> index;
        std::unique_ptr<CAppState> state = archive.ReadOwned<CAppState>();
        if (state && index >= 0) {
            std::swap(m_states[index], state);
            m_next = std::max(m_next, index + 1); // or a later state would take its place
        }
        Persist::Discard(archive, std::move(state));
    }
}

CAppStateID CAppStateID::Create() {
    CAppStateID id;
    id.m_id = CoCreateGuid();
    id.m_null = false;
    return id;
}

void CAppStateID::Serialize(CArchive& archive) {
    OCFF::Serialize(archive, m_id);
    OCFF::Serialize(archive, m_null);
}

} // namespace Timeline
