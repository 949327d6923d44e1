#pragma once

// The user's own files of settings, galleries and swatches. Each begins as a copy of the one that came with the
// program, where there is one.

#include "platform/base/String.h"

class OCAppUserFile {
public:
    static OCAppUserFile& Instance();
    // Once, when the program starts: where its own files lie, and the place of the user's ("Orvan/Kestrava/2.0").
    void InitInstance(const CString& installed, const CString& subPath);

    const CString& GetRoot() const { return m_user; } // without "/" at the end

    // Where the user's file is, or is to be written: its folder exists. False when that cannot be made.
    bool GetUserRegFile(const CString& folder, const CString& name, CString& path) const;
    bool CopyOriginalRegFile(const CString& folder, const CString& name) const; // over the user's one
    CString GetUserRegFolder(const CString& name) const;                        // made when it is missing

private:
    CString m_installed;
    CString m_user;
};
