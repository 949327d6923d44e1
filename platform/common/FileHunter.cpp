#include "platform/common/FileHunter.h"

#include "platform/common/FileName.h"
#include "platform/common/KnownFiles.h"

CString OCFileHunter::LocateFile(const CString& path, const CString& title) {
    // Many clips come from one file.
    if (path.IsEmpty() || KnownFiles::Recall(path).state == KnownFiles::There || !KnownFiles::IsMissing(path)) {
        return path;
    }
    if (const auto renamed = m_moved.find(path); renamed != m_moved.end() && OCFileName::Exists(renamed->second)) {
        return renamed->second;
    }
    CString below = OCFileName::GetFile(path); // what the path has below the folder that is looked up
    for (CString folder = OCFileName::GetPath(path); folder.GetLength() > 1; folder = OCFileName::GetPath(folder)) {
        const auto moved = m_moved.find(folder);
        if (moved != m_moved.end() && KnownFiles::IsThere(OCFileName::Join(moved->second, below))) {
            return OCFileName::Join(moved->second, below);
        }
        below = OCFileName::Join(OCFileName::GetFile(folder), below);
    }
    if (m_noToAll || m_refused.contains(path)) {
        return path;
    }
    const CString found = Ask(path, title, m_noToAll);
    if (!KnownFiles::IsThere(found)) {
        m_refused.insert(path);
        return path;
    }
    // The topmost folder that has moved is the one above the last name that both paths share.
    CString from = path;
    CString to = found;
    while (OCFileName::GetFile(from) == OCFileName::GetFile(to) && from.GetLength() > 1) {
        from = OCFileName::GetPath(from);
        to = OCFileName::GetPath(to);
    }
    m_moved.insert_or_assign(from, to);
    return found;
}
