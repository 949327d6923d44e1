#pragma once

// A source with a thread and no media of its own: it has a call back fill one sample after the other.

#include "platform/media/GraphFilter.h"

#include <thread>

class IAVPushSourceCallback : public Kernel::CRefCount {
public:
    // On the source's thread; it may wait. S_FALSE: the stream has ended. The sample is the same each time.
    virtual HRESULT FillSample(CMediaSample& sample) = 0;
};

class CAVPushSource : public GraphFilter {
public:
    CAVPushSource() : GraphFilter(0, 1) {}

    // Before it is connected.
    void SetMediaType(const CMediaType& type) { m_type = type; }
    void SetCallback(IAVPushSourceCallback* callback) { m_callback = callback; }

private:
    CMediaType Offer(const OutputPin&) override { return m_type; }
    HRESULT Start() override;
    void Stop() override { m_thread = {}; }
    void Stream(const std::stop_token& stop);

    CMediaType m_type;
    Kernel::CPtr<IAVPushSourceCallback> m_callback;
    std::jthread m_thread;
};
