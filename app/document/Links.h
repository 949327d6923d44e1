#pragma once

// Clips that are edited together, mostly the picture and the sound of one recording, have the same link id.

#include "engine/foundation/TimeBase.h"
#include "platform/kernel/Interval.h"

#include <map>
#include <vector>

// A set of whole numbers that hands out free ones.
class IntervalSet {
public:
    using Interval = Kernel::CInterval<std::int32_t>;

    void Insert(const Interval& interval);
    void Remove(std::int32_t number);
    bool Contains(const Interval& interval) const;
    bool Contains(std::int32_t number) const { return FirstFreeFrom(number) != number; }
    void MarkUsed(std::int32_t number); // negative ones are ignored
    std::int32_t FirstFreeFrom(std::int32_t number) const;
    std::int32_t Allocate(); // the lowest free one, from now on in the set
    void Clear() { m_ends.clear(); }

    std::vector<Interval> GetIntervals() const; // in the fewest pieces, in order
    friend bool operator==(const IntervalSet&, const IntervalSet&) = default;

private:
    std::map<std::int32_t, std::int32_t> m_ends; // of each interval [start, end), by its start
};

namespace Timeline {

class CSource;
class CTimeline;
class LinkIDBackup;

// The ids in use.
class CLinkIDGenerator : public IntervalSet {
public:
    void InitializeFromTimeline(const CTimeline& timeline);
    // A clip that is alone with its id is not linked any more. The backup can be null.
    void RemoveSingleLinks(CTimeline& timeline, LinkIDBackup* backup);
};

// Takes a RemoveSingleLinks back, and does it again.
class LinkIDBackup {
public:
    void Apply();
    void Revert();
    bool IsEmpty() const { return m_clips.empty(); } // no clip was changed

private:
    friend class CLinkIDGenerator;
    CLinkIDGenerator* m_generator = nullptr;
    IntervalSet m_otherState;
    std::vector<std::pair<std::int32_t, CSource*>> m_clips; // with the ids they had
};

// New ids for clips that are inserted: those that were linked stay so, and join no other group.
class LinkIdRemap {
public:
    void Remap(IntervalSet& allocator, CSource& clip);
    std::int32_t Find(std::int32_t oldID) const; // the new one; CSource::NotLinked when no clip had it

private:
    std::map<std::int32_t, std::int32_t> m_newIDs;
};

} // namespace Timeline
