#include "platform/media/PushSource.h"

#include "platform/base/Translation.h"

HRESULT CAVPushSource::Start() {
    if (!m_callback) {
        return E_FAIL;
    }
    m_thread = std::jthread([this](const std::stop_token& stop) { Stream(stop); });
    return S_OK;
}

void CAVPushSource::Stream(const std::stop_token& stop) {
    CMediaSample sample;
    HRESULT result = S_OK;
    while (!stop.stop_requested() && (result = m_callback->FillSample(sample)) == S_OK) {
        if (FAILED(GetOutput()->Deliver(sample))) {
            return;
        }
        sample.picture = nullptr;
    }
    if (FAILED(result)) {
        Fail(result == E_OUTOFMEMORY ? Translated(u"There is not enough memory.")
                                     : Translated(u"A source of the movie has failed."),
             result);
    } else {
        GetOutput()->DeliverEnd();
    }
}
