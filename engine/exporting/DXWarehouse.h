#pragma once

// Samples that are ready for a graph, on their way from a recording device to an exporter.

#include "engine/playback/Warehouse.h"
#include "platform/media/GraphFilter.h"

namespace OrvanAV {

class CDXMediaFrame : public CMediaFrame {
public:
    explicit CDXMediaFrame(CMediaSample sample) : m_sample(std::move(sample)) {} // a picture or bytes, not a packet

    const CMediaSample& GetSample() const { return m_sample; }
    CDXMediaFrame* Clone() const override { return new CDXMediaFrame(*this); }
    int GetDataSize() const override {
        return static_cast<int>(m_sample.picture ? m_sample.picture->GetMemory() : m_sample.bytes.size());
    }

private:
    CMediaSample m_sample;
};

class CDXWarehouse : public CWarehouse {
public:
    using CWarehouse::CWarehouse;
};

} // namespace OrvanAV
