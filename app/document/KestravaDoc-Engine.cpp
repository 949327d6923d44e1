// The part of the document that works with its render engine: it plays the film, and knows what is in media files.

#include "app/document/DescribeAudio.h"
#include "app/document/DocumentEngine.h"
#include "app/document/DocumentHost.h"
#include "app/document/DrawObjects.h"
#include "app/document/FileSource.h"
#include "app/document/Glimpse.h"
#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/document/VideoObjects.h"
#include "app/program/BackgroundTasks.h"
#include "engine/description/Recorders.h"
#include "engine/foundation/MediaUtilities.h"
#include "engine/foundation/PictureUtilities.h"
#include "engine/mining/DecoderManager.h"
#include "engine/mining/LateFiles.h"
#include "engine/mining/Mine.h"
#include "engine/mining/MineOptions.h"
#include "engine/playback/PreviewFileManager.h"
#include "engine/playback/RenderEngine.h"
#include "engine/servers/PosterServer.h"
#include "engine/servers/WaveformServer.h"
#include "platform/base/Path.h"
#include "platform/common/FileHunter.h"
#include "platform/common/FileName.h"
#include "platform/common/KnownFiles.h"
#include "platform/common/VersionString.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/AppAttributesMgr.h"

using namespace OrvanAV;

namespace {

constexpr DWORD LongestWait = 60'000; // until the engine has come to rest
constexpr int LongestLook = 200;      // at the files of a film; those that are late are looked at when they answer
constexpr UINT ClipsAreEmptyText = 41980, FileHasGrownText = 41'984;

void OnEngineNotify(CPlayable*, NotifyMsg message, std::int64_t value, std::uintptr_t) {
    DocumentHost::Get().OnEngineNotify(message, value);
}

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

// All at once: there may be thousands. Those that nobody has described yet stay as the film knows them meanwhile. True
// when a clip is another one now.
bool LookAtClips(const std::vector<Timeline::CFileSource*>& clips, CRenderEngine* engine) {
    const LateFiles::Answers files = LateFiles::AskForAll(*engine->GetMine(), GetFiles(clips), LongestLook);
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

} // namespace

// --- The engine ------------------------------------------------------------------------------------------------------
void CKestravaDoc::StartEngine() {
    const AppAttributesMgr& settings = GetAppAttributesMgr();
    m_engine = new CRenderEngine(CRenderEngine::Use::Timeline);
    m_engine->Init(false);
    m_engine->AddObserver(OnEngineNotify, 0);
    m_engine->GetWaveformServer()->SetTaskManager(&GetBackgroundTasks());

    CMineOptions mining;
    m_engine->GetMineOptions(mining);
    const auto minerFor = [&](const char16_t* setting) {
        return settings.GetBool(setting) ? MinerType_MpegVideo : MinerType_Mpeg;
    };
    mining.mpegMiner = minerFor(u"DirectShow MPEG Import");
    mining.avchdMiner = minerFor(u"DirectShow AVCHD Import");
    m_engine->SetMineOptions(mining);
    CDecoderManager::Instance().Enable(settings.GetBool(u"Use Custom Filters"));

    CPreviewFileManager& previews = *m_engine->GetPreviewFileManager();
    previews.Enable(settings.GetBool(u"Use Preview Files"));
    previews.SetAutomatic(settings.GetBool(u"Auto Preview Files"));
    previews.SetRootFolders(GetPreviewFolders());
}

void CKestravaDoc::OnCloseDocument() {
    m_engine->RemoveObserver(OnEngineNotify, 0); // the windows that it tells go first
    CDocument::OnCloseDocument();
}

void CKestravaDoc::EndEngine() {
    m_engine->GetPreviewFileManager()->Open({});
    m_engine->Exit();
}

void CKestravaDoc::SetEngineFormats() {
    m_engine->Stop();
    m_engine->WaitForState(PlayState::Stop, LongestWait);
    m_engine->SetFormats(GetTimeline()->GetAudioMaster()->GetStreamInfo(),
                         GetTimeline()->GetVideoMaster()->GetStreamInfo());
}

void CKestravaDoc::ApplyPreviewSettings() {
    const AppAttributesMgr& settings = GetAppAttributesMgr();
    CMineOptions mining;
    m_engine->GetMineOptions(mining);
    int least = 0, most = 0, standard = 0;
    GetVideoCacheLimits(least, most, standard);
    const int cache = settings.GetInt(u"Video Cache Size");
    GetVideoCacheSizes(cache ? cache : standard, mining.largeVideoCache, mining.smallVideoCache);
    m_engine->SetMineOptions(mining);

    CVideoRenderOptions rendering = m_engine->GetVideoRenderOptions();
    rendering.useSeveralThreads = settings.GetBool(u"Multi-threaded preview");
    m_engine->SetVideoRenderOptions(rendering);

    CAVQuality quality = m_engine->GetAVQuality();
    InitQuality(quality, settings.GetInt(u"Preview Quality"));
    quality.audio.useProxies = quality.video.useProxies = settings.GetBool(u"Use Proxy Files");
    m_engine->SetAVQuality(quality, true);

    O2DDblRect borders;
    DWORD colour = 0;
    if (settings.GetBool(u"TV Safe Borders")) {
        const double margin = settings.GetInt(u"TV Safe Percent") / 200.0; // half of it on each side
        borders = O2DDblRect(margin, margin, 1 - margin, 1 - margin);
        colour = static_cast<DWORD>(settings.GetInt(u"TV Safe Colour"));
    }
    m_engine->SetPreviewBorders(borders, colour, true);
}

void CKestravaDoc::BeginFilm() {
    SetEngineFormats();
    ApplyPreviewSettings();
    NewDocumentHint hint(*this);
    SendHint(hint);
    if (GetBasket()) {
        DocumentHost::Get().ShowBasket(*GetBasket());
    }
    LocateMissingMedia();
    m_renderPosition = 0;
    UpdateRender();
    m_engine->Pause();
    if (LookAtClips(GetTimeline()->GetFileSources(), m_engine)) { // after the first picture has been asked for
        UpdateRender();
    }
}

// The preview itself draws the title that is being edited. Here it becomes transparent; if it were left out, the clips
// that it covers on its track would show.
void CKestravaDoc::UpdateRender() {
    const CTRange range(0, GetExtent().GetRight());
    Timeline::CDrawSource* const edited = DocumentHost::Get().GetEditedTitle();
    const double opacity = edited ? edited->GetOpacity() : 0;
    if (edited) {
        edited->SetOpacity(0);
    }
    const Glimpse::Describing describing(m_renderPosition);
    CVideoRenderUser* const pictures = m_engine->OpenVideoRender();
    GetTimeline()->GetVideoMaster()->RenderVideo(pictures);
    if (edited) {
        edited->SetOpacity(opacity);
    }
    CAudioRenderUser* const sound = Glimpse::GetPart() ? nullptr : m_engine->OpenAudioRender();
    if (sound) {
        DescribeSound(*GetTimeline(), *sound);
    }
    m_engine->CloseAndSeek(sound, pictures, m_renderPosition, &range);
    m_isNewForPreviewFiles = m_isNewForPreviewFiles || !Glimpse::GetPart();
    if (m_caret != m_renderPosition) {
        m_caret = m_renderPosition;
        SendHint(Hint_CaretMoved);
    }
    SendHint(Hint_PreviewFilesChanged);
}

// --- Parts that were rendered beforehand -----------------------------------------------------------------------------
// They get a description of their own, since the engine's lacks the title that is being typed.
CPreviewFileManager& CKestravaDoc::GetPreviewFiles() {
    CPreviewFileManager& files = *m_engine->GetPreviewFileManager();
    if (std::exchange(m_isNewForPreviewFiles, false)) {
        Rec::AV::Video::CRecTree film;
        GetTimeline()->GetVideoMaster()->RenderVideo(&film);
        files.SetFilm(film.GetRecList());
    }
    return files;
}

const std::vector<CTRange>& CKestravaDoc::GetPrerenderedRanges() {
    static const std::vector<CTRange> none;
    const CPreviewFileManager& files = *m_engine->GetPreviewFileManager();
    return files.IsEnabled() && files.HasFiles() ? GetPreviewFiles().GetPrerenderedRanges() : none;
}

void CKestravaDoc::PreviewFilesChanged() {
    m_engine->Refresh();
    SendHint(Hint_PreviewFilesChanged);
}

// --- The caret -------------------------------------------------------------------------------------------------------
void CKestravaDoc::Seek(CTPos position, bool byFrames, bool scrub) {
    if (byFrames) {
        const int count = static_cast<int>(position.GetSamples());
        m_engine->SeekFrames(count);
        position = m_engine->GetSeekFramePos(m_caret, count);
    } else if (position != m_caret || !m_engine->IsPause()) {
        m_engine->Seek(position, scrub);
    }
    m_caret = m_renderPosition = position;
    SendHint(Hint_CaretMoved);
}

void CKestravaDoc::SyncCaretToEngine() {
    m_caret = m_renderPosition = m_engine->GetTimelineTime();
}

bool CKestravaDoc::SaveCaret() {
    m_isCaretSaved = !m_engine->IsPlaying();
    if (m_isCaretSaved) {
        m_savedCaret = m_caret;
    }
    return m_isCaretSaved;
}

void CKestravaDoc::RestoreCaret() {
    Seek(m_savedCaret);
    m_isCaretSaved = false;
}

void CKestravaDoc::QuantizeToFrames(CTPos& position, int mode) {
    if (const CVideoStreamInfo* const video = GetTimeline()->GetVideoMaster()->GetStreamInfo()) {
        OrvanAV::QuantizeToFrames(position, video->GetFrameRate(), static_cast<QuantizeType>(mode));
    }
}

void CKestravaDoc::QuantizeCaret() {
    CTPos position = m_caret;
    QuantizeToFrames(position, Quantize_Down);
    if (position != m_caret) {
        m_engine->Seek(position);
    }
    m_caret = m_renderPosition = position;
}

// --- Media files -----------------------------------------------------------------------------------------------------
static bool LocateClips(const std::vector<Timeline::CFileSource*>& clips, OCFileHunter& hunter) {
    bool found = false;
    for (Timeline::CFileSource* const clip : clips) {
        found |= clip->Locate(hunter);
    }
    return found;
}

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
    SendHint(Hint_MediaFileChanged);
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
    return (!unread.empty() && LookAtClips(unread, document.GetRenderEngine())) || hasChanged;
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

void CKestravaDoc::LookAtFilesOf(const std::vector<Timeline::CFileSource*>& clips) {
    LookAtClips(clips, m_engine);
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
        LookAtClips(clips, m_engine);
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
