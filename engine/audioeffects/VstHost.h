#pragma once

// What plug-ins for sound are told about the film that plays. No plug-ins are loaded yet. Any thread may call it.

#include "engine/foundation/StreamInfo.h"

#include <mutex>

namespace OrvanAV {

class CVstHost {
public:
    void SetFormat(const CPCMFormat& format) {
        const std::lock_guard lock(m_lock);
        m_format = format;
    }
    void SetPluginFolder(const CString& folder, const CString& productName) {
        const std::lock_guard lock(m_lock);
        m_folder = folder;
        m_productName = productName;
    }
    void Flush() {} // the plug-ins forget what they have heard

private:
    std::mutex m_lock; // guards what follows
    CPCMFormat m_format{44'100, 16, 2};
    CString m_folder;
    CString m_productName;
};

} // namespace OrvanAV
