#pragma once

// Reads the media files of a film: answers requests for their streams, frames and sound from what it keeps, or has them
// decoded on threads of its own. Any thread may ask.
//
// Every request is answered exactly once, by its call back. What was fetched, revoked or answered with a failure is
// forgotten; so whoever asks also fetches or revokes.

#include "engine/foundation/MediaFileStreams.h"
#include "engine/foundation/MediaFrame.h"
#include "engine/mining/MineRequest.h"

namespace OrvanAV {

class CBitmapAllocator;

struct CMineOptions {
    std::int32_t dvDecoder = 3;
    MinerType mpegMiner = MinerType_Mpeg; // for descriptions of streams that are made from now on
    MinerType avchdMiner = MinerType_Mpeg;
    bool requestIndex = false;
    bool useCustomFilters = true;
    bool allowAutomaticConnection = false;
    bool isExact = false;              // while a film is exported
    std::int32_t largeVideoCache = 40; // megabytes
    std::int32_t smallVideoCache = 40;
};

class CMine : public Kernel::CRefCount {
public:
    CMine();
    ~CMine() override;

    virtual void StartUp();  // until then, and after a Shutdown, requests fail; it may be started again
    virtual void Shutdown(); // answers what is open, closes all files, forgets what was kept

    virtual void SetOptions(const CMineOptions& options);
    virtual void GetOptions(CMineOptions& options) const;
    virtual void SetBitmapAllocator(CBitmapAllocator* allocator); // before StartUp; it outlives the mine

    // Each sets the id, which is never 0, before anybody is called back.
    virtual void RequestFormats(const CFormatRequest& request, int& id);
    virtual void RequestVideoFrame(const CVideoRequest& request, int& id);
    virtual void RequestAudioSamples(const CAudioRequest& request, int& id);

    // Once, from the call back on; null or false when there is nothing (yet). A frame that others hold too must not be
    // changed. Sound comes in blocks, in order; one that is missing is silent.
    virtual Kernel::CPtr<CMediaFileStreamsInfo> FetchFormats(int id);
    virtual CContextPtr<CVideoFrame> FetchVideoFrame(int id);
    virtual bool FetchAudioSamples(int id, std::vector<CContextPtr<CAudioFrame>>& blocks);

    // The call back comes before this returns, if it had not come yet: hold no lock that it takes. Harmless for ids
    // that are forgotten.
    virtual void RevokeFormatRequest(int id);
    virtual void RevokeVideoRequest(int id);
    virtual void RevokeAudioRequest(int id);

    virtual void SetStreamHints(const CHintsMap& hints);

    // While a file is stopped nobody reads it, and it can be moved or deleted: all its requests fail. Stops count.
    virtual void StopMiningFile(const CString& fileName);
    virtual void StartMiningFile(const CString& fileName);
    virtual void FlushFile(const CString& fileName); // forgets its frames and sound
    virtual void FlushFormats();

private:
    CMineOptions m_options;
};

// The next request for the file's streams reads it again, in every mine.
void InvalidateCachedFormats(const CString& fileName);

} // namespace OrvanAV
