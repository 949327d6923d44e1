#pragma once

// Reads the media files of a film: answers requests for frames and sound from what it keeps or has them decoded on
// threads of its own. Any thread may ask.

#include "engine/foundation/ContextCount.h"
#include "engine/foundation/MediaFrame.h"
#include "engine/mining/MineRequest.h"

namespace OrvanAV {

class CMine : public Kernel::CRefCount {
public:
    // Sets the id, which is never 0, before anybody is called back.
    virtual void RequestVideoFrame(const CVideoRequest& request, int& id);
    // Once, after the call back; null when there is none (yet). A frame that others hold too must not be changed.
    virtual CContextPtr<CVideoFrame> FetchVideoFrame(int id);
    // Its call back comes before this returns, if it had not come yet: hold no lock that it takes.
    virtual void RevokeVideoRequest(int id);
    virtual void SetStreamHints(const CHintsMap& hints);
};

} // namespace OrvanAV
