#pragma once

// Locks. Events, timers and waits are in Wait.h.
// Never send a message while holding one that the thread of the receiving window may want.

#include <mutex>

// May be entered again by the thread that holds it.
struct CRITICAL_SECTION {
    std::recursive_mutex mutex;
};
inline void EnterCriticalSection(CRITICAL_SECTION* section) {
    section->mutex.lock();
}
inline void LeaveCriticalSection(CRITICAL_SECTION* section) {
    section->mutex.unlock();
}
inline bool TryEnterCriticalSection(CRITICAL_SECTION* section) {
    return section->mutex.try_lock();
}

class CSyncObject {
public:
    virtual ~CSyncObject() = default;
    virtual bool Lock() = 0;
    virtual bool Unlock() = 0;
};

// Static ones can be used before and after main().
class CCriticalSection : public CSyncObject {
public:
    bool Lock() override { return EnterCriticalSection(&m_sect), true; }
    bool Unlock() override { return LeaveCriticalSection(&m_sect), true; }
    bool TryLock() { return TryEnterCriticalSection(&m_sect); } // false only when another thread holds it
    operator CRITICAL_SECTION*() { return &m_sect; }

private:
    CRITICAL_SECTION m_sect;
};

// Between threads of this process, as a critical section.
class CMutex : public CCriticalSection {};

// Holds a lock as long as it lives.
class CSingleLock {
public:
    explicit CSingleLock(CSyncObject* object, bool lockNow = false) : m_object(object) {
        if (lockNow) {
            Lock();
        }
    }
    ~CSingleLock() { Unlock(); }
    CSingleLock(const CSingleLock&) = delete;
    CSingleLock& operator=(const CSingleLock&) = delete;

    bool Lock() { return m_locked || (m_locked = m_object->Lock()); }
    bool Unlock() { return m_locked && (m_locked = false, m_object->Unlock()); }

private:
    CSyncObject* m_object;
    bool m_locked = false;
};
