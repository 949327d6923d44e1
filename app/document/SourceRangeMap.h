#pragma once

// The clips of a track in the order in which they start. Of clips that start together, the longest comes first.

#include "app/document/Media.h"

class SourceRangeMap {
public:
    struct Entry {
        OrvanAV::CTRange range; // on the timeline
        Timeline::CSource* source;
    };

    explicit SourceRangeMap(const Timeline::CTrack& track, const Timeline::CSource* leftOut = nullptr);
    // Only clips that overlap the range; all if it is empty. The tolerance lengthens each clip.
    SourceRangeMap(const Timeline::CTrack& track, const OrvanAV::CTRange& query, OrvanAV::CTDur tolerance);

    auto begin() const { return m_entries.begin(); }
    auto end() const { return m_entries.end(); }
    std::size_t GetCount() const { return m_entries.size(); }

private:
    void Sort();

    std::vector<Entry> m_entries;
};
