#pragma once

// What is known of files and folders, for threads that must not stand still when a drive has stopped answering: a
// network drive that sleeps, a disk that fails. The rule for the thread of the windows: it asks here before it touches
// a path, and leaves those alone that are silent. Any thread may call this.

#include "platform/base/File.h"

#include <chrono>
#include <optional>
#include <set>

class KnownFiles {
public:
    enum State {
        There,   // a file
        Missing, // also where there is a folder; see IsFolder
        Silent   // its drive does not answer, or only with errors. That is no reason to take another file
    };
    struct Answer {
        State state = Silent;
        CFileStatus status; // size, kind and last write of what is there; when it is silent, as they were last
        bool IsFolder() const { return state == Missing && (status.m_attribute & CFileStatus::directory) != 0; }
    };

    // As it is now. Waits for a drive that is slow, but less than a second, and the thread of the windows only a moment
    // when the drive was silent a short while ago. Whatever else is on it is then silent at once: nobody waits twice,
    // and no further thread is lost to it. One that gives data meanwhile is busy, and waited for longer.
    static Answer Ask(const CString& path);
    static bool IsThere(const CString& path) { return Ask(path).state == There; }
    static bool IsMissing(const CString& path) { return Ask(path).state == Missing; }
    static bool IsSilent(const CString& path) { return Ask(path).state == Silent; }
    static bool IsAnySilent(); // drive, of all that are there

    // The same for who can do without: nothing when it takes longer than a moment, as where a drive is busy.
    static std::optional<Answer> Glance(const CString& path);

    // The same for who asks again and again, as windows do when they are painted: it may be a second old.
    static Answer Recall(const CString& path);
    static bool AreSame(const CString& a, const CString& b); // two names of one file, or of one folder

    // Asks for all of these, many at once: then Recall knows them. Over a network each question takes its time.
    static void AskForAll(const std::set<CString>& paths);

    // Whoever reads a file says now and then that data comes: so a slow drive is not taken for a silent one.
    static void NoteData(const CString& path);
    static std::chrono::steady_clock::time_point GetLastData(const CString& path);
};
