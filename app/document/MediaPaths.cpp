#include "app/document/MediaPaths.h"

#include "engine/mining/ProxyManager.h"
#include "platform/base/Archive.h"
#include "platform/common/FileName.h"
#include "platform/common/KnownFiles.h"

#include <map>

namespace Timeline {

namespace {

CString destination;   // empty: a film stays where it is written
CString projectFolder; // of the film that is being read or written; empty outside of it
CString storedFolder;  // where that film was before; kept until the next one
// Many clips can show one file, and over a network each question takes its time.
std::map<CString, CString> relativePaths; // to that folder, as far as they are known
std::map<CString, bool> missing;          // files that were asked for

bool IsMissing(const CString& path) { // and not only silent: the next save keeps what this decides
    const auto [known, isNew] = missing.try_emplace(path);
    if (isNew) {
        known->second = KnownFiles::IsMissing(path);
    }
    return known->second;
}

// Films may be made elsewhere and so begin with the name of a folder that every user has.
bool ResolveKnownFolder(const CString& path, CString& resolved) {
    constexpr struct {
        const char16_t* name;
        int folder;
    } Known[] = {{u"<MyDocs>", 5}, {u"<Desktop>", 0}};
    const CString first = path.SpanExcluding(u"\\/");
    for (const auto& [name, folder] : Known) {
        if (first == name) {
            resolved = OCFileName::Join(OCFileName::GetCSIDL(folder), path.Mid(first.GetLength() + 1));
            return true;
        }
    }
    return false;
}

} // namespace

PathScope::PathScope(const CString& folder) {
    projectFolder = OCFileName::ToUNC(folder);
    storedFolder.Empty();
}
PathScope::~PathScope() {
    projectFolder.Empty();
    relativePaths.clear();
    missing.clear();
}

DestinationScope::DestinationScope(const CString& film) {
    destination = film;
}
DestinationScope::~DestinationScope() {
    destination.Empty();
}

CString GetProjectFolder(const CArchive& archive) {
    return OCFileName::GetPath(destination.IsEmpty() ? archive.m_strFileName : destination);
}

void SetStoredProjectFolder(const CString& folder) {
    storedFolder = OCFileName::ToUNC(folder);
}

const CString& GetStoredProjectFolder() {
    return storedFolder;
}

CString MakeRelative(const CString& path) {
    if (path.IsEmpty() || projectFolder.IsEmpty()) {
        return OCFileName::ToUNC(path);
    }
    const auto [known, isNew] = relativePaths.try_emplace(path);
    if (isNew) {
        known->second = OCFileName::GetRelativePath(projectFolder, path);
    }
    return known->second.IsEmpty() ? OCFileName::ToUNC(path) : known->second;
}

CString Resolve(const CString& storedPath) {
    CString resolved;
    if (storedPath.IsEmpty() || projectFolder.IsEmpty() || ResolveKnownFolder(storedPath, resolved)) {
        return resolved.IsEmpty() ? storedPath : resolved;
    }
    if (OCFileName::IsAbsolute(storedPath)) {
        return OCFileName::ToUNC(storedPath);
    }
    const CString here = OCFileName::ToUNC(OCFileName::Join(projectFolder, storedPath));
    const CString there =
        storedFolder.IsEmpty() ? storedPath : OCFileName::ToUNC(OCFileName::Join(storedFolder, storedPath));
    if (there != here && IsMissing(here)) {
        return there;
    }
    OrvanAV::CProxyManager::Instance().OnSourcePathChanged(there, here); // the film has moved, with its media
    return here;
}

} // namespace Timeline
