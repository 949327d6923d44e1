#include "platform/story/Lock.h"

CCriticalSection& Story::GetLock() { // never destroyed: texts may still end after main()
    static auto* const lock = new CCriticalSection;
    return *lock;
}
