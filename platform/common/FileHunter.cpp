#include "platform/common/FileHunter.h"

#include "platform/base/FileFind.h"
#include "platform/common/FileName.h"
#include "platform/common/KnownFiles.h"

#include <algorithm>
#include <utility>

// Sticks and archives round times to two seconds.
static bool AreAlike(const FILETIME& a, const FILETIME& b) {
    const auto [earlier, later] = std::minmax({a.Value(), b.Value()});
    return later - earlier <= 20'000'000;
}

CString OCFileHunter::LocateFile(const CString& path, const CString& title, const FILETIME& written) {
    // Many clips come from one file.
    if (path.IsEmpty() || KnownFiles::Recall(path).state == KnownFiles::There || !KnownFiles::IsMissing(path)) {
        return path;
    }
    if (const auto renamed = m_moved.find(path); renamed != m_moved.end() && KnownFiles::IsThere(renamed->second)) {
        return renamed->second;
    }
    CString below = OCFileName::GetFile(path); // what the path has below the folder that is looked up
    for (CString folder = OCFileName::GetPath(path); folder.GetLength() > 1; folder = OCFileName::GetPath(folder)) {
        if (const auto moved = m_moved.find(folder); moved != m_moved.end()) {
            const CString candidate = OCFileName::Join(moved->second, below);
            const bool needsTime = written != FILETIME() && m_guessed.contains(folder);
            if (KnownFiles::IsThere(candidate) &&
                (!needsTime || AreAlike(KnownFiles::Ask(candidate).status.m_mtime, written))) {
                return candidate;
            }
        }
        below = OCFileName::Join(OCFileName::GetFile(folder), below);
    }
    CString found = FindInRenamedFolder(path, written);
    if (found.IsEmpty()) {
        found = FindBesideFilm(path, written);
    }
    if (!found.IsEmpty()) {
        NoteMove(path, found, true);
        return found;
    }
    if (m_noToAll || m_refused.contains(path)) {
        return path;
    }
    found = Ask(path, title, m_noToAll);
    if (!KnownFiles::IsThere(found)) {
        m_refused.insert(path);
        return path;
    }
    NoteMove(path, found, false);
    return found;
}

// The topmost folder that has moved is the one above the last name that both paths share.
void OCFileHunter::NoteMove(CString from, CString to, bool isGuess) {
    while (OCFileName::GetFile(from) == OCFileName::GetFile(to) && from.GetLength() > 1) {
        from = OCFileName::GetPath(from);
        to = OCFileName::GetPath(to);
    }
    m_moved.insert_or_assign(from, to);
    if (isGuess) {
        m_guessed.insert(from);
    } else {
        m_guessed.erase(from);
    }
}

// Looks in all neighbours of the folder that is gone, for a file of the same name and time. Files that were unpacked
// have one time in all folders: when several fit that are not copies of each other, nobody can tell.
CString OCFileHunter::FindInRenamedFolder(const CString& path, const FILETIME& written) {
    constexpr int Enough = 10; // whole folders may have been deleted
    CString below = OCFileName::GetFile(path), gone = OCFileName::GetPath(path), above = OCFileName::GetPath(gone);
    KnownFiles::Answer found;
    while (above.GetLength() > 1 && (found = KnownFiles::Ask(above)).state == KnownFiles::Missing &&
           !found.IsFolder()) {
        below = OCFileName::Join(OCFileName::GetFile(gone), below);
        gone = std::exchange(above, OCFileName::GetPath(above));
    }
    if (written == FILETIME() || above.GetLength() <= 1 || !found.IsFolder() || KnownFiles::Ask(gone).IsFolder() ||
        ++m_vainLooks[gone] > Enough) {
        return {};
    }
    CString match;
    ULONGLONG size = 0;
    CFileFind find;
    for (bool more = find.FindFile(OCFileName::Join(above, u"*")); more;) {
        more = find.FindNextFile();
        const CString candidate = OCFileName::Join(find.GetFilePath(), below);
        if (!IsLikely(path, candidate, written)) {
            continue;
        }
        const ULONGLONG found = KnownFiles::Ask(candidate).status.m_size;
        if (!match.IsEmpty() && found != size) {
            return {};
        }
        match = candidate;
        size = found;
    }
    return match;
}

// Also in folders there that have the names of the old ones.
CString OCFileHunter::FindBesideFilm(const CString& path, const FILETIME& written) {
    constexpr int Enough = 100; // over a network each look takes its time
    if (m_filmFolder.IsEmpty() || ++m_looksBesideFilm > Enough) {
        return {};
    }
    CString below = OCFileName::GetFile(path);
    for (CString folder = OCFileName::GetPath(path); folder.GetLength() > 1; folder = OCFileName::GetPath(folder)) {
        const CString candidate = OCFileName::Join(m_filmFolder, below);
        if (IsLikely(path, candidate, written)) {
            return candidate;
        }
        below = OCFileName::Join(OCFileName::GetFile(folder), below);
    }
    return {};
}

bool OCFileHunter::IsLikely(const CString& path, const CString& candidate, const FILETIME& written) {
    const auto [state, file] = KnownFiles::Ask(candidate);
    return state == KnownFiles::There && AreAlike(file.m_mtime, written) && MayBe(path, candidate);
}
