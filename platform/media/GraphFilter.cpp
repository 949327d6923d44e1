#include "platform/media/GraphFilter.h"

#include "platform/media/FilterGraph.h"

HRESULT OutputPin::Deliver(const CMediaSample& sample) const {
    return ConnectedTo() ? ConnectedTo()->GetFilter().Receive(*ConnectedTo(), sample) : S_OK;
}

HRESULT OutputPin::DeliverEnd() const {
    return ConnectedTo() ? ConnectedTo()->GetFilter().EndOfStream(*ConnectedTo()) : S_OK;
}

GraphFilter::GraphFilter(int inputs, int outputs) {
    while (std::ssize(m_inputs) < inputs) {
        m_inputs.emplace_back(*this);
    }
    while (std::ssize(m_outputs) < outputs) {
        m_outputs.emplace_back(*this);
    }
}

void GraphFilter::Raise(GraphEventCode code) const {
    m_graph->Raise(code);
}

bool GraphFilter::Refuse(const CString& reason) const {
    m_graph->SetReason(reason);
    return false;
}

HRESULT GraphFilter::Fail(const CString& reason, HRESULT result) const {
    Refuse(reason);
    Raise(EC_ERRORABORT);
    return result;
}
