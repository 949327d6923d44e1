#pragma once

// Where a player looks for films. Each is "MAQ00001.mp4" or a later number, with its picture beside it.

#include "platform/base/String.h"
#include "platform/common/WorkerThread.h"
#include "platform/drawing/LtBitmap.h"

CString FindFreeFilmPath(const CString& folder);                            // with the least number that no film has
bool SaveFilmPicture(OrvanGDI::CLtBitmap picture, const CString& filmPath); // small; false: it could not be written

class CCopyFilmThread : public OCWorkerThread {
public:
    CCopyFilmThread(const CString& from, const CString& to);
    ~CCopyFilmThread() override;
    bool HasSucceeded() const { return m_hasSucceeded; } // once it has finished

private:
    void Go() override;
    void OnAbort() override { m_cancel = true; }

    const CString m_from, m_to;
    std::atomic<bool> m_cancel = false;
    bool m_hasSucceeded = false;
};
