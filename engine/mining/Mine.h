#pragma once

// Reads the media files of a film: answers requests for their streams, frames and sound from what it keeps, or has them
// decoded on threads of its own. Any thread may ask.
//
// Every request is answered exactly once, by its call back. The answer is kept until it is fetched or revoked, so
// whoever asks does one of these.

#include "engine/foundation/MediaFileStreams.h"
#include "engine/foundation/MediaFrame.h"
#include "engine/mining/MineOptions.h"
#include "engine/mining/MineRequest.h"

namespace OrvanAV {

class CBitmapAllocator;
class CMineThread;
class MineClient;

class CMine : public Kernel::CRefCount {
public:
    CMine();
    ~CMine() override;

    virtual void StartUp();  // until then, and after a Shutdown, requests fail; it may be started again
    virtual void Shutdown(); // answers what is open, closes all files, forgets what was kept

    virtual void SetOptions(const CMineOptions& options);
    virtual void GetOptions(CMineOptions& options) const;
    virtual void SetBitmapAllocator(CBitmapAllocator* allocator); // for the next StartUp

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
    // No more frames of the stream will be wanted with this tag: its reader is closed, or its photo forgotten, at once.
    void CloseStream(const CVideoRequestTarget& target, std::uint32_t tag);
    // The film was closed: its drive can be ejected in a few seconds. Returns at once.
    void CloseUnused();

    // While a file is stopped nobody reads it, and it can be moved or deleted: all its requests fail. Stops count.
    virtual void StopMiningFile(const CString& fileName);
    virtual void StartMiningFile(const CString& fileName);
    virtual void FlushFile(const CString& fileName); // forgets its frames and sound
    virtual void FlushFormats();

private:
    template<class Target>
    std::shared_ptr<MineClient> AddClient(const CMineRequest<Target>& request, int& id, int parts = 1);
    void Ask(const CMineRequestTarget& target, const std::shared_ptr<MineClient>& client) const;
    std::vector<Kernel::CPtr<Kernel::CRefCount>> Fetch(int id);
    void Revoke(int id);
    std::shared_ptr<CMineThread> GetThread() const; // null while the mine is shut

    mutable std::mutex m_lock; // guards everything below
    std::shared_ptr<CMineThread> m_thread;
    std::unique_ptr<CBitmapAllocator> m_allocator;
    CMineOptions m_options;
    std::map<int, std::shared_ptr<MineClient>> m_clients;
    int m_lastID = 0;
};

// The next request for the file's streams reads it again, in every mine.
void InvalidateCachedFormats(const CString& fileName);

} // namespace OrvanAV
