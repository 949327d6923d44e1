#include "platform/media/FilterGraph.h"

#include <algorithm>

FilterGraph::~FilterGraph() {
    Stop();
    while (!m_filters.empty()) {
        RemoveFilter(m_filters.back());
    }
}

void FilterGraph::AddFilter(GraphFilter* filter) {
    filter->m_graph = this;
    m_filters.emplace_back(filter);
}

void FilterGraph::RemoveFilter(GraphFilter* filter) {
    const auto disconnect = [](auto& pins) {
        for (auto& pin : pins) {
            if (auto* const peer = std::exchange(pin.m_peer, nullptr)) {
                peer->m_peer = nullptr;
            }
        }
    };
    disconnect(filter->m_inputs);
    disconnect(filter->m_outputs);
    filter->m_graph = nullptr;
    std::erase(m_filters, filter);
}

bool FilterGraph::ConnectDirect(OutputPin* from, InputPin* to) {
    if (!from || !to || from->m_peer || to->m_peer) {
        return false;
    }
    const CMediaType type = from->GetFilter().Offer(*from);
    if (!to->GetFilter().Accepts(*to, type)) {
        return false;
    }
    from->m_peer = to;
    to->m_peer = from;
    from->m_type = to->m_type = type;
    return true;
}

int FilterGraph::GetDistanceToEnd(const GraphFilter& filter) {
    int distance = 0;
    for (const OutputPin& pin : filter.m_outputs) {
        distance = std::max(distance, pin.ConnectedTo() ? GetDistanceToEnd(pin.ConnectedTo()->GetFilter()) + 1 : 1);
    }
    return distance;
}

// Sources come last of all: then every encoder is open before the first sample, and a multiplexer knows its streams.
HRESULT FilterGraph::Run() {
    std::vector<GraphFilter*> order(m_filters.begin(), m_filters.end());
    std::ranges::stable_sort(order, {}, [](const GraphFilter* filter) {
        return std::pair(filter->m_inputs.empty(), GetDistanceToEnd(*filter));
    });
    {
        const std::lock_guard lock(m_lock);
        m_unfinished = static_cast<int>(
            std::ranges::count_if(order, [](const GraphFilter* filter) { return filter->m_outputs.empty(); }));
    }
    for (GraphFilter* const filter : order) {
        if (const HRESULT result = filter->Start(); FAILED(result)) {
            Stop();
            return result;
        }
        m_running.push_back(filter);
    }
    return S_OK;
}

void FilterGraph::Stop() {
    for (; !m_running.empty(); m_running.pop_back()) {
        m_running.back()->Stop();
    }
}

void FilterGraph::Raise(GraphEventCode code) {
    const std::lock_guard lock(m_lock);
    if (code != EC_COMPLETE || --m_unfinished == 0) {
        m_events.push_back(code);
        m_hasEvents.SetEvent();
    }
}

std::optional<GraphEventCode> FilterGraph::GetEvent() {
    const std::lock_guard lock(m_lock);
    if (m_events.empty()) {
        return std::nullopt;
    }
    const GraphEventCode code = m_events.front();
    m_events.pop_front();
    if (m_events.empty()) {
        m_hasEvents.ResetEvent();
    }
    return code;
}

void FilterGraph::SetReason(const CString& reason) {
    const std::lock_guard lock(m_lock);
    if (m_reason.IsEmpty()) {
        m_reason = reason;
    }
}

CString FilterGraph::GetReason() const {
    const std::lock_guard lock(m_lock);
    return m_reason;
}
