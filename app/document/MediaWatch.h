#pragma once

// Notices when media files are written by other programs, go, or come back, also with a drive that slept. It looks at
// them on a thread of its own, since a drive that has stopped answering holds up whoever asks. Used by one thread.

#include "platform/common/FileVersion.h"

#include <map>
#include <memory>
#include <optional>
#include <set>

class MediaWatch {
public:
    using Versions = std::map<CString, std::optional<FileVersion>>; // none: the file is not there
    static constexpr FileVersion Unread{};

    // Begins to look at these files, and answers which have changed since an earlier call, or since they were read: for
    // each, the version is that which was read, none if it could not be. To be called every few seconds: a
    // change counts once the file has been the same twice, since many are written for minutes.
    std::set<CString> Look(const Versions& files);

    // Of folders that were renamed, or whose drive comes back under another name: true when something new stands beside
    // one of those in which these files were. Then they may be there.
    bool HasNewNeighbours(const std::set<CString>& files);

private:
    struct Round;

    std::shared_ptr<Round> m_round; // the last one; null before the first
    Versions m_seen;                // by the round before
    Versions m_told;
    std::set<CString> m_asleep;          // in the round before
    std::map<CString, FILETIME> m_above; // the folders that are gone: when their names were written last
    int m_newLooks = 0;
};
