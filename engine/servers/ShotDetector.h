#pragma once

// Finds where films cut from one shot to the next, each on a thread of its own, and remembers it. Any thread may call.
//
//   if (detector.GetShots(path, stream, changes, false) == E_FAIL) {   not known yet
//       detector.GetShots(path, stream, changes, true);                looks, and tells the observers when it is done
//   }

#include "engine/servers/ShotFile.h"
#include "platform/base/Types.h"

#include <list>
#include <memory>
#include <mutex>
#include <set>

namespace OrvanAV {

class CShotDetectorObserver {
public:
    // On the detector's threads; E_ABORT when it was cancelled.
    virtual void OnShotsReady(const CString& path, int stream, HRESULT result) = 0;
    virtual void OnShotProgress(const CString& path, int stream, int percent) = 0;

protected:
    ~CShotDetectorObserver() = default;
};

class CShotDetector {
public:
    static CShotDetector& Instance();
    void Initialise(const CString& folder); // for what it remembers
    void ShutDown();                        // waits for its threads

    void Register(CShotDetectorObserver* observer);
    void Unregister(CShotDetectorObserver* observer); // it is not called any more

    // S_OK with the changes; E_PENDING while it looks; E_FAIL when nothing is known, or the file cannot be read. Frames
    // count at the film's own rate, at 25 a second when that varies.
    HRESULT GetShots(const CString& path, int stream, std::vector<ShotChange>& changes, bool detect);
    void Cancel(const CString& path, int stream);
    void Remember(const CString& path, int stream,
                  const std::vector<ShotChange>& changes); // found while it was recorded

private:
    class Search;
    friend class Search;
    CString GetFileName(const CString& path, int stream) const; // empty: there is no such film

    mutable std::mutex m_lock; // guards the folder and the searches
    CString m_folder;
    std::list<std::unique_ptr<Search>> m_searches;

    std::recursive_mutex m_observerLock; // guards these, also while they are called
    std::set<CShotDetectorObserver*> m_observers;
};

} // namespace OrvanAV
