#pragma once

// What is known of files, for threads that must not stand still when a drive has stopped answering: a network drive
// that sleeps, a disk that fails. Each file is asked on a thread of its own. Any thread may call this.

#include "platform/base/File.h"

#include <chrono>

class KnownFiles {
public:
    enum State {
        There,
        Missing,
        Silent // its drive does not answer, or only with errors. That is no reason to take another file
    };
    struct Answer {
        State state = Silent;
        CFileStatus status; // of one that is there
    };

    // As the file is now. Waits a moment for a drive that is slow, and no longer once it is known to be silent; then
    // the answer before, if there was one, still holds.
    static Answer Ask(const CString& path);
    static bool IsThere(const CString& path) { return Ask(path).state == There; }
    static bool IsMissing(const CString& path) { return Ask(path).state == Missing; }

    // The same for who asks again and again, as windows do when they are painted: it may be a second old.
    static Answer Recall(const CString& path);
    static bool IsSilent(const CString& path) { return Recall(path).state == Silent; } // also for a folder
    // The drive is silent now, and has been for longer than a slow one, whatever was known of the file before.
    static bool IsHeldUp(const CString& path);
    // For who would stand still with the drive: waits until it answers, or has been silent for longer than a slow one.
    static bool DoesAnswer(const CString& path);
    static bool IsAnySilent(); // of all that were asked
};
