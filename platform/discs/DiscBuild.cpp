#include "platform/discs/DiscBuild.h"

#include "platform/base/FolderList.h"
#include "platform/base/LaterFlush.h"
#include "platform/base/Path.h"
#include "platform/base/Translation.h"
#include "platform/common/FileName.h"
#include "platform/discs/DiscFolder.h"
#include "platform/discs/DiscInputs.h"
#include "platform/discs/DvdAuthoring.h"
#include "platform/discs/MountedDisc.h"
#include "platform/discs/Recorder.h"
#include "platform/discs/VideoCdAuthoring.h"
#include "platform/discs/WorkFolder.h"

#include <algorithm>

using namespace OrvanBurnAS;

namespace {

// --- Room ------------------------------------------------------------------------------------------------------------
ULONGLONG GetFilmSize(const CDiscProject& project) {
    ULONGLONG size = 0;
    for (const CDiscMovie& movie : project.movies) {
        CFileStatus status;
        if (!CFile::GetStatus(movie.path, status)) {
            throw DiscFailure{FormatTranslated(u"\"%s\" was not found.", movie.path)};
        }
        size += status.m_size;
    }
    return size;
}

// An hour of work should not end at a full disk.
void CheckRoom(const CString& folder, ULONGLONG needed) {
    ULONGLONG free = 0;
    if (GetDiskFreeSpaceExW(folder, free) && free < needed) {
        throw DiscFailure{FormatTranslated(u"There is too little room in \"%s\": %d MB are needed, and %d MB are free.",
                                           folder, (needed >> 20) + 1, free >> 20)};
    }
}

struct Copying {
    DiscTask& task;
    ULONGLONG all, done = 0; // bytes
};

void CopyFile(const CString& from, const CString& to, Copying& copying) {
    const auto report = [](ULONGLONG done, ULONGLONG, void* data) {
        const auto& copying = *static_cast<Copying*>(data);
        try {
            copying.task.SetProgress(static_cast<double>(copying.done + done) / static_cast<double>(copying.all));
            return true;
        } catch (const DiscFailure&) {
            return false; // it says so again below
        }
    };
    if (!CopyFileEx(from, to, report, &copying)) {
        copying.task.CheckStopped();
        throw DiscFailure{FormatTranslated(u"\"%s\" could not be written.", to)};
    }
    CFileStatus status;
    CFile::GetStatus(from, status);
    copying.done += status.m_size;
}

void CopyContents(const CString& from, const CString& to, Copying& copying) {
    std::error_code error, unknown;
    for (const auto& entry : ListFolder(ToNative(from), error)) {
        const CString path = FromNative(entry.path().native()), copy = OCFileName::Join(to, OCFileName::GetFile(path));
        if (entry.is_directory(unknown)) {
            CreateDirectoryW(copy);
            CopyContents(path, copy, copying);
        } else {
            CopyFile(path, copy, copying);
        }
    }
    if (error) {
        throw DiscFailure{FormatTranslated(u"\"%s\" could not be written.", to)};
    }
}

// The films that the user wants to keep.
void CopyFilms(const CDiscProject& project, DiscTask& task) {
    task.CheckStopped(); // the drives may have taken long to say how much room they have
    Copying copying{task, GetFilmSize(project)};
    for (const CDiscMovie& movie : project.movies) {
        if (!movie.copy.IsEmpty()) {
            task.BeginStep(Translated(u"Copying the film"), 1);
            CopyFile(movie.path, movie.copy, copying);
        }
    }
}

// --- The disc's files ------------------------------------------------------------------------------------------------
// Of the time that it takes. A menu that moves is encoded about as fast as it plays, while films are only copied.
double GetMenuShare(const CDiscProject& project) {
    constexpr double DiskSpeed = 60e6; // bytes a second
    double seconds = 0;
    for (const CDiscMenu& menu : project.menus) {
        seconds += menu.draw ? std::max(menu.loopSeconds, 1.0) : 1;
    }
    return seconds / (seconds + static_cast<double>(GetFilmSize(project)) / DiskSpeed);
}

void Author(const CDiscProject& project, const CString& folder, int endPercent, DiscTask& task) {
    if (!project.menus.empty()) {
        task.BeginStep(Translated(u"Making the menu"), static_cast<int>(endPercent * GetMenuShare(project)));
    }
    const DiscInputs inputs(project, task);
    task.BeginStep(Translated(u"Putting the disc together"), endPercent);
    (project.type == ProjectType::DVD ? AuthorDvd : AuthorVideoCd)(project, inputs, folder, task);
}

// They are built for the task, or were long ago.
class DiscFiles {
public:
    DiscFiles(const CDiscProject& project, int endPercent, DiscTask& task) : m_folder(project.readyFolder) {
        if (m_folder.IsEmpty()) {
            m_built.emplace(project.scratchFolder);
            m_folder = m_built->GetPath();
            Author(project, m_folder, endPercent, task);
        }
    }
    const CString& GetFolder() const { return m_folder; }

private:
    std::optional<TemporaryFolder> m_built;
    CString m_folder;
};

// --- Where they go ---------------------------------------------------------------------------------------------------
void Write(ImageSource& source, const CString& path, DiscTask& task) {
    task.BeginStep(Translated(u"Writing the image"), 100);
    CheckRoom(path, source.GetSize());
    const LongWork work;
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
    image.Flush(); // which may last: who stops meanwhile keeps the old image
    task.CheckStopped();
    image.Close();
}

// The sheet names an image in the same folder.
void WriteVideoCd(const CString& sheet, const CString& drive, int speed, DiscTask& task) {
    task.BeginStep(Translated(u"Writing the disc"), 100);
    const std::string name = "./" + ToNative(OCFileName::GetFile(sheet)); // even if it begins with "-"
    task.Run({.program = "cdrdao",
              .arguments = {"write", "--device", drive.ToUtf8(), "--speed", std::to_string(speed), "-n", name},
              .folder = OCFileName::GetPath(sheet)},
             [&task](const CString& line) { // "Wrote 12 of 650 MB (Buffers 100%  96%)."
                 if (const int of = line.Find(u" of "); line.Left(6) == u"Wrote " && of >= 0) {
                     task.SetProgress(_wtof(line.Mid(6)) / std::max(_wtof(line.Mid(of + 4)), 1.0));
                 }
             });
}

} // namespace

