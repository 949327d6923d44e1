#pragma once

#include "platform/common/WorkerThread.h"
#include "platform/kernel/RefCount.h"

namespace OrvanAV {

// Draws the sound of files in the background. It takes no orders yet.
class CWaveformServer : public OCWorkerThread, public Kernel::CRefCount {
public:
    ~CWaveformServer() override;
    void Exit() { Abort(); } // returns at once
    void Go() override { WaitForSingleObject(GetExitEvent(), INFINITE); }
};

} // namespace OrvanAV
