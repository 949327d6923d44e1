#include "app/panes/MediaGallery.h"

#include "app/document/KestravaDoc.h"
#include "app/document/MediaFilesHint.h"
#include "app/document/SelectionCreators.h"
#include "app/edits/FilmTimes.h"
#include "app/panes/Texts.h"
#include "app/program/MainWindow.h"
#include "app/storyboard/Storyboard.h"
#include "app/storyboard/StoryboardDragDropSession.h"
#include "app/timeline/tools/SourceDragDropSession.h"
#include "engine/foundation/PictureUtilities.h"
#include "engine/servers/ServerMessages.h"
#include "platform/common/KnownFiles.h"
#include "platform/windows/Input.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

#include <algorithm>
#include <iterator>

using namespace OrvanAV;
using OrvanUiGdi::TreeList::Cell;
using OrvanUiGdi::TreeList::Folder;
using OrvanUiGdi::TreeList::Item;

namespace {

constexpr int MostProbes = 4;                       // at a time
constexpr std::chrono::milliseconds Patience(2000); // a file that gives nothing does not hold up the others
constexpr UINT_PTR PatienceTimer = 1;

std::vector<CFileCell*> FileCellsOf(const std::vector<Cell*>& cells) {
    std::vector<CFileCell*> files;
    for (Cell* cell : cells) {
        if (auto* const file = dynamic_cast<CFileCell*>(cell)) {
            files.push_back(file);
        }
    }
    return files;
}

} // namespace

BEGIN_MESSAGE_MAP(CMediaGallery, GalleryWnd)
ON_MESSAGE(WM_FILE_DESCRIBED, OnFileDescribed)
ON_MESSAGE(FilePosterReady, OnPoster)
ON_MESSAGE(WM_TIMER, OnTimer)
ON_MESSAGE(WM_SHOWWINDOW, OnShowWindow)
ON_COMMAND(ID_MEDIA_CREATE_INDEX, OnCreateIndex)
ON_COMMAND(ID_MEDIA_CONVERT_MP3, OnConvertMp3)
END_MESSAGE_MAP()

bool CMediaGallery::Create(CWnd* parent, UINT id) {
    if (!GalleryWnd::Create(parent, id)) {
        return false;
    }
    InsertColumn(DurationColumn, LoadResourceString(IDS_COLUMN_DURATION));
    return true;
}

std::vector<CFileCell*> CMediaGallery::GetFileCells() const {
    return FileCellsOf(GetRootFolder().GetAllCells());
}
std::vector<CFileCell*> CMediaGallery::GetSelectedFileCells() const {
    return FileCellsOf(GetSelectedCells());
}

std::vector<CMediaCell*> CMediaGallery::GetCellsForFilm() const {
    std::vector<CMediaCell*> media;
    for (Item* item : GetSelectedItems()) {
        auto* const folder = dynamic_cast<Folder*>(item);
        for (Cell* cell : folder ? folder->GetAllCells() : std::vector{static_cast<Cell*>(item)}) {
            if (!cell->IsFilteredOut()) {
                media.push_back(static_cast<CMediaCell*>(cell));
            }
        }
    }
    return media;
}

bool CMediaGallery::IsPreviewEnabled() const {
    return GalleryWnd::IsPreviewEnabled() && GetAppAttributesMgr().GetBool(u"Media Preview");
}

// --- What is in the files --------------------------------------------------------------------------------------------
// Lists them anew: after any other change than one more answer. With thousands of files that takes a moment.
void CMediaGallery::ProbeFiles() {
    m_probed.clear();
    m_waiting.clear();
    if (!m_hWnd || !(GetStyle() & WS_VISIBLE) || !GetRenderEngine()) { // a library that nobody looks at can wait
        return;
    }
    for (CFileCell* file : GetFileCells()) {
        if (file->GetState() == CFileCell::Probing) {
            m_probed.push_back(file);
        } else if (file->GetState() == CFileCell::Waiting) {
            m_waiting.push_back(file);
        }
    }
    std::ranges::stable_partition(m_waiting,
                                  [](const CFileCell* file) { return !file->GetVisibleRect().IsRectEmpty(); });
    ProbeNextFiles();
}

