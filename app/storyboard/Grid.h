#pragma once

// Where the slots lie, before they are scrolled.
//
//   chapter                chapter
//   +---------+            +---------+
//   | picture |  [trans.]  | picture |  ...  drop area
//   +---------+   1.0s     +---------+
//   [][] 5.0s              [][] 5.0s
//
//   narration ======================
//   music     ======================

#include "app/storyboard/SlotList.h"
#include "platform/base/Rect.h"

namespace Storyboard {

struct Grid {
    static constexpr int Left = 20, Top = 40;
    static constexpr int Band = 20; // above and below a cell
    static constexpr int TransitionSize = 40;
    static constexpr int Between = TransitionSize + 20; // two pictures

    CSize picture{120, 90};
    int count = 0;
    int columns = 1;
    bool wraps = false;

    int GetPitch() const { return picture.cx + Between; }
    int GetRowPitch() const { return picture.cy + 2 * Band; }
    int GetExtent() const; // in the direction in which it scrolls

    CRect GetPictureRect(int index) const;
    CRect GetTransitionRect(int index) const; // before that slot
    CRect GetDropArea() const;
    CRect GetAudioRect(StoryboardSlotList::AudioRow row) const; // empty when more cells stand there
    CRect GetInsertMarkerRect(SlotBoundary place) const;

    std::pair<int, int> GetSlotsIn(const CRect& area) const; // from the first to behind the last; may be too many
    SlotBoundary GetInsertionPoint(CPoint point) const;

    // --- Along the audio rows, from their left edge ---
    int GetX(const SlotPosition& position) const;
    int GetBoundaryIndex(int x) const; // how many pictures have their middle before it
};

} // namespace Storyboard
