#include "app/document/Links.h"

#include "app/document/Media.h"
#include "app/document/Timeline.h"
#include "app/document/Visitor.h"

// --- IntervalSet -----------------------------------------------------------------------------------------------------
void IntervalSet::Insert(const Interval& interval) {
    std::int32_t start = interval.GetLeft(), end = interval.GetRight();
    if (end <= start) {
        return;
    }
    auto next = m_ends.upper_bound(start);
    if (next != m_ends.begin() && std::prev(next)->second >= start) {
        --next;
        start = next->first;
    }
    while (next != m_ends.end() && next->first <= end) { // it overlaps or touches
        end = std::max(end, next->second);
        next = m_ends.erase(next);
    }
    m_ends.emplace_hint(next, start, end);
}

void IntervalSet::Remove(std::int32_t number) {
    auto after = m_ends.upper_bound(number);
    if (after == m_ends.begin() || std::prev(after)->second <= number) {
        return;
    }
    const auto [start, end] = *std::prev(after);
    m_ends.erase(std::prev(after));
    Insert({start, number});
    Insert({number + 1, end});
}

bool IntervalSet::Contains(const Interval& interval) const {
    const auto after = m_ends.upper_bound(interval.GetLeft());
    return after != m_ends.begin() && std::prev(after)->second >= interval.GetRight();
}

void IntervalSet::MarkUsed(std::int32_t number) {
    if (number >= 0 && number < std::numeric_limits<std::int32_t>::max()) {
        Insert({number, number + 1});
    }
}

std::int32_t IntervalSet::FirstFreeFrom(std::int32_t number) const {
    const auto after = m_ends.upper_bound(number);
    return after == m_ends.begin() ? number : std::max(number, std::prev(after)->second);
}

std::int32_t IntervalSet::Allocate() {
    const std::int32_t number = FirstFreeFrom(0);
    MarkUsed(number);
    return number;
}

std::vector<IntervalSet::Interval> IntervalSet::GetIntervals() const {
    std::vector<Interval> intervals;
    for (const auto& [start, end] : m_ends) {
        intervals.emplace_back(start, end);
    }
    return intervals;
}

namespace Timeline {

// --- CLinkIDGenerator ------------------------------------------------------------------------------------------------
void CLinkIDGenerator::InitializeFromTimeline(const CTimeline& timeline) {
    struct Marker : CVisitor {
        explicit Marker(IntervalSet& used) : used(used) {}
        Visit_Result VisitSource(const CSource* source) override {
            used.MarkUsed(source->GetLinkID());
            return Visit_Continue;
        }
        IntervalSet& used;
    };
    Clear();
    Marker(*this).Traverse(&timeline);
}

void CLinkIDGenerator::RemoveSingleLinks(CTimeline& timeline, LinkIDBackup* backup) {
    struct Sorter : CVisitor {
        Visit_Result VisitSource(CSource* source) override {
            const std::int32_t id = source->GetLinkID();
            if (id >= 0 && !shared.Contains(id)) {
                if (!single.try_emplace(id, source).second) { // the second one
                    single.erase(id);
                    shared.MarkUsed(id);
                }
            }
            return Visit_Continue;
        }
        IntervalSet shared;
        std::map<std::int32_t, CSource*> single;
    } sorter;
    sorter.Traverse(&timeline);

    LinkIDBackup unwanted;
    LinkIDBackup& change = backup ? *backup : unwanted;
    change.m_generator = this;
    change.m_otherState = std::move(sorter.shared);
    change.m_clips.assign(sorter.single.begin(), sorter.single.end());
    change.Apply();
}

void LinkIDBackup::Apply() {
    std::swap<IntervalSet>(*m_generator, m_otherState);
    for (const auto& [id, clip] : m_clips) {
        clip->SetLinkID(CSource::NotLinked);
    }
}

void LinkIDBackup::Revert() {
    std::swap<IntervalSet>(*m_generator, m_otherState);
    for (const auto& [id, clip] : m_clips) {
        clip->SetLinkID(id);
    }
}

void LinkIdRemap::Remap(IntervalSet& allocator, CSource& clip) {
    if (clip.GetLinkID() >= 0) {
        const auto [entry, isNew] = m_newIDs.try_emplace(clip.GetLinkID());
        if (isNew) {
            entry->second = allocator.Allocate();
        }
        clip.SetLinkID(entry->second);
    }
}

std::int32_t LinkIdRemap::Find(std::int32_t oldID) const {
    const auto found = m_newIDs.find(oldID);
    return found == m_newIDs.end() ? CSource::NotLinked : found->second;
}

} // namespace Timeline
