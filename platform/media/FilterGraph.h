#pragma once

// Holds filters, joins their pins and runs them, as fast as the sources deliver. One thread at a time builds and runs
// it; events may be waited for on any.

#include "platform/base/Wait.h"
#include "platform/media/GraphFilter.h"

#include <optional>

class FilterGraph {
public:
    FilterGraph() = default;
    FilterGraph(const FilterGraph&) = delete;
    ~FilterGraph();

    // --- While it is stopped. Nothing outside is touched before Run ---
    void AddFilter(GraphFilter* filter);
    void RemoveFilter(GraphFilter* filter);            // its pins are free again
    bool ConnectDirect(OutputPin* from, InputPin* to); // false for a pin that is null or taken, or a type refused

    HRESULT Run(); // after a failure it is stopped
    // Ends the sources and lets the end of their streams run through, so that files are finished. Whatever a source
    // waits for must have been ended before.
    void Stop();

    // EC_COMPLETE comes once, when every filter without outputs has got all.
    HANDLE GetEventHandle() const { return m_hasEvents; } // signalled while there are some
    std::optional<GraphEventCode> GetEvent();
    CString GetReason() const; // the first that a filter gave for refusing or failing

private:
    friend class GraphFilter;
    void Raise(GraphEventCode code);
    void SetReason(const CString& reason);
    static int GetDistanceToEnd(const GraphFilter& filter);

    std::vector<Kernel::CPtr<GraphFilter>> m_filters;
    std::vector<GraphFilter*> m_running; // in the order of their starts

    mutable std::mutex m_lock; // guards what follows
    std::deque<GraphEventCode> m_events;
    CEvent m_hasEvents{false, true};
    int m_unfinished = 0; // filters without outputs
    CString m_reason;
};
