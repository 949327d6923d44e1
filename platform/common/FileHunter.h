#pragma once

// Finds files that have moved since a film was saved. A folder that was found once serves for all the others in it.

#include "platform/base/String.h"

#include <map>
#include <set>

class OCFileHunter {
public:
    virtual ~OCFileHunter() = default;

    // Where the file is now; the same path when it is still there, or nobody knows. A drive that does not answer is no
    // reason to ask.
    CString LocateFile(const CString& path, const CString& title);
    void ResetNoToAll() { m_noToAll = false; }

protected:
    // The user's answer, under this title; empty for "not this one". Set `noToAll` to be asked no more.
    virtual CString Ask(const CString& path, const CString& title, bool& noToAll) = 0;

private:
    std::map<CString, CString> m_moved; // folders, and files with a new name: from -> to
    std::set<CString> m_refused;        // files that the user did not find either
    bool m_noToAll = false;
};
