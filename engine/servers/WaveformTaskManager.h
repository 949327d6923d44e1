#pragma once

#include "platform/base/String.h"

namespace OrvanAV {

class CWaveformServer;

// Decides when a peak file is made: its task gives the path to the server's writer. Called on the server's thread.
class CWaveformTaskManager {
public:
    virtual UINT AddWaveformTask(const CString& path, CWaveformServer& server) = 0;

protected:
    ~CWaveformTaskManager() = default;
};

} // namespace OrvanAV
