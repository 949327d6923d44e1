#pragma once

#include "platform/common/WorkerThread.h"
#include "platform/kernel/RefCount.h"

namespace OrvanAV {

// Makes small pictures of files and films in the background. It takes no orders yet.
class CPosterServer : public OCWorkerThread, public Kernel::CRefCount {
public:
    ~CPosterServer() override;
    void Exit() { Abort(); } // returns at once
    void Go() override { WaitForSingleObject(GetExitEvent(), INFINITE); }
};

} // namespace OrvanAV
