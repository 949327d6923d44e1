#include "app/panes/MediaGallery.h"

#include "app/document/KestravaDoc.h"
#include "app/edits/SelectionCreators.h"
#include "app/panes/Texts.h"
#include "app/shell/AppAttributesMgr.h"
#include "app/shell/Ids.h"
#include "app/shell/KestravaView.h"
#include "app/shell/Shell.h"
#include "engine/foundation/PictureUtilities.h"
#include "engine/servers/ServerMessages.h"
#include "platform/windows/Input.h"

#include <algorithm>

using namespace OrvanAV;

namespace {

constexpr int MostProbes = 4; // at a time: a file on a sleeping disk does not hold up the others

} // namespace

BEGIN_MESSAGE_MAP(CMediaGallery, GalleryWnd)
ON_MESSAGE(WM_FILE_DESCRIBED, OnFileDescribed)
ON_MESSAGE(FilePosterReady, OnPoster)
END_MESSAGE_MAP()

bool CMediaGallery::Create(CWnd* parent, UINT id) {
    SetCellSize({80, 60});
    if (!GalleryWnd::Create(parent, id)) {
        return false;
    }
    InsertColumn(1, LoadResourceString(IDS_COLUMN_DURATION));
    return true;
}

std::vector<CMediaBinFileCell*> CMediaGallery::GetFileCells(bool onlySelected) const {
    std::vector<CMediaBinFileCell*> files;
    for (OrvanUiGdi::TreeList::Cell* cell : onlySelected ? GetSelectedCells() : GetRootFolder().GetAllCells()) {
        if (auto* const file = dynamic_cast<CMediaBinFileCell*>(cell)) {
            files.push_back(file);
        }
    }
    return files;
}

// --- What is in the files --------------------------------------------------------------------------------------------
void CMediaGallery::ProbeFiles() {
    if (!m_hWnd || !GetRenderEngine()) {
        return;
    }
    const std::vector<CMediaBinFileCell*> files = GetFileCells(false);
    auto running = std::ranges::count(files, CMediaBinFileCell::Probing, &CMediaBinFileCell::GetState);
    for (const bool visible : {true, false}) {
        for (CMediaBinFileCell* file : files) {
            if (running >= MostProbes) {
                return;
            }
            if (file->GetState() == CMediaBinFileCell::Waiting && file->GetVisibleRect().IsRectEmpty() != visible) {
                file->StartProbing(*this);
                ++running;
            }
        }
    }
}

LRESULT CMediaGallery::OnFileDescribed(WPARAM request, LPARAM result) {
    for (CMediaBinFileCell* file : GetFileCells(false)) {
        if (file->OnFileDescribed(static_cast<int>(request), SUCCEEDED(static_cast<HRESULT>(result)))) {
            break;
        }
    }
    ProbeFiles();
    return 0;
}

LRESULT CMediaGallery::OnPoster(WPARAM, LPARAM cell) {
    ReplyMessage(0);                                      // the server goes on
    for (CMediaBinFileCell* file : GetFileCells(false)) { // it may be gone
        if (reinterpret_cast<LPARAM>(file) == cell) {
            file->OnPoster();
        }
    }
    return 0;
}

void CMediaGallery::OnVisibleSetChanged() {
    for (CMediaBinFileCell* file : GetFileCells(false)) {
        if (file->GetVisibleRect().IsRectEmpty()) {
            file->ReleasePoster();
        }
    }
    ProbeFiles();
}

void CMediaGallery::OnHint(HintObject& hint) {
    if (hint.GetID() == Hint_CustomFilters || hint.GetID() == Hint_MediaFileChanged) {
        for (CMediaBinFileCell* file : GetFileCells(false)) {
            file->Restart();
        }
        Invalidate(false);
        ProbeFiles();
    }
}

// --- To the timeline -------------------------------------------------------------------------------------------------
void CMediaGallery::OnDragMove(CPoint screen) {
    if (!m_dragged && WindowFromPoint(screen) != this) {
        AVSourceGetter made;
        CreateClips().Traverse(made);
        m_dragged = std::make_unique<SourceDragDropSession>(made.clips[false], made.clips[true]);
    }
    SetCursor(LoadCursorW(m_dragged && m_dragged->DragOver() ? IDC_ARROW : IDC_NO));
}

void CMediaGallery::OnDragEnd(CPoint) {
    if (m_dragged && m_dragged->Drop()) {
        GetKestravaView()->SetFocus();
    }
    m_dragged.reset();
}

// --- Clips -----------------------------------------------------------------------------------------------------------
SourceSelection CMediaGallery::CreateClips() {
    std::vector<CMediaCell*> cells;
    for (OrvanUiGdi::TreeList::Cell* cell : GetSelectedCells()) {
        cells.push_back(static_cast<CMediaCell*>(cell));
    }
    const bool onlyVideo = std::ranges::any_of(cells, [](const CMediaCell* cell) { return cell->HasVideo(); });
    const CTDur overlap(GetAppAttributesMgr().GetLongLong(u"Overlap Duration", TicksPerSecond));
    const CTDur enough = overlap + overlap; // to overlap with a neighbour
    SourceSelection made;
    CTRange before; // of the last clip
    std::int32_t link = 0;
    for (CMediaCell* cell : cells) {
        MediaClips clips = cell->CreateSources(onlyVideo);
        CTPos start = before.GetRight();
        if ((clips.duration >= enough || clips.duration == 0) && before.Size() >= enough) {
            start -= overlap;
        }
        if (GetAppAttributesMgr().GetBool(u"Quantize To Frames", true)) {
            GetOpenDocument()->QuantizeToFrames(start, Quantize_Down);
        }
        const bool linked = clips.audio && clips.video;
        for (std::unique_ptr<Timeline::CSource>* clip : {&clips.video, &clips.audio}) {
            if (*clip) {
                (*clip)->SetLinkID(linked ? link : Timeline::CSource::NotLinked);
                (*clip)->Transform({1, start.GetSamples()}, false);
                made.Add(clip->release());
            }
        }
        ++link;
        before = {start, start + clips.duration};
    }
    return made;
}