// On some shares a file can't be changed any more once it was read, and the programs that make the disc do both. So it
// is only copied to other drives.
void BuildFolder(const CDiscProject& project, const CString& parent, DiscTask& task) {
    const ULONGLONG size = GetFilmSize(project);
    const bool isOneDisk = AreOnOneDisk(project.scratchFolder, parent);
    CheckRoom(parent, size);
    if (!isOneDisk) {
        CheckRoom(project.scratchFolder, size);
    }
    CopyFilms(project, task);
    MakeDiscFolder(project, parent, task, [&](const CString& folder) {
        if (isOneDisk) {
            return Author(project, folder, 100, task);
        }
        const DiscFiles files(project, 70, task);
        task.BeginStep(Translated(u"Copying the disc"), 100);
        Copying copying{task, size};
        CopyContents(files.GetFolder(), folder, copying);
    });
    KeepName(OCFileName::Join(parent, project.label)); // also that the unfinished folder has gone
}

void BuildImage(const CDiscProject& project, const CString& path, DiscTask& task) {
    const ULONGLONG size = GetFilmSize(project);
    CheckRoom(path, size);
    CheckRoom(project.scratchFolder, AreOnOneDisk(project.scratchFolder, path) ? 2 * size : size);
    CopyFilms(project, task);
    if (project.type == ProjectType::DVD) {
        const DiscFiles files(project, 70, task);
        FolderImage source(files.GetFolder(), project.label, task);
        return Write(source, path, task);
    }
    const CString name = OCFileName::GetFile(path), sheet = GetCueSheetPath(path);
    if (OCFileName::Exists(sheet)) {
        CheckCueSheet(sheet, name); // that of another image stays
    }
    const DiscFiles files(project, 70, task);
    FileImage source(OCFileName::Join(files.GetFolder(), videoCdImage));
    Write(source, path, task);
    CopyCueSheet(OCFileName::Join(files.GetFolder(), videoCdSheet), sheet, name);
}

void BuildDisc(const CDiscProject& project, const CString& drive, int speed, DiscTask& task) {
    const ULONGLONG size = GetFilmSize(project);
    CheckRoom(project.scratchFolder, size);
    CopyFilms(project, task);
    if (project.type == ProjectType::VCD) {
        const DiscFiles files(project, 20, task);
        const CString sheet = OCFileName::Join(files.GetFolder(), videoCdSheet);
        CheckCueSheet(sheet, videoCdImage);
        return WriteVideoCd(sheet, drive, speed, task);
    }
    Recorder recorder(drive);
    recorder.CheckMedium(size);
    const DiscFiles files(project, 10, task);
    FolderImage source(files.GetFolder(), project.label, task);
    recorder.Write(source, speed, task);
}

void WriteImageToDisc(const CString& path, const CString& drive, int speed, DiscTask& task) {
    if (IsVideoCdImage(path)) {
        CheckCueSheet(GetCueSheetPath(path), OCFileName::GetFile(path));
        return WriteVideoCd(GetCueSheetPath(path), drive, speed, task);
    }
    Recorder recorder(drive);
    FileImage source(path);
    recorder.Write(source, speed, task);
}

void EraseDisc(const CString& drive, DiscTask& task) {
    task.BeginStep(Translated(u"Erasing the disc"), 100);
    const std::string address = drive.ToUtf8();
    if (!IsMounted(address)) {
        return Recorder(drive).Erase(task);
    }
    try {
        Unmount(address, task);
        Recorder(drive).Erase(task);
    } catch (const DiscFailure&) {
        MountAgain(address); // clips of the film may lie there
        throw;
    }
}
