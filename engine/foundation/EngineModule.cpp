#include "engine/foundation/EngineModule.h"

#include "platform/story/Lock.h"

namespace OrvanAV {

CCriticalSection& g_csStory = Story::GetLock();
CCriticalSection& g_csGDI = *new CCriticalSection; // never destroyed: objects may still draw after main()

bool LoadResString(CString& text, UINT id) {
    return text.LoadStringW(id);
}
CString LoadResString(UINT id) {
    CString text;
    text.LoadStringW(id);
    return text;
}

} // namespace OrvanAV
