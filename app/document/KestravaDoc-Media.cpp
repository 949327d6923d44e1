// What the clips of the film know of their files. They look at these when
//   a film is opened           LocateMissingMedia(), then LookAtFilesOf() all clips
//   a clip gets another file   LookAtFilesOf()
//   every few seconds          WatchMedia(), with FollowRenamedFolders() and the files that had not answered in time
//   an export begins           RefreshChangedMedia()
//   the program has written    MediaFilesChanged()
//   other decoders are chosen  UpdateCustomFilters()
// The last four come down to RefreshClips().

#include "app/document/DocumentEngine.h"
#include "app/document/DocumentHost.h"
#include "app/document/FileSource.h"
#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/document/MediaFilesHint.h"
#include "engine/foundation/MediaUtilities.h"
#include "engine/mining/DecoderManager.h"
#include "engine/mining/LateFiles.h"
#include "engine/playback/RenderEngine.h"
#include "engine/servers/PosterServer.h"
#include "platform/common/FileHunter.h"
#include "platform/common/FileName.h"
#include "platform/common/KnownFiles.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/AppAttributesMgr.h"

using namespace OrvanAV;

namespace {

constexpr int LongestLook = 200; // at the files of a film; those that are late are looked at when they answer
constexpr UINT ClipsAreEmptyText = 41980, FileHasGrownText = 41'984;

// Finds what lies in a folder or on a drive that has another name now, or beside the film. Nobody is asked for the
// rest.
class QuietHunter : public OCFileHunter {
public:
    QuietHunter(const std::vector<Timeline::CFileSource*>& clips, CRenderEngine* engine)
        : m_clips(clips), m_engine(engine) {
        SetFilmFolder(OCFileName::GetPath(GetOpenDocument()->GetPathName()));
        SetNoToAll(true);
    }

private:
    CString Ask(const CString&, const CString&, bool&) override { return {}; }
    bool MayBe(const CString& path, const CString& candidate) override {
        const Kernel::CPtr<const CMediaFileStreamsInfo> file = GetFileFormats(m_engine, candidate);
        return !file || std::ranges::all_of(m_clips, [&](const Timeline::CFileSource* clip) {
            return clip->GetFileName() != path || FitsClip(*file, *clip);
        });
    }

    const std::vector<Timeline::CFileSource*>& m_clips;
    CRenderEngine* const m_engine;
};

std::set<CString> GetFiles(const std::vector<Timeline::CFileSource*>& clips) {
    std::set<CString> paths;
    for (const Timeline::CFileSource* const clip : clips) {
        paths.insert(clip->GetFileName());
    }
    return paths;
}

bool LocateClips(const std::vector<Timeline::CFileSource*>& clips, OCFileHunter& hunter) {
    bool found = false;
    for (Timeline::CFileSource* const clip : clips) {
        found |= clip->Locate(hunter);
    }
    return found;
}

} // namespace

void CKestravaDoc::LocateMissingMedia() {
    const std::vector<Timeline::CFileSource*> clips = GetTimeline()->GetFileSources();
    QuietHunter hunter(clips, m_engine);
    std::set<CString> files = GetFiles(clips);
    if (GetBasket()) {
        GetBasket()->AddFiles(files);
    }
    KnownFiles::AskForAll(files);
    const bool foundClips = LocateClips(clips, hunter), foundMedia = GetBasket() && GetBasket()->Locate(hunter);
    if (foundMedia) {
        DocumentHost::Get().ShowBasket(*GetBasket());
    }
    if (foundClips || foundMedia) {
        SetModifiedFlag(true);
        SendHint(Hint_MediaFileChanged); // pictures of clips that were drawn meanwhile are black
    }
}

