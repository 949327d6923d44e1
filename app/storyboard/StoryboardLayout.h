#pragma once

// The box that fills the storyboard's window: it draws the cells that can be seen and gives them the mouse, holds the
// audio rows, and lets clips be dragged to another place.

#include "app/storyboard/Grid.h"
#include "app/storyboard/Posters.h"
#include "app/timeline/Layout.h"

namespace Storyboard {

class AudioLayout;
class Cell;
class Control;

class Layout : public DropTargetLayout {
public:
    explicit Layout(Control& control);
    ~Layout() override;

    Control& GetControl() const { return m_control; }
    Timeline::CTrack* GetTrack() const { return m_track; }
    void SetTrack(Timeline::CTrack* track); // or null
    const StoryboardSlotList& GetSlots();   // until the film changes
    StoryboardSlotList Edit() const { return StoryboardSlotList(m_track); }
    const Grid& GetGrid() const { return m_grid; }
    Posters& GetPosters() { return m_posters; }

    void SetRect(const CRect& rect) override;
    void SetWrap(bool wrap);
    void ZoomStep(int by);
    void ScrollTo(CPoint offset);
    void SetCaret(OrvanAV::CTPos position);
    void ShowCaret(); // scrolls to its clip
    void FollowPlaying(OrvanAV::CTPos position);
    void OnHint(HintObject& hint) override;

    // --- With what is selected ---
    int GetFirstSelected(); // the slot of a clip, its caption or its text; or -1
    // What is pasted comes before it, what is new behind it: the next one follows. Or else at the end.
    void InsertSelection(const SourceSelection& clips, bool isNew);
    void InsertNew(SlotBoundary place, const SourceSelection& clips); // and goes there
    void SetPlaySpeed(double speed);
    void PasteSelection(const Selection& copied);
    void DeleteSelection();
    void AddChapterPoints();
    void AddCaption();

    // --- Media from a gallery. Without a point they are elsewhere ---
    bool UpdateDropFeedback(std::optional<CPoint> point, const SourceSelection& audio, const SourceSelection& video);
    void DropFromSession(const SourceSelection& audio, const SourceSelection& video);
    std::optional<DropTargetInfo> GetDropTarget(Timeline::CSelectionToken& token, CPoint point, bool perform,
                                                bool copy) override;

    // --- For the cells ---
    void HoldClip(int index, CPoint point, bool wasSelected); // a click or a drag will come of it
    // Nothing is done with a text that has stayed the same, or when the film changes meanwhile.
    void EditInPlace(const CString& text, const CRect& rect, std::function<void(const CString&)> take);

    void OnDraw(CDC& dc) override;
    void OnLButtonDown(UINT keys, CPoint point) override;
    void OnLButtonDblClk(UINT keys, CPoint point) override;
    void OnMouseMove(UINT keys, CPoint point) override;
    void OnLButtonUp(UINT keys, CPoint point) override;
    void OnRButtonUp(UINT keys, CPoint point) override;
    void OnCaptureLost() override { EndDrag(); }
    HCURSOR GetCursorAndHint(CPoint point, CString& hint) override;
    CString GetTooltipText() override;

private:
    class InPlaceEdit;
    struct Held {
        int index;
        CPoint point;
        bool wasSelected;
    };

    std::pair<int, int> GetSelectedSlots(); // the first and the last; or -1
    void LayoutCells();
    void OnFilmChanged();
    CPoint Unscrolled(CPoint point) const { return point + -GetChildOffset(); }
    std::unique_ptr<Cell> GetCellAt(CPoint point);
    void ShowSlot(int index);
    void ShowSelected();
    void SetInsertMarker(std::optional<SlotBoundary> place);
    CRect GetCaretRect();
    void DrawDropArea(CDC& dc) const;
    void DrawTrackName(CDC& dc);
    void EndDrag();

    Control& m_control;
    Timeline::CTrack* m_track = nullptr;
    std::optional<StoryboardSlotList> m_slots;
    Grid m_grid;
    int m_zoom;
    Posters m_posters;
    AudioLayout* m_audioRows[2];
    OrvanAV::CTPos m_caret;
    std::optional<SlotBoundary> m_insertMarker;
    std::optional<Held> m_held;
    CPoint m_pointer;
    CRect m_backToFilm; // that can be clicked while the row of other pictures is shown; or empty
    std::unique_ptr<InPlaceEdit> m_edit;
    std::uint64_t m_speedState = 0; // of the undo steps, after the last change of a speed
    SourceSelection m_speedClips;
};

} // namespace Storyboard