void CMediaGallery::ProbeNextFiles() {
    const auto recently = std::chrono::steady_clock::now() - Patience;
    auto running = std::ranges::count_if(m_probed, [&](const CFileCell* file) {
        const auto lastSign = std::max(file->GetProbeStart(), KnownFiles::GetLastData(file->GetPath()));
        return file->GetState() == CFileCell::Probing && lastSign > recently;
    });
    for (; !m_waiting.empty() && running < MostProbes; m_waiting.pop_front()) {
        if (CFileCell* const file = m_waiting.front(); file->GetState() == CFileCell::Waiting) {
            file->StartProbing(*this);
            m_probed.push_back(file);
            ++running;
        }
    }
    if (!m_waiting.empty()) {
        SetTimer(PatienceTimer, static_cast<UINT>(Patience.count()));
    }
}

void CMediaGallery::OnTimer(UINT_PTR id) {
    if (id != PatienceTimer) {
        return GalleryWnd::OnTimer(id);
    }
    KillTimer(id);
    ProbeFiles();
}

void CMediaGallery::OnShowWindow(bool show, UINT reason) {
    GalleryWnd::OnShowWindow(show, reason);
    if (show) {
        SetTimer(PatienceTimer, 0); // once it is there
    }
}

LRESULT CMediaGallery::OnFileDescribed(WPARAM request, LPARAM result) {
    std::erase_if(m_probed, [&](CFileCell* file) {
        return file->OnFileDescribed(static_cast<int>(request), SUCCEEDED(static_cast<HRESULT>(result)));
    });
    ProbeNextFiles();
    return GetParent()->SendMessage(WM_FILE_DESCRIBED, request, result);
}

LRESULT CMediaGallery::OnPoster(WPARAM, LPARAM cell) {
    ReplyMessage(0);                         // the server goes on
    for (CFileCell* file : GetFileCells()) { // it may be gone
        if (reinterpret_cast<LPARAM>(file) == cell) {
            file->OnPoster();
        }
    }
    return 0;
}

void CMediaGallery::OnVisibleSetChanged() {
    for (CFileCell* file : GetFileCells()) {
        if (file->GetVisibleRect().IsRectEmpty()) {
            file->ReleasePoster();
        }
    }
    ProbeFiles();
    GalleryWnd::OnVisibleSetChanged();
}

void CMediaGallery::OnHint(HintObject& hint) {
    switch (hint.GetID()) {
    case Hint_MiningStarted:
        std::ranges::for_each(GetFileCells(), &CFileCell::RefreshPoster);
        break;
    case Hint_CustomFilters:
    case Hint_MediaFileChanged: {
        const auto* const changed = dynamic_cast<const MediaFilesHint*>(&hint);
        for (CFileCell* const file : GetFileCells()) {
            if (hint.GetID() == Hint_CustomFilters) {
                file->Restart();
            } else if (!changed || changed->GetPaths().contains(file->GetPath()) ||
                       file->GetState() == CFileCell::Failed) { // others may have come back with the same drive
                file->RestartIfChanged();
            }
        }
        Invalidate(false);
        ProbeFiles();
        break;
    }
    default:
        break;
    }
}

void CMediaGallery::OnCreateIndex() {
    std::ranges::for_each(GetSelectedFileCells(), &CFileCell::StartIndexing);
}

void CMediaGallery::OnConvertMp3() {
    std::ranges::for_each(GetSelectedFileCells(), &CFileCell::StartConverting);
}

void CMediaGallery::NotifyIndexed(const CString& path, bool success) {
    for (CFileCell* file : GetFileCells()) {
        if (file->GetPath() == path) {
            file->IndexDone(success);
        }
    }
    ProbeFiles();
}

// --- Clips -----------------------------------------------------------------------------------------------------------
std::unique_ptr<DragDropSession> CMediaGallery::CreateDragSession() {
    const SourceSelection clips = CreateClips();
    AVSourceGetter made;
    clips.Traverse(made);
    if (clips.IsEmpty()) {
        return nullptr;
    }
    if (IsStoryboardMode()) {
        return std::make_unique<StoryboardDragDropSession>(made.sounds, made.pictures);
    }
    return std::make_unique<SourceDragDropSession>(made.sounds, made.pictures);
}

