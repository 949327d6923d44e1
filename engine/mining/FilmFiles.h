#pragma once

// What the files of a film hold, for the thread that makes its frames. That needs it for every clip of every frame, and
// must not stand still when the drive of one of them has stopped answering: threads of their own look at the files,
// once in a while, and a file that does not answer counts as missing until it does.

#include "engine/foundation/MediaFileStreams.h"
#include "platform/base/Wait.h"

#include <functional>
#include <map>

namespace OrvanAV {

class CMine;
class RenderServices;

class FilmFiles {
public:
    // The events end every wait. `onLateAnswer` is called when a file that counted as missing has answered, on any
    // thread.
    FilmFiles(RenderServices& engine, HANDLE exit, HANDLE obsolete, std::function<void()> onLateAnswer);
    ~FilmFiles();

    void SetPatience(DWORD ms) { m_patience = ms; }                              // with a file that is not known yet
    bool Get(Kernel::CPtr<CMediaFileStreamsInfo>& streams, const CString& path); // false when it cannot be read
    void Forget() { m_forgets = true; } // one is known to have changed. Any thread

private:
    class File;

    RenderServices& m_engine;
    const HANDLE m_exit;
    const HANDLE m_obsolete;
    const std::function<void()> m_onLateAnswer;
    std::atomic<DWORD> m_patience = 5'000;
    std::atomic<bool> m_forgets = false;
    std::map<CString, Kernel::CPtr<File>> m_files;
};

} // namespace OrvanAV