// All at once: there may be thousands. Those that nobody has described yet stay as the film knows them meanwhile.
bool CKestravaDoc::LookAtFilesOf(const std::vector<Timeline::CFileSource*>& clips) {
    const LateFiles::Answers files = LateFiles::AskForAll(*m_engine->GetMine(), GetFiles(clips), LongestLook);
    bool hasChanged = false;
    for (Timeline::CFileSource* const clip : clips) {
        if (const auto file = files.find(clip->GetFileName()); file != files.end()) {
            hasChanged |= clip->TakeOver(file->second);
        } else {
            const bool isOffline = KnownFiles::Recall(clip->GetFileName()).state != KnownFiles::There;
            hasChanged |= clip->IsOffline() != isOffline;
            clip->SetOffline(isOffline);
        }
    }
    return hasChanged;
}

std::set<CString> CKestravaDoc::GetMediaFiles() {
    return GetFiles(GetTimeline()->GetFileSources());
}

// It may only be back, or have been indexed.
static bool IsFileAsKnown(const Timeline::CFileSource& clip) {
    const CMediaStreamInfo* const known = clip.GetMediaObject()->GetStreamInfo();
    return known && FileVersion(KnownFiles::Recall(clip.GetFileName()).status) == known->GetFileVersion();
}

void CKestravaDoc::RefreshClips(const std::set<CString>* paths) {
    for (Timeline::CFileSource* const clip : GetTimeline()->GetFileSources()) {
        const CString& path = clip->GetFileName();
        if ((paths && !paths->contains(path)) || LateFiles::IsBeingRead(path)) { // then it is looked at later
            continue;
        }
        if (paths && IsFileAsKnown(*clip)) { // then the user's settings stay, its rotation for one
            clip->LookAtFile(m_engine);
        } else {
            clip->RefreshFromFile(m_engine);
        }
    }
}

void CKestravaDoc::UpdateCustomFilters() {
    const CWaitCursor wait;
    CDecoderManager::Instance().Enable(GetAppAttributesMgr().GetBool(u"Use Custom Filters"));
    m_engine->FlushFormats();
    m_engine->GetPosterServer(0)->FlushCache();
    RefreshClips();
    SendHint(Hint_CustomFilters);
}

bool CKestravaDoc::TryCustomFilters(const CString& path) {
    const auto canRead = [&] {
        const CWaitCursor wait;
        UpdateCustomFilters();
        const Kernel::CPtr<const CMediaFileStreamsInfo> streams = GetFileFormats(m_engine, path);
        return streams && !streams->HasUnhandledStreams();
    };
    if (!GetAppAttributesMgr().GetBool(u"Use Custom Filters")) {
        GetAppAttributesMgr().Set(u"Use Custom Filters", true);
        if (canRead()) {
            return true;
        }
    }
    // The usual choice did not help. Is there another?
    return CDecoderManager::HasChoicesFor(path) && ChooseDecoders() && canRead();
}

void CKestravaDoc::MediaFilesChanged(const std::set<CString>& paths) {
    for (const CString& path : paths) {
        m_engine->FlushFile(path);
    }
    KnownFiles::AskForAll(paths);
    const bool isAnyOther = std::ranges::any_of(GetTimeline()->GetFileSources(), [&](const auto* clip) {
        const CString& path = clip->GetFileName();
        return paths.contains(path) && KnownFiles::Recall(path).state == KnownFiles::There && !IsFileAsKnown(*clip);
    });
    RefreshClips(&paths);
    for (int i = 0; i < m_engine->GetPosterServerCount(); ++i) {
        CPosterServer& posters = *m_engine->GetPosterServer(i);
        if (isAnyOther) {
            posters.FlushCache();
        } else { // what was made of files that are only back is still right
            posters.FlushIncomplete();
        }
    }
    MediaFilesHint hint(paths);
    SendHint(hint);
}

// Files that did not answer in time when the film was opened. True when a clip is another one now.
static bool RefreshLateClips(CKestravaDoc& document) {
    const LateFiles::Answers files = LateFiles::TakeAnswered();
    std::vector<Timeline::CFileSource*> unread; // their drives may have woken only after that
    bool hasChanged = false;
    for (Timeline::CFileSource* const clip : document.GetTimeline()->GetFileSources()) {
        const auto file = files.find(clip->GetFileName());
        if (file != files.end() && file->second) {
            hasChanged |= clip->TakeOver(file->second);
        } else if (file != files.end()) {
            unread.push_back(clip);
        }
    }
    return (!unread.empty() && document.LookAtFilesOf(unread)) || hasChanged;
}

