#pragma once

// What the whole engine shares: its locks and its texts.

#include "platform/base/String.h"
#include "platform/base/Sync.h"

namespace OrvanAV {

extern CCriticalSection& g_csStory; // held while titles are read or changed
extern CCriticalSection& g_csGDI;   // nothing needs it: every thread may draw

// Holds a lock as long as it lives, or until Unlock().
class CLockNow {
public:
    explicit CLockNow(CSyncObject* object) : m_lock(object, true) {}
    void Unlock() { m_lock.Unlock(); }

private:
    CSingleLock m_lock;
};

inline bool TryEnter(CRITICAL_SECTION* section) {
    return TryEnterCriticalSection(section);
}

bool LoadResString(CString& text, UINT id); // empty and false when there is none
CString LoadResString(UINT id);

} // namespace OrvanAV
