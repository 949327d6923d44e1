#include "platform/discs/DiscBuild.h"

#include "platform/base/Path.h"
#include "platform/discs/DiscFolder.h"
#include "platform/discs/DvdAuthoring.h"
#include "platform/discs/ImageSource.h"
#include "platform/discs/WorkFolder.h"

using namespace OrvanBurnAS;

namespace {

ULONGLONG GetFilmSize(const CDiscProject& project) {
    ULONGLONG size = 0;
    for (const CDiscMovie& movie : project.movies) {
        CFileStatus status;
        if (!CFile::GetStatus(movie.path, status)) {
            throw DiscFailure{u"\"" + movie.path + u"\" was not found."};
        }
        size += status.m_size;
    }
    return size;
}

// An hour of work should not end at a full disk.
void CheckRoom(const CString& folder, ULONGLONG needed) {
    ULONGLONG free = 0;
    if (GetDiskFreeSpaceExW(folder, free) && free < needed) {
        CString reason;
        reason.Format(u"There is too little room in \"%s\": %d MB are needed, and %d MB are free.", folder,
                      (needed >> 20) + 1, free >> 20);
        throw DiscFailure{reason};
    }
}

void WriteImage(ImageSource& source, const CString& path, DiscTask& task) {
    CReplaceFile image;
    image.OpenOrThrow(path, CFile::modeCreate | CFile::modeWrite);
    std::vector<BYTE> block(1 << 20);
    ULONGLONG done = 0;
    while (const std::size_t count = source.Read(block.data(), block.size())) {
        image.Write(block.data(), static_cast<UINT>(count));
        done += count;
        task.SetProgress(static_cast<double>(done) / static_cast<double>(source.GetSize()));
    }
    source.Finish(task);
    image.Close();
}

} // namespace

void BuildFolder(const CDiscProject& project, const CString& parent, DiscTask& task) {
    CheckRoom(parent, GetFilmSize(project));
    MakeDiscFolder(project, parent, [&](const CString& folder) {
        task.BeginStep(u"Putting the disc together", 100);
        AuthorDvd(project, folder, task);
    });
}

void BuildImage(const CDiscProject& project, const CString& path, DiscTask& task) {
    const ULONGLONG size = GetFilmSize(project);
    CheckRoom(path, size);
    CheckRoom(project.scratchFolder, AreOnOneDisk(project.scratchFolder, path) ? 2 * size : size);
    const TemporaryFolder disc(project.scratchFolder);
    task.BeginStep(u"Putting the disc together", 70);
    AuthorDvd(project, disc.GetPath(), task);
    task.BeginStep(u"Writing the image", 100);
    FolderImage source(disc.GetPath(), project.label, task);
    WriteImage(source, path, task);
}
