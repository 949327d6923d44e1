#pragma once

// Films store the paths of their media relative to their own folder, so that both can be moved together.

#include "platform/base/String.h"

class CArchive;

namespace Timeline {

// While one exists, paths are relative to the folder. Outside they are written in full, and read as they are.
class PathScope {
public:
    explicit PathScope(const CString& projectFolder);
    ~PathScope();
    PathScope(const PathScope&) = delete;
    PathScope& operator=(const PathScope&) = delete;
};

// While a film is written in one place, to be brought to another one: its paths are right for that.
class DestinationScope {
public:
    explicit DestinationScope(const CString& film);
    ~DestinationScope();
    DestinationScope(const DestinationScope&) = delete;
    DestinationScope& operator=(const DestinationScope&) = delete;
};
CString GetProjectFolder(const CArchive& archive); // where the film of this archive is, or will be

// Where the film was when it was written. Paths that lead nowhere from the new folder are tried from there.
void SetStoredProjectFolder(const CString& folder);
const CString& GetStoredProjectFolder(); // that of the film that was read last

CString MakeRelative(const CString& path);
CString Resolve(const CString& storedPath);

} // namespace Timeline
