#pragma once

// Where a film lies, and as which version it was read or written there: any other that is found in its place is
// somebody else's. A hash tells, since some drives round times, and others have another clock. User-interface thread
// only.

#include "platform/base/Time.h"

#include <optional>
#include <sys/types.h>

class FilmPlace {
public:
    FilmPlace() = default;                                     // never saved
    FilmPlace(const CString& path, const CString& versions);   // whatever is there is its own when none is known
    static std::optional<FilmPlace> Read(const CString& path); // none: the user has stopped waiting for the drive
    static CString GetVersion(const CString& file);            // that was just written on this computer

    const CString& GetPath() const { return m_path; }
    const CString& GetVersions() const { return m_versions; }
    // That is being saved: a drive which fails at the end has this one, or that before.
    void AddVersion(const CString& version) { m_versions += version; }

    // Where its drive was, an empty folder may stay: what is saved there cannot be seen any more once the drive is
    // back.
    bool HasDriveGone() const;
    // What another program or another computer has saved there; none: nobody has.
    struct OtherVersion {
        FILETIME written;
        bool isCertain; // else it could not be read: it may be one of its own
    };
    std::optional<OtherVersion> FindOtherVersion() const;

private:
    CString m_path;
    CString m_versions; // a text of one length for each
    std::optional<dev_t> m_drive;
};
