#include "platform/discs/DiscFolder.h"

#include "platform/base/File.h"
#include "platform/base/FileFind.h"
#include "platform/base/LaterFlush.h"
#include "platform/base/Path.h"
#include "platform/base/Translation.h"
#include "platform/common/FileName.h"
#include "platform/discs/WorkFolder.h"

#include <algorithm>

using namespace OrvanBurnAS;

namespace {

constexpr char16_t Extension[] = u".qdi";

void CheckPlace(const CString& folder, const CString& label) {
    if (label.IsEmpty() || label == u"." || label == u".." || label.FindOneOf(u"/\\") >= 0 ||
        OCFileName::IsAbsolute(label)) {
        throw DiscFailure{FormatTranslated(u"A folder can't be called \"%s\". Give the disc another name.", label)};
    }
    if ((OCFileName::Exists(folder) || OCFileName::ExistsAsDir(folder)) &&
        !CQDIInfo::Read(OCFileName::Join(folder, label + Extension))) {
        throw DiscFailure{
            FormatTranslated(u"\"%s\" is there already, and is no disc. Choose another name or folder.", folder)};
    }
}

bool IsPartOfDisc(const CString& name, const CString& label) {
    constexpr const char16_t* Parts[] = {u"VIDEO_TS", u"AUDIO_TS", u"disc.cue", u"disc.bin"};
    return std::ranges::find(Parts, name.View()) != std::end(Parts) || name == label + Extension;
}

// True when nothing but the old disc is left there.
bool TakeOverOtherFiles(const CString& from, const CString& to, const CString& label) {
    CFileFind find;
    bool more = find.FindFile(OCFileName::Join(from, u"*")), isDone = !find.HasFailed();
    while (more) {
        more = find.FindNextFile();
        isDone &= IsPartOfDisc(find.GetFileName(), label) ||
                  MoveFileW(find.GetFilePath(), OCFileName::Join(to, find.GetFileName()));
    }
    return isDone;
}

} // namespace

void MakeDiscFolder(const CDiscProject& project, const CString& parent, const DiscTask& task,
                    const std::function<void(const CString&)>& build) {
    const CString folder = OCFileName::Join(parent, project.label);
    CheckPlace(folder, project.label);
    // The program may end before the disc is complete, and this is a folder of the user.
    const CString unfinished = FormatTranslated(u"%s (unfinished)", project.label);
    DeleteLeftWorkFolders(parent, unfinished + u"-*");
    const TemporaryFolder beside(parent, unfinished);
    CFile lock;
    lock.Open(beside.GetPath(WorkFolderLock), CFile::modeCreate | CFile::modeWrite | CFile::shareExclusive);
    const CString built = beside.GetPath(u"new");
    CreateDirectoryW(built);
    build(built);
    CQDIInfo::Write(project, OCFileName::Join(built, project.label + Extension));
    const auto checkFlushed = [&](bool isFlushed) { // who hears that it is finished may unplug the drive
        if (!isFlushed) {
            throw DiscFailure{FormatTranslated(
                u"The disc could not be written to \"%s\". Is there room, and is the drive still connected?", parent)};
        }
    };
    checkFlushed(FlushFolder(built));

    CheckPlace(folder, project.label); // it took a while
    task.CheckStopped();
    OCFileName old(folder);
    old.MakeUnique();
    const bool isReplaced = OCFileName::ExistsAsDir(folder) && MoveFileW(folder, old);
    if (!MoveFileW(built, folder)) {
        if (isReplaced) {
            MoveFileW(old, folder);
        }
        throw DiscFailure{
            MoveFileW(built, old) // somebody may be looking into the old one
                ? FormatTranslated(u"The old disc could not be replaced. The new one is complete, and was kept as\n%s",
                                   CString(old))
                : FormatTranslated(u"The disc could not be put into the folder \"%s\".", parent)};
    }
    checkFlushed(FlushNames(parent)); // the old disc stays until then
    if (isReplaced && TakeOverOtherFiles(old, folder, project.label)) {
        OCFileName::DeleteDirectory(old);
    }
}
