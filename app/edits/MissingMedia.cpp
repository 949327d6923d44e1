#include "app/edits/MissingMedia.h"

#include "app/document/DocumentEngine.h"
#include "app/document/DocumentHost.h"
#include "app/document/FileSource.h"
#include "app/document/KestravaDoc.h"
#include "app/document/Media.h"
#include "app/document/MediaBin.h"
#include "app/document/Timeline.h"
#include "app/edits/ClipCmds.h"
#include "app/edits/Texts.h"
#include "engine/playback/RenderEngine.h"
#include "platform/base/Translation.h"
#include "platform/common/FileHunter.h"
#include "platform/common/FileName.h"
#include "platform/common/KnownFiles.h"
#include "platform/windows/ChoiceBox.h"
#include "platform/windows/MessageBox.h"
#include "ui/program/Program.h"

#include <algorithm>
#include <functional>

using namespace OrvanAV;
using namespace Timeline;

namespace {

constexpr UINT TimelineFileNotFound = 673, MediaPaneFileNotFound = 674;

// A song is easily taken for the film of the same name, and one recording for another.
bool CanReplace(const CString& path, const CString& found) {
    std::vector<CFileSource*> clips = GetOpenDocument()->GetTimeline()->GetFileSources();
    std::erase_if(clips, [&](const CFileSource* clip) { return clip->GetFileName() != path; });
    if (!std::ranges::all_of(clips, [&](CFileSource* clip) { return CheckReplacement(*clip, found); })) {
        return false;
    }
    const Kernel::CPtr<const CMediaFileStreamsInfo> file = GetFileFormats(GetRenderEngine(), found);
    return !file || std::ranges::all_of(clips, [&](const CFileSource* clip) { return FitsClip(*file, *clip); }) ||
           AfxMessageBox(FormatTranslated(u"\"%s\" has another length or another picture size than \"%s\".\nDo you "
                                          u"want to use it all the same?",
                                          OCFileName::GetFile(found), OCFileName::GetFile(path)),
                         MB_YESNO | MB_ICONQUESTION) == IDYES;
}

class CMediaFileHunter : public OCFileHunter {
public:
    CString Find(const CString& path) {
        const bool hasClips = m_filesOfClips.contains(path);
        return LocateFile(path, LoadResourceString(hasClips ? TimelineFileNotFound : MediaPaneFileNotFound));
    }

    // For a file that is there, but not what the film needs.
    CString FindOther(const CString& path) {
        bool noToAll = false;
        return Ask(path, LoadResourceString(TimelineFileNotFound), noToAll);
    }

private:
    CString Ask(const CString& path, const CString& title, bool& noToAll) override {
        CString found;
        do {
            found = DocumentHost::Get().AskForFile(path, title, noToAll);
        } while (!found.IsEmpty() && !CanReplace(path, found));
        return found;
    }

    const std::set<CString> m_filesOfClips = GetOpenDocument()->GetMediaFiles();
};

bool IsMissing(const CString& path) {
    return KnownFiles::Recall(path).state == KnownFiles::Missing;
}

std::set<CString> GetMissingFiles() {
    std::set<CString> files = GetOpenDocument()->GetMediaFiles();
    if (const std::unique_ptr<CMediaBasket> basket = DocumentHost::Get().CreateBasket()) {
        basket->AddFiles(files);
    }
    KnownFiles::AskForAll(files);
    std::erase_if(files, std::not_fn(IsMissing));
    return files;
}

void Find(const std::set<CString>& missing, CMediaFileHunter& hunter) {
    std::map<CString, CString> moved;
    for (const CString& path : missing) {
        if (const CString found = hunter.Find(path); found != path) {
            moved[path] = found;
        }
    }
    if (!moved.empty()) {
        CCmdSession step(GetOpenDocument(), LoadResourceString(Text_MoveMedia));
        step.Do(new MoveMediaCmd(moved));
        hunter.SetNoToAll(true);
        DocumentHost::Get().LocateShownMedia(hunter, true);
    }
}

bool WantsToFind(const std::set<CString>& missing) {
    const CString& first = *missing.begin();
    ChoiceBox question;
    question.text =
        (missing.size() == 1
             ? FormatTranslated(u"\"%s\" is not in its folder any more:\n%s", OCFileName::GetFile(first),
                                OCFileName::GetPath(first))
             : FormatTranslated(u"%d files of this film are not in their folders any more. One of them is\n%s",
                                missing.size(), first)) +
        u"\n\n" +
        Translated(
            u"Do you want to show where it is now? Until then it is empty in the film. You can also double-click "
            u"it later.");
    question.icon = MB_ICONQUESTION;
    question.buttons = {Translated(u"&Find..."), Translated(u"&Later")};
    question.escapeButton = 1;
    question.isOver = [&missing] { // the drive was only not connected yet
        return std::ranges::none_of(missing, IsMissing);
    };
    return question.Show() == 0;
}

} // namespace

void AskForMissingMedia() {
    CKestravaDoc* const film = GetOpenDocument();
    if (!film || film->GetRenderEngine()->IsPlaying() || !film->TakeNewlyOpened()) {
        return;
    }
    if (const std::set<CString> missing = GetMissingFiles(); !missing.empty() && WantsToFind(missing)) {
        CMediaFileHunter hunter;
        Find(missing, hunter);
    }
}

bool CheckReplacement(CFileSource& clip, const CString& path) {
    const bool isReadable = GetFileFormats(GetRenderEngine(), path) != nullptr;
    const bool suits = isReadable && clip.CanShow(path, GetRenderEngine());
    if (!suits) {
        const CString name = OCFileName::GetFile(path);
        AfxMessageBox(!isReadable                        ? FormatTranslated(u"\"%s\" cannot be read.", name)
                      : clip.GetMediaObject()->IsVideo() ? FormatTranslated(u"\"%s\" has no picture.", name)
                                                         : FormatTranslated(u"\"%s\" has no sound.", name),
                      MB_ICONINFORMATION);
    }
    return suits;
}

void LocateMissingFile(const CString& path) {
    CMediaFileHunter hunter;
    if (KnownFiles::IsThere(path)) {
        if (const CString found = hunter.FindOther(path); !found.IsEmpty() && found != path) {
            ExecuteCmd(new MoveMediaCmd(std::map<CString, CString>{{path, found}}), GetOpenDocument());
        }
        return;
    }
    hunter.Find(path);
    hunter.SetNoToAll(true);
    std::set<CString> missing = GetMissingFiles();
    missing.insert(path); // it may be one of the library
    Find(missing, hunter);
}