void CKestravaDoc::RefreshChangedMedia() {
    const bool hasLate = RefreshLateClips(*this);
    std::set<CString> changed;
    KnownFiles::AskForAll(GetMediaFiles());
    for (const Timeline::CFileSource* const clip : GetTimeline()->GetFileSources()) {
        const auto [state, file] = KnownFiles::Recall(clip->GetFileName());
        const CMediaStreamInfo* const stream = clip->GetMediaObject()->GetStreamInfo();
        if (stream && state == KnownFiles::There && FileVersion(file) != stream->GetFileVersion()) {
            changed.insert(clip->GetFileName());
        }
    }
    if (!changed.empty() || hasLate) {
        MediaFilesChanged(changed);
        UpdateRender();
    }
}

void CKestravaDoc::FollowRenamedFolders() {
    std::vector<Timeline::CFileSource*> clips = GetTimeline()->GetFileSources();
    std::erase_if(clips, [](const Timeline::CFileSource* clip) { return !clip->IsOffline(); });
    if (!m_mediaWatch.HasNewNeighbours(GetFiles(clips))) {
        return;
    }
    QuietHunter hunter(clips, m_engine);
    const bool foundClips = LocateClips(clips, hunter);
    if (foundClips) {
        LookAtFilesOf(clips);
    }
    if (DocumentHost::Get().LocateShownMedia(hunter, false) || foundClips) {
        SetModifiedFlag(true);
        SendHint(Hint_MediaFileChanged);
        UpdateRender();
    }
}

void CKestravaDoc::WatchMedia(MediaWatch::Versions others) {
    for (const Timeline::CFileSource* const clip : GetTimeline()->GetFileSources()) {
        // What a film tells of a file that it could not find is no reason to leave that out once it is back.
        const CMediaStreamInfo* const read = clip->IsOffline() ? nullptr : clip->GetMediaObject()->GetStreamInfo();
        others[clip->GetFileName()] = read ? std::optional(read->GetFileVersion()) : std::nullopt;
    }
    const std::set<CString> changed = m_mediaWatch.Look(others);
    const bool hasLate = RefreshLateClips(*this);
    if (changed.empty() && !hasLate) {
        return FollowRenamedFolders();
    }
    const auto showsEnd = [](const Timeline::CFileSource& clip) {
        return clip.GetMediaRange(false).GetRight() >= CTPos(clip.GetMediaDuration());
    };
    std::map<const Timeline::CFileSource*, CTRange> whole; // what clips show that go to the end of their file
    for (const Timeline::CFileSource* const clip : GetTimeline()->GetFileSources()) {
        if (changed.contains(clip->GetFileName()) && showsEnd(*clip)) {
            whole[clip] = clip->GetMediaRange(false);
        }
    }
    MediaFilesChanged(changed);
    FollowRenamedFolders();
    UpdateRender();
    const CTDur more(TicksPerSecond);
    const auto grown = std::ranges::find_if(whole, [&](const auto& known) { // unless what was cut off is back
        const auto& [clip, used] = known;
        return clip->GetMediaRange(false) == used && CTPos(clip->GetMediaDuration()) > used.GetRight() + more;
    });
    if (grown != whole.end()) { // it was still being copied
        const CString name = OCFileName::GetFile(grown->first->GetFileName());
        DocumentHost::Get().ShowStatusText(LoadAndFormat(FileHasGrownText, name), 10'000);
    }
    const std::set<CString> ofFilm = GetMediaFiles();
    const auto hasGone = [&](const CString& path) { return ofFilm.contains(path) && KnownFiles::IsMissing(path); };
    const auto gone = std::ranges::find_if(changed, hasGone);
    if (gone != changed.end()) {
        DocumentHost::Get().ShowStatusText(LoadAndFormat(ClipsAreEmptyText, OCFileName::GetFile(*gone)), 10'000);
    }
}
