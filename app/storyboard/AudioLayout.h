#pragma once

// The row of narration or of music: a bar for each clip, under the pictures that it goes with. A bar is dragged to
// start at another slot; the end of music, to end at one. The film follows while the mouse moves.

#include "app/storyboard/SlotList.h"
#include "platform/uikit/Box.h"

namespace Storyboard {

class Layout;

class AudioLayout : public OUI::Box {
public:
    AudioLayout(Layout& layout, StoryboardSlotList::AudioRow row) : m_layout(layout), m_row(row) {}

    // --- While sounds are dragged from a gallery ---
    bool UpdateDropBar(std::optional<CPoint> inLayout); // false: they would not land here
    void DropOnRow(const SourceSelection& sounds);

    void OnDraw(CDC& dc) override;
    void OnLButtonDown(UINT keys, CPoint point) override;
    void OnMouseMove(UINT keys, CPoint point) override;
    void OnLButtonUp(UINT keys, CPoint point) override;
    void OnCaptureLost() override;
    HCURSOR GetCursorAndHint(CPoint point, CString& hint) override;

private:
    struct Hit {
        const StoryboardAudioItem* item = nullptr;
        bool atEnd = false;
    };
    struct Drag {
        int pressX, itemX;
        bool atEnd;
        int undoSize;   // at the press
        int index = -1; // that the film shows; none until the mouse has moved
    };

    bool CanTrimEnd() const { return m_row == StoryboardSlotList::Music; }
    CRect GetBar(const StoryboardAudioItem& item) const;
    Hit ItemAt(int x) const;
    void DrawItem(CDC& dc, const StoryboardAudioItem& item, const CRect& seen) const;
    void TakeBack() const;
    void EndDrag();

    Layout& m_layout;
    const StoryboardSlotList::AudioRow m_row;
    int m_dropIndex = -1; // the slot at which something from a gallery would begin; -1: nowhere here
    std::optional<Drag> m_drag;
};

} // namespace Storyboard
