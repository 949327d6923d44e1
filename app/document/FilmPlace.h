#pragma once

// The file of the open film: what others have done to it since it was read or written last. User-interface thread only.

#include "platform/base/Time.h"

#include <optional>
#include <sys/types.h>

class FilmPlace {
public:
    FilmPlace() = default; // never saved
    explicit FilmPlace(const CString& path);

    const CString& GetPath() const { return m_path; }
    // Where its drive was, an empty folder may stay: what is saved there cannot be seen any more once the drive is
    // back.
    bool HasDriveGone() const;
    // The time of what another program or another computer has saved there; none: nobody has.
    std::optional<FILETIME> FindOtherVersion() const;

    // Reads a film once, so that nobody waits for its drive again, and knows this version from now on. False: the user
    // has stopped waiting.
    static bool Read(const CString& path);
    static void KnowVersion(const CString& file); // that was just written, on this computer

private:
    CString m_path;
    std::optional<dev_t> m_drive;
};
