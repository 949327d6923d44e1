#pragma once

// The indexes of long media files, kept between runs: with one a file can be shown and heard at any place at once. Long
// files get theirs by themselves when they are read; a person may ask for it beforehand.

#include "platform/base/String.h"

#include <atomic>
#include <thread>

namespace OrvanAV {

enum MpegIndexFlags { // kinds of indexes, also together
    MpegIndex_Video = 1,
    MpegIndex_Audio = 2,
    MpegIndex_Stream = 4 // of files that others take apart; that of the pictures serves them
};

// Told on the thread that indexes.
class CMpegCacheObserver {
public:
    virtual ~CMpegCacheObserver() = default;
    virtual void OnProgress(int percent) = 0;
    virtual void OnEnd(bool success) = 0; // then Done() is due, on another thread
};

class CMpegCache {
public:
    static CMpegCache& Instance();
    ~CMpegCache() { Done(); }

    void Initialise(const CString& folder, std::int64_t limit); // in bytes, for all indexes together
    void ShutDown() { Done(); }
    CString GetFolderPath() const;

    bool GetIndex(const CString& path, MpegIndexFlags kind, CString& indexPath) const;

    // One file at a time.
    void IndexFile(const CString& path, int kinds, CMpegCacheObserver& observer);
    void Done(); // ends the indexing, if it still goes on

private:
    bool Index(const CString& path, int kinds, CMpegCacheObserver& observer) const;

    std::atomic<bool> m_stop = false;
    std::thread m_thread;
};

} // namespace OrvanAV
