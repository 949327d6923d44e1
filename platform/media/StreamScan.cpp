#include "platform/media/StreamScan.h"

void StreamScan::End() {
    m_stop = true;
    m_thread.join();
}

void StreamScan::Run() {
    CString reason;
    const std::unique_ptr<AvInput> input = AvInput::Open(m_path, m_stop, reason);
    if (AVStream* const stream = input ? input->FindStream(m_stream) : nullptr) {
        input->KeepOnly(*stream);
        Scan(*input, *stream);
    }
    {
        const std::lock_guard lock(m_lock);
        m_complete = true;
    }
    m_changed.notify_all();
}
