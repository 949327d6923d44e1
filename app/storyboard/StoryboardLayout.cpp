#include "app/storyboard/StoryboardLayout.h"

#include "app/docking/Pane.h"
#include "app/docking/PaneState.h"
#include "app/document/FilmPicture.h"
#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/document/MadeSources.h"
#include "app/document/TextResources.h"
#include "app/edits/Paster.h"
#include "app/edits/Selected.h"
#include "app/edits/SelectionHolder.h"
#include "app/edits/Tracks.h"
#include "app/preview/NewTextObjectTool.h"
#include "app/preview/TextObjectTool.h"
#include "app/storyboard/AudioLayout.h"
#include "app/storyboard/Cells.h"
#include "app/storyboard/Storyboard.h"
#include "app/storyboard/StoryboardControl.h"
#include "app/storyboard/Texts.h"
#include "app/timeline/Colours.h"
#include "app/timeline/tools/DragDropSession.h"
#include "platform/uikit/RenameEdit.h"
#include "platform/windows/DC.h"
#include "platform/windows/Input.h"
#include "platform/windows/Look.h"
#include "platform/windows/WinApp.h"
#include "ui/controls/PaneColours.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

namespace Storyboard {

using namespace OrvanAV;
using namespace Timeline;

namespace {

constexpr auto ZoomSetting = u"Storyboard Zoom";
constexpr int LeastZoom = 2, MostZoom = 5, HeightPerZoom = 30;
int GetFirstZoom() {
    return GetSystemMetrics(SM_CYFULLSCREEN) < LowScreen ? 2 : 3;
}
constexpr int CaretSize = 12, IconSize = 16;
constexpr COLORREF Grey = RGB(128, 128, 128), LinkBlue = RGB(42, 98, 180); // as in the pages of How To
constexpr UINT SelectionKeys = SelectionHolder::ExtendRange | SelectionHolder::Combine;

// Whoever looks for them here should know why they are missing.
bool HasPicturesOnOtherTracks(const CTrack& shown) {
    TrackEnum all;
    all.Traverse(GetOpenDocument()->GetTimeline()->GetVideoMaster());
    return std::ranges::any_of(all.pictures, [&](const CTrack* track) {
        return track != &shown && track->GetChild() && !IsNamedTrack(track, NamedTrack::Captions);
    });
}

bool HasSounds() {
    return std::ranges::any_of(StoryboardSlotList::AudioRows, [](StoryboardSlotList::AudioRow row) {
        const CTrack* const track = StoryboardSlotList::FindAudioTrack(row);
        return track && track->GetChild();
    });
}

} // namespace

class Layout::InPlaceEdit : public CRenameEditOwner {
public:
    InPlaceEdit(const CString& text, const CRect& rect, CWnd& window, std::function<void(const CString&)> take)
        : m_text(text), m_take(std::move(take)) {
        StartRename(text, true, rect, &window, 100);
    }
    void OnRenamed(const CString& text) override {
        if (const auto take = std::move(m_take); text != m_text) {
            take(text); // which may end this object
        }
    }

private:
    const CString m_text;
    std::function<void(const CString&)> m_take;
};

Layout::Layout(Control& control)
    : m_control(control),
      m_zoom(std::clamp(GetAppAttributesMgr().GetInt(ZoomSetting, GetFirstZoom()), LeastZoom, MostZoom)) {
    for (const auto row : StoryboardSlotList::AudioRows) {
        m_audioRows[row] = new AudioLayout(*this, row);
        m_audioRows[row]->Create(this);
    }
}

Layout::~Layout() = default;

// --- The film --------------------------------------------------------------------------------------------------------
void Layout::SetTrack(CTrack* track) {
    m_track = track;
    m_caret = GetOpenDocument()->GetCaret();
    m_posters.Clear();
    OnFilmChanged();
    ShowSelected();
}

const StoryboardSlotList& Layout::GetSlots() {
    return m_slots ? *m_slots : m_slots.emplace(m_track);
}

// An edit sends many hints: the slots are made again only when they are asked for.
void Layout::OnFilmChanged() {
    m_slots.reset();
    m_edit.reset();
    if (m_held) {
        EndDrag();
    }
    LayoutCells();
}

void Layout::OnHint(HintObject& hint) {
    switch (hint.GetID()) {
    case Hint_AfterChange:
        if (!hint.WasOnlyMoved()) { // clips that have only moved keep their posters
            m_posters.Clear();
        }
        return OnFilmChanged();
    case Hint_FormatChanged:
    case Hint_CustomFilters:
    case Hint_MediaFileChanged:
    case Hint_TextEditingEnded:
        m_posters.Clear();
        [[fallthrough]];
    case Hint_AfterLinking:
    case Hint_AfterMarkerChange:
        return OnFilmChanged();
    case Hint_CaretMoved:
    case Hint_Paused:
        return SetCaret(GetOpenDocument()->GetCaret());
    case Hint_SelectionChanged:
        return Invalidate();
    }
}

// --- Places ----------------------------------------------------------------------------------------------------------
void Layout::SetRect(const CRect& rect) {
    DropTargetLayout::SetRect(rect);
    LayoutCells();
}

void Layout::SetWrap(bool wrap) {
    m_grid.wraps = wrap;
    m_edit.reset();
}

void Layout::ZoomStep(int by) {
    m_zoom = std::clamp(m_zoom + by, LeastZoom, MostZoom);
    GetAppAttributesMgr().Set(ZoomSetting, m_zoom);
    m_posters.Clear();
    m_edit.reset();
    LayoutCells();
    ShowSelected();
}

void Layout::LayoutCells() {
    const CSize frame = m_track ? GetDocumentSquarePixelSize() : CSize();
    const double aspect = frame.cx > 0 && frame.cy > 0 ? 1.0 * frame.cx / frame.cy : 4.0 / 3;
    const int height = HeightPerZoom * m_zoom;
    m_grid.picture = {static_cast<int>(height * aspect + 0.5), height};
    m_grid.count = m_track ? m_track->GetChildCount() : 0;
    m_grid.columns =
        std::max(m_grid.wraps ? (GetRect().Width() - 2 * Grid::Left) / m_grid.GetPitch() : m_grid.count, 1);
    for (const auto row : StoryboardSlotList::AudioRows) {
        m_audioRows[row]->SetRect(m_grid.GetAudioRect(row));
    }
    m_control.SetExtent(m_grid.GetExtent());
    Invalidate();
}

void Layout::ScrollTo(CPoint offset) {
    m_edit.reset();
    SetChildOffset(-offset.x, -offset.y);
    Invalidate();
}

std::pair<int, int> Layout::GetSelectedSlots() {
    int first = -1, last = -1;
    const auto consider = [&](const CTimeObject* clip) {
        const int index = GetSlots().Find(clip);
        first = index >= 0 && (first < 0 || index < first) ? index : first;
        last = std::max(last, index);
    };
    if (const auto* const clips = GetSelectedAs<SourceSelection>()) {
        std::ranges::for_each(*clips, consider);
    } else if (const auto* const texts = GetSelectedAs<DrawObjectSelection>()) {
        consider(texts->GetAt(0)->GetDrawSource());
    }
    return {first, last};
}

int Layout::GetFirstSelected() {
    return GetSelectedSlots().first;
}

void Layout::ShowSlot(int index) {
    CRect cell = m_grid.GetPictureRect(index);
    cell.InflateRect(Grid::Left, Grid::Band);
    m_control.EnsureVisible(cell);
}

void Layout::ShowSelected() {
    if (const int index = GetFirstSelected(); index >= 0) {
        ShowSlot(index);
    }
}

std::unique_ptr<Cell> Layout::GetCellAt(CPoint point) {
    point = Unscrolled(point);
    const auto isIn = [=](CRect rect, int above) {
        rect.InflateRect(0, above, 0, Grid::Band);
        return rect.PtInRect(point);
    };
    const auto [first, end] = m_grid.GetSlotsIn(CRect(point, CSize(1, 1)));
    for (int index = first; index < end; ++index) {
        if (isIn(m_grid.GetPictureRect(index), 0)) {
            return std::make_unique<SourceCell>(*this, index);
        }
        if (isIn(m_grid.GetPictureRect(index), Grid::Band) && GetSlots()[index].GetChapter()) {
            return std::make_unique<MarkerCell>(*this, index);
        }
        if (index > 0 && isIn(m_grid.GetTransitionRect(index), Grid::Band)) {
            return std::make_unique<TransitionCell>(*this, index);
        }
    }
    return nullptr;
}

// --- Drawing ---------------------------------------------------------------------------------------------------------
void Layout::OnDraw(CDC& dc) {
    const CRect all = GetLocalRect();
    dc.FillSolidRect(&all, GetPaneBackgroundColour());
    dc.FillSolidRect(0, 0, all.right, 1, GetPaneLineColour());
    const StoryboardSlotList& slots = GetSlots();
    const auto [first, end] = m_grid.GetSlotsIn(all + -GetChildOffset());
    m_posters.KeepOnly([&](const CSource* clip) { return slots.Find(clip) >= first && slots.Find(clip) < end; });
    const auto draw = [&](const Cell& cell) {
        CRect reach = cell.GetRect();
        reach.InflateRect(Grid::Band, Grid::Band);
        if (dc.RectVisible(&reach)) {
            cell.Draw(dc);
        }
    };
    for (int index = first; index < end; ++index) {
        draw(SourceCell(*this, index));
        if (slots[index].GetChapter()) {
            draw(MarkerCell(*this, index));
        }
        if (index > 0 && !m_insertMarker) {
            draw(TransitionCell(*this, index));
        }
    }
    DrawDropArea(dc);
    DrawTrackName(dc);
    DropTargetLayout::OnDraw(dc);
    for (const auto row : StoryboardSlotList::AudioRows) {
        if (const CRect rect = m_grid.GetAudioRect(row); !rect.IsRectEmpty() && first == 0) {
            DrawPicture(dc, row == StoryboardSlotList::Music ? Picture_Music : Picture_Narration,
                        CPoint(rect.left - IconSize - 2, rect.top + 2) + GetChildOffset());
        }
    }
    if (m_insertMarker) {
        const CRect marker = m_grid.GetInsertMarkerRect(*m_insertMarker) + GetChildOffset();
        dc.FillSolidRect(&marker, DropColour);
    }
    if (const CRect caret = GetCaretRect(); !(caret & all).IsRectEmpty()) {
        DrawPicture(dc, Picture_Caret, caret.TopLeft());
    }
}

void Layout::DrawDropArea(CDC& dc) const {
    CRect area = m_grid.GetDropArea() + GetChildOffset();
    if (dc.RectVisible(&area)) {
        TimelineUI::DrawFrame(dc, area, Grey, 1);
        const CString text = LoadResourceString(Text_DropClipsHere);
        area.DeflateRect(4, 0);
        CRect needed = area;
        area.top += (area.Height() - dc.DrawText(text, &needed, DT_CENTER | DT_WORDBREAK | DT_CALCRECT)) / 2;
        dc.SetTextColor(Grey);
        dc.DrawText(text, &area, DT_CENTER | DT_WORDBREAK);
    }
    if (m_grid.count == 0 && HasSounds()) {
        CRect below(Grid::Left, area.bottom + Grid::Band, GetRect().Width(), area.bottom + 2 * Grid::Band);
        dc.DrawText(LoadResourceString(Text_SoundsWithoutPictures), &below, DT_SINGLELINE | DT_END_ELLIPSIS);
    }
}

void Layout::DrawTrackName(CDC& dc) {
    m_backToFilm = {};
    if (!m_track || !HasPicturesOnOtherTracks(*m_track)) {
        return;
    }
    const bool isFilm = m_track == FindTrackFor(true);
    const CString text = LoadAndFormat(isFilm ? Text_OnlyTrack : Text_BackToFilm, m_track->GetName());
    CRect corner(0, 2, GetRect().Width() - 8, Grid::Band), needed = corner;
    dc.SetTextColor(isFilm ? Grey : LinkBlue);
    dc.DrawText(text, &corner, DT_RIGHT | DT_SINGLELINE | DT_NOPREFIX | DT_END_ELLIPSIS);
    if (!isFilm) {
        dc.DrawText(text, &needed, DT_SINGLELINE | DT_NOPREFIX | DT_CALCRECT);
        corner.left = std::max(corner.right - needed.Width(), corner.left);
        m_backToFilm = corner;
    }
}

// Above the first row it has a line of its own; above the others it shares that of the chapters.
CRect Layout::GetCaretRect() {
    if (m_grid.count == 0) {
        return {};
    }
    const auto [index, fraction, inGap] = GetSlots().PositionToSlot(m_caret);
    const CRect cell = inGap ? m_grid.GetTransitionRect(index) : m_grid.GetPictureRect(index);
    const int top = m_grid.GetPictureRect(index - inGap).top;
    const CPoint corner(cell.left + static_cast<int>(cell.Width() * fraction + 0.5) - CaretSize / 2,
                        top == Grid::Top ? 4 : top - CaretSize);
    return {corner + GetChildOffset(), CSize(CaretSize, CaretSize)};
}

void Layout::SetCaret(CTPos position) {
    InvalidateRect(GetCaretRect());
    m_caret = position;
    InvalidateRect(GetCaretRect());
}

void Layout::ShowCaret() {
    if (m_grid.count > 0) {
        ShowSlot(GetSlots().PositionToSlot(m_caret).index);
    }
}

// From clip to clip: meanwhile the user can look elsewhere.
void Layout::FollowPlaying(CTPos position) {
    const auto getSlot = [this] { return m_grid.count > 0 ? GetSlots().PositionToSlot(m_caret).index : 0; };
    const int before = getSlot();
    SetCaret(position);
    if (getSlot() != before && GetAppAttributesMgr().GetBool(u"Scroll During Play")) {
        ShowCaret();
    }
}

void Layout::SetInsertMarker(std::optional<SlotBoundary> place) {
    if (std::exchange(m_insertMarker, place) != place) {
        Invalidate();
    }
}

// --- With what is selected -------------------------------------------------------------------------------------------
void Layout::InsertSelection(const SourceSelection& clips, bool isNew) {
    const auto [first, last] = GetSelectedSlots();
    if (isNew) {
        return InsertNew(first >= 0 ? SlotBoundary{last, true} : GetSlots().GetEnd(), clips);
    }
    Edit().InsertSelection(first >= 0 ? SlotBoundary{first} : GetSlots().GetEnd(), clips, false);
    ShowSelected();
}

void Layout::InsertNew(SlotBoundary place, const SourceSelection& clips) {
    Edit().InsertSelection(place, clips, true);
    ShowSelected();
    if (const int index = GetFirstSelected(); index >= 0) {
        SeekTo(GetSlots()[index].GetVisibleRange().GetLeft());
    }
}

// A speed that is changed again and again leaves one step to undo.
void Layout::SetPlaySpeed(double speed) {
    const SourceSelection* const selected = GetSelectedClips(false);
    if (!selected) {
        return;
    }
    const SourceSelection clips = *selected;
    CKestravaDoc& document = *GetOpenDocument();
    CKestravaCmdStack& steps = document.GetCmdStack();
    const bool replaces = // and nothing was saved since
        steps.GetState() == m_speedState && clips.HoldsSame(m_speedClips) && document.IsModified();
    if (replaces) {
        steps.Undo();
    }
    const std::uint64_t before = steps.GetState();
    if (!Edit().SetPlaySpeed(clips, speed) && replaces) {
        steps.Redo();
    }
    document.UpdateModified();
    m_speedState = steps.GetState();
    m_speedClips = m_speedState != before ? clips : SourceSelection(); // else the last step is that of another edit
}

void Layout::PasteSelection(const Selection& copied) {
    if (const auto* const clips = dynamic_cast<const SourceSelection*>(&copied)) {
        return InsertSelection(*clips, false);
    }
    if (GetSelectedAs<DrawObjectSelection>()) { // in the preview
        if (!PasteAt(copied, GetOpenDocument()->GetCaret())) {
            SayImpossible();
        }
        return;
    }
    const SourceSelection* const selected = GetSelectedClips(false);
    const auto* const transitions = GetSelectedAs<TransitionSelection>();
    VPaster paster(copied, VPaster::DontSelect);
    if (selected) {
        for (CSource* clip : SourceSelection(*selected)) {
            clip->Accept(paster);
        }
    } else if (transitions) {
        TransitionSelection(*transitions).Traverse(paster);
    }
    if (paster.GetPlaceCode() == VPaster::Nowhere) {
        SayImpossible();
    }
}

void Layout::DeleteSelection() {
    if (const SourceSelection* const clips = GetSelectedClips(false)) {
        Edit().DeleteSelection(SourceSelection(*clips));
    } else if (const auto* const transitions = GetSelectedAs<TransitionSelection>()) {
        SetTransitionDuration(*transitions, CTDur());
    }
}

void Layout::AddChapterPoints() {
    Edit().AddChapterMarkers(*GetSelectedClips(false));
    if (const int index = GetSlots().Find(GetSingleClip()); index >= 0 && GetSlots()[index].GetChapter()) {
        ShowSelected();
        MarkerCell(*this, index).Rename();
    }
}

// A title, or a caption that is there already, gets one more text, a little beside the last.
void Layout::AddCaption() {
    EndTextEditing();
    const int index = GetFirstSelected();
    if (index < 0) {
        return;
    }
    const StoryboardSlot slot = GetSlots()[index];
    SeekTo(slot.GetVisibleRange().GetLeft());
    auto* title = dynamic_cast<CDrawSource*>(slot.clip);
    if (title || (title = dynamic_cast<CDrawSource*>(slot.caption))) {
        const CSize frame = GetDocumentSquarePixelSize();
        const int aside = 10 * (title->GetChildCount() % 5);
        AddTextObject(*title, LoadResourceString(Text_MyTitle), NewTextPoints,
                      {frame.cx / 2.0 + aside, frame.cy / 2.0 + aside});
    } else if (!slot.caption) {
        SelectAndNotify(std::make_unique<SourceSelection>(*Edit().AddCaption(index)));
    }
    SendCommand(ID_SHOW_FORMAT);
}

void Layout::EditInPlace(const CString& text, const CRect& rect, std::function<void(const CString&)> take) {
    m_edit.reset();
    m_edit = std::make_unique<InPlaceEdit>(text, rect, m_control, std::move(take));
}

// --- What is dragged here from a gallery -----------------------------------------------------------------------------
bool Layout::UpdateDropFeedback(std::optional<CPoint> point, const SourceSelection& audio,
                                const SourceSelection& video) {
    SetInsertMarker(point && !video.IsEmpty() ? std::optional(m_grid.GetInsertionPoint(Unscrolled(*point)))
                                              : std::nullopt);
    bool lands = m_insertMarker.has_value();
    for (AudioLayout* row : m_audioRows) {
        lands |= row->UpdateDropBar(video.IsEmpty() && !audio.IsEmpty() ? point : std::nullopt);
    }
    return lands;
}

void Layout::DropFromSession(const SourceSelection& audio, const SourceSelection& video) {
    if (const std::optional<SlotBoundary> place = m_insertMarker) {
        SetInsertMarker(std::nullopt);
        SourceSelection all = video;
        all.AddAll(audio.GetAll());
        InsertNew(*place, all);
    } else {
        for (AudioLayout* row : m_audioRows) {
            row->DropOnRow(audio);
        }
    }
}

std::optional<DropTargetInfo> Layout::GetDropTarget(CSelectionToken& token, CPoint point, bool perform, bool) {
    const int options = VPaster::DontSelect | VPaster::KeepTimes | (perform ? 0 : VPaster::TestOnly) |
                        (token.IsGalleryToken() ? VPaster::AsStored : 0);
    const std::unique_ptr<Cell> cell = GetCellAt(point);
    if (!cell || !cell->TakePreset(*token.GetSelection(), options)) {
        return std::nullopt;
    }
    return DropTargetInfo{this, -1, {cell->GetRect(), GetRect()}};
}

// --- The mouse -------------------------------------------------------------------------------------------------------
void Layout::OnLButtonDown(UINT keys, CPoint point) {
    m_control.SetFocus(); // first: a text that is being edited may change the film
    if (m_backToFilm.PtInRect(point)) {
        ShowFilm();
    } else if (const std::unique_ptr<Cell> cell = GetCellAt(point)) {
        cell->OnPress(keys & SelectionKeys, point);
    } else if (!(keys & SelectionKeys)) { // else a clip was only just missed
        SelectAndNotify(nullptr);
    }
}

void Layout::OnLButtonDblClk(UINT keys, CPoint point) {
    if (const std::unique_ptr<Cell> cell = GetCellAt(point)) {
        cell->OnDoubleClick(keys & SelectionKeys, point);
    }
}

void Layout::OnRButtonUp(UINT keys, CPoint point) {
    m_control.SetFocus();
    if (const std::unique_ptr<Cell> cell = m_held ? nullptr : GetCellAt(point)) {
        cell->OnContextMenu(keys & SelectionKeys, point);
    }
}

void Layout::HoldClip(int index, CPoint point, bool wasSelected) {
    m_held = Held{index, point, wasSelected};
    SetCapture();
}

void Layout::OnMouseMove(UINT, CPoint point) {
    m_pointer = point;
    if (m_held && (m_insertMarker || std::abs(point.x - m_held->point.x) > GetSystemMetrics(SM_CXDRAG) ||
                   std::abs(point.y - m_held->point.y) > GetSystemMetrics(SM_CYDRAG))) {
        SetInsertMarker(m_grid.GetInsertionPoint(Unscrolled(point)));
        m_control.AutoScrollTo(point);
    }
}

void Layout::OnLButtonUp(UINT keys, CPoint) {
    const std::optional<Held> held = m_held;
    const std::optional<SlotBoundary> place = m_insertMarker;
    if (!held) {
        return;
    }
    EndDrag();
    if (!place) {
        const StoryboardSlot slot = GetSlots()[held->index];
        if (held->wasSelected) { // not at the press: all that were selected might have been dragged
            SelectAndNotify(std::make_unique<SourceSelection>(*slot.clip), keys & SelectionKeys);
        }
        SeekTo(slot.GetVisibleRange().GetLeft());
    } else if (const SourceSelection* const clips = GetSelectedClips(false)) {
        Edit().MoveSelection(*place, *clips);
    }
}

void Layout::EndDrag() {
    m_held.reset();
    ReleaseCapture();
    SetInsertMarker(std::nullopt);
    m_control.StopAutoScroll();
}

HCURSOR Layout::GetCursorAndHint(CPoint point, CString& hint) {
    hint.Empty();
    if (m_backToFilm.PtInRect(point)) {
        return LoadCursorW(IDC_HAND);
    }
    const std::unique_ptr<Cell> cell = GetCellAt(point);
    const UINT cursor = m_held && m_insertMarker ? UINT(Cursor_Drag) : cell ? cell->GetCursor(point) : 0;
    return cursor ? LoadCursorW(cursor) : nullptr;
}

CString Layout::GetTooltipText() {
    const std::unique_ptr<Cell> cell = m_held ? nullptr : GetCellAt(m_pointer);
    return cell ? cell->GetTooltip(m_pointer) : CString();
}

} // namespace Storyboard