void CMediaGallery::OnDropped() {
    GalleryWnd::OnDropped();
    SayWhatWasLeftOut();
}

// Files that cannot be read. And only the storyboard has a place for sounds that come together with pictures.
void CMediaGallery::SayWhatWasLeftOut() const {
    const std::vector<CMediaCell*> cells = GetCellsForFilm();
    const auto isSound = [](const CMediaCell* cell) { return cell->HasAudio() && !cell->HasVideo(); };
    const auto isEmpty = [](const CMediaCell* cell) { return !cell->HasAudio() && !cell->HasVideo(); };
    const auto isBeingRead = [](const CMediaCell* cell) {
        const auto* const file = dynamic_cast<const CFileCell*>(cell);
        return file && file->IsBeingRead();
    };
    if (!IsStoryboardMode() && std::ranges::any_of(cells, &CMediaCell::HasVideo) &&
        std::ranges::any_of(cells, isSound)) {
        ShowStatusMessage(IDS_SOUNDS_LEFT_OUT, 8000);
    } else if (std::ranges::any_of(cells, isBeingRead)) {
        ShowStatusMessage(IDS_SOME_ARE_READ, 8000);
    } else if (std::ranges::any_of(cells, isEmpty)) {
        ShowStatusMessage(IDS_UNREADABLE_LEFT_OUT, 8000);
    }
}

void CMediaGallery::WaitForDescriptions(const std::vector<Cell*>& cells) {
    using Clock = std::chrono::steady_clock;
    constexpr std::chrono::milliseconds Longest(1000);
    const std::vector<CFileCell*> files = FileCellsOf(cells);
    std::set<CString> paths;
    std::ranges::transform(files, std::inserter(paths, paths.end()), &CFileCell::GetPath);
    KnownFiles::AskForAll(paths);
    const auto end = Clock::now() + Longest;
    for (CFileCell* const file : files) {
        const auto [state, status] = KnownFiles::Recall(file->GetPath());
        if (file->GetState() == CFileCell::Ready && state == KnownFiles::There &&
            file->GetReadVersion() != FileVersion(status)) { // nobody watches those out of sight
            file->Restart();
        }
        const auto left = std::chrono::duration_cast<std::chrono::milliseconds>(end - Clock::now());
        file->WaitForDescription(std::max(static_cast<int>(left.count()), 0));
    }
    ProbeFiles();
}

SourceSelection CMediaGallery::CreateClips() {
    const CWaitCursor wait;
    const std::vector<CMediaCell*> cells = GetCellsForFilm();
    WaitForDescriptions({cells.begin(), cells.end()});
    const bool hasVideo = std::ranges::any_of(cells, &CMediaCell::HasVideo);
    const CTDur overlap(GetAppAttributesMgr().GetLongLong(u"Overlap Duration"));
    const CTDur enough = overlap + overlap; // to overlap with a neighbour
    SourceSelection made;
    CTRange before; // of the last clip
    std::int32_t link = 0;
    for (CMediaCell* cell : cells) {
        MediaClips clips = cell->CreateSources(hasVideo && !IsStoryboardMode());
        if (!clips.audio && !clips.video) {
            continue;
        }
        CTPos start = before.GetRight();
        if (clips.duration >= enough && before.Size() >= enough) {
            start -= overlap;
        }
        start = FilmTimes::AlignToFrames(start, Quantize_Down);
        const bool linked = clips.audio && clips.video, isPicture = clips.video != nullptr;
        for (std::unique_ptr<Timeline::CSource>* clip : {&clips.video, &clips.audio}) {
            if (*clip) {
                (*clip)->SetLinkID(linked ? link : Timeline::CSource::NotLinked);
                (*clip)->Transform({1, start.GetSamples()}, false);
                made.Add(clip->release());
            }
        }
        ++link;
        if (!hasVideo || isPicture) { // songs play to the pictures of a storyboard, and take none of their time
            before = {start, start + clips.duration};
        }
    }
    return made;
}
