#include "platform/discs/WorkFolder.h"

#include "platform/base/File.h"
#include "platform/base/FileFind.h"
#include "platform/base/Path.h"
#include "platform/common/FileName.h"
#include "platform/common/KnownFiles.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <list>
#include <sys/stat.h>

namespace {

// Locked as long as its program runs, however that ends.
struct WorkFolder {
    explicit WorkFolder(const CString& parent) : base(parent) {
        std::string name = ToNative(OCFileName::Join(base, u"kestrava-discs-XXXXXX"));
        if (mkdtemp(name.data())) {
            path = FromNative(name);
            lock.Open(OCFileName::Join(path, WorkFolderLock),
                      CFile::modeCreate | CFile::modeWrite | CFile::shareExclusive);
        }
    }
    ~WorkFolder() {
        if (!path.IsEmpty()) {
            OCFileName::DeleteDirectory(path);
        }
    }
    WorkFolder(const WorkFolder&) = delete;
    WorkFolder& operator=(const WorkFolder&) = delete;

    const CString base;
    CString path;
    CFile lock;
};

std::list<WorkFolder> folders; // of this program

// The disk of the nearest folder above that is there.
dev_t GetDisk(std::filesystem::path path) {
    struct stat status {};
    while (stat(path.c_str(), &status) != 0 && path.has_relative_path()) {
        path = path.parent_path();
    }
    return status.st_dev;
}

} // namespace

CString GetWorkFolder(const CString& base) {
    for (const WorkFolder& folder : folders) {
        if (folder.base == base && OCFileName::ExistsAsDir(folder.path)) {
            return folder.path;
        }
    }
    CreateFolder(base);
    DeleteLeftWorkFolders(base);
    return folders.emplace_back(base).path;
}

bool IsInWorkFolder(const CString& path) {
    return std::ranges::find(folders, OCFileName::GetPath(path), &WorkFolder::path) != folders.end();
}

void DeleteLeftWorkFolders(const CString& base, const CString& pattern) {
    if (KnownFiles::IsSilent(base)) {
        return;
    }
    CFileFind find;
    for (bool more = find.FindFile(OCFileName::Join(base, pattern)); more;) {
        more = find.FindNextFile();
        CFile lock;
        if (lock.Open(OCFileName::Join(find.GetFilePath(), WorkFolderLock), CFile::modeWrite | CFile::shareExclusive)) {
            OCFileName::DeleteDirectory(find.GetFilePath());
        }
    }
}

bool AreOnOneDisk(const CString& a, const CString& b) {
    return GetDisk(ToNative(FullPath(a))) == GetDisk(ToNative(FullPath(b)));
}
