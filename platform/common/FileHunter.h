#pragma once

// Finds files that have moved since a film was saved. A folder that was found once serves for all the others in it.

#include "platform/base/String.h"
#include "platform/base/Types.h"

#include <map>
#include <set>

class OCFileHunter {
public:
    virtual ~OCFileHunter() = default;

    // Where the file is now; the same path when it is still there, or nobody knows. A drive that does not answer is no
    // reason to ask. With the time when the file was written, it is also found without asking if only a folder or a
    // drive on the way there has another name, or if it was sent together with the film.
    CString LocateFile(const CString& path, const CString& title, const FILETIME& written = {});
    void SetFilmFolder(const CString& folder) { m_filmFolder = folder; }
    void SetNoToAll(bool noToAll) { m_noToAll = noToAll; }

protected:
    // The user's answer, under this title; empty for "not this one". Set `noToAll` to be asked no more.
    virtual CString Ask(const CString& path, const CString& title, bool& noToAll) = 0;
    // Of a file that has the name and the time of the one that is gone: false when it must be another one.
    virtual bool MayBe(const CString& /*path*/, const CString& /*candidate*/) { return true; }

private:
    CString FindInRenamedFolder(const CString& path, const FILETIME& written);
    CString FindBesideFilm(const CString& path, const FILETIME& written);
    bool IsLikely(const CString& path, const CString& candidate, const FILETIME& written);
    void NoteMove(CString from, CString to, bool isGuess);

    CString m_filmFolder; // may be empty
    int m_looksBesideFilm = 0;
    std::map<CString, CString> m_moved; // folders, and files with a new name: from -> to
    std::set<CString> m_guessed;        // of these, the ones that nobody has named: a copy of one file may lie there
    std::set<CString> m_refused;        // files that the user did not find either
    std::map<CString, int> m_vainLooks; // beside folders that are gone
    bool m_noToAll = false;
};
