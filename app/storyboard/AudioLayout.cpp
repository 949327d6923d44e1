#include "app/storyboard/AudioLayout.h"

#include "app/document/KestravaDoc.h"
#include "app/edits/Selected.h"
#include "app/storyboard/Cells.h"
#include "app/storyboard/StoryboardControl.h"
#include "app/storyboard/StoryboardLayout.h"
#include "app/storyboard/Texts.h"
#include "app/timeline/Colours.h"
#include "app/timeline/tools/Texts.h"
#include "platform/windows/DC.h"
#include "platform/windows/Input.h"
#include "platform/windows/Look.h"

#include <ranges>

namespace Storyboard {

namespace {

constexpr struct {
    COLORREF fill;
    COLORREF frames[3][2]; // from the outside; light and dark
} Looks[] = {{0xD07FD0, {{0xC398C3, 0xAF7DAF}, {0xD07FD0, 0xBB72BB}, {0xD998D9, 0xCE7ECE}}},
             {0x39ED87, {{0x5ED692, 0x5DB985}, {0x43E78B, 0x31CB73}, {0x51EF96, 0x38E985}}}};
constexpr int LeastBarWidth = 20, EdgeReach = 5;

} // namespace

CRect AudioLayout::GetBar(const StoryboardAudioItem& item) const {
    // What begins behind the last picture is seen, too.
    const int left = std::min(m_layout.GetGrid().GetX(item.start), GetRect().Width() - LeastBarWidth);
    return {left, 1, std::max(m_layout.GetGrid().GetX(item.end), left + LeastBarWidth), GetRect().Height() - 1};
}

AudioLayout::Hit AudioLayout::ItemAt(int x) const {
    for (const bool atEnd : {true, false}) {
        for (const StoryboardAudioItem& item : std::views::reverse(m_layout.GetSlots().GetAudioItems(m_row))) {
            const CRect bar = GetBar(item);
            if (atEnd ? std::abs(x - bar.right) < EdgeReach : x >= bar.left && x < bar.right) {
                return {&item, atEnd};
            }
        }
    }
    return {};
}

// --- Drawing ---------------------------------------------------------------------------------------------------------
void AudioLayout::OnDraw(CDC& dc) {
    const CRect seen = GetVisibleRect() + -GetAncestorOffset();
    dc.FillSolidRect(&seen, RGB(196, 196, 196));
    for (const StoryboardAudioItem& item : m_layout.GetSlots().GetAudioItems(m_row)) {
        DrawItem(dc, item, seen);
    }
    if (const StoryboardSlotList& slots = m_layout.GetSlots(); slots.IsSlot(m_dropIndex)) {
        const bool hasTransition = m_dropIndex > 0 && !slots[m_dropIndex].gapBefore;
        dc.FillSolidRect(m_layout.GetGrid().GetX({m_dropIndex, 0, hasTransition}), 0, 2, seen.bottom, DropColour);
    }
}

void AudioLayout::DrawItem(CDC& dc, const StoryboardAudioItem& item, const CRect& seen) const {
    CRect near = seen;
    near.InflateRect(10, 0); // so far a bar is drawn: it may be a mile long
    const CRect bar = GetBar(item) & near;
    if (bar.IsRectEmpty()) {
        return;
    }
    dc.FillSolidRect(&bar, Looks[m_row].fill);
    CRect frame = bar;
    for (const auto& [light, dark] : Looks[m_row].frames) {
        dc.Draw3dRect(&frame, light, dark);
        frame.DeflateRect(1, 1);
    }
    CRect name(std::max(bar.left, seen.left) + 4, bar.top, bar.right - 2, bar.bottom);
    dc.SetTextColor(RGB(0, 0, 0));
    dc.DrawText(item.clip->GetName(), &name, DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX | DT_END_ELLIPSIS);
    if (GetSingleClip() == item.clip) {
        TimelineUI::DrawFrame(dc, {bar.left, 0, bar.right, seen.bottom}, SelectionColour, 2);
    }
}

// --- Sound from a gallery --------------------------------------------------------------------------------------------
bool AudioLayout::UpdateDropBar(std::optional<CPoint> inLayout) {
    const Grid& grid = m_layout.GetGrid();
    const bool isHere = inLayout && GetVisibleRect().PtInRect(*inLayout);
    const int index = isHere ? std::min(grid.GetBoundaryIndex(AncestorToLocal(*inLayout).x), grid.count - 1) : -1;
    if (std::exchange(m_dropIndex, index) != index) {
        Invalidate();
    }
    return index >= 0;
}

void AudioLayout::DropOnRow(const SourceSelection& sounds) {
    if (const int index = std::exchange(m_dropIndex, -1); index >= 0) {
        m_layout.Edit().DropAudio(index, sounds, m_row);
    }
}

// --- The mouse -------------------------------------------------------------------------------------------------------
void AudioLayout::OnLButtonDown(UINT, CPoint point) {
    GetWnd()->SetFocus();
    const auto [item, atEnd] = ItemAt(point.x);
    if (!item) {
        return SelectAndNotify(nullptr);
    }
    m_drag = Drag{point.x, GetBar(*item).left, atEnd, GetOpenDocument()->GetCmdStack().UndoSize()};
    if (GetSingleClip() != item->clip) {
        SelectAndNotify(std::make_unique<SourceSelection>(*item->clip));
    }
    SetCapture();
}

void AudioLayout::OnMouseMove(UINT, CPoint point) {
    if (!m_drag || (m_drag->index < 0 && std::abs(point.x - m_drag->pressX) <= GetSystemMetrics(SM_CXDRAG))) {
        return;
    }
    const Grid& grid = m_layout.GetGrid();
    const bool trims = m_drag->atEnd && CanTrimEnd();
    const int index = trims ? std::max(grid.GetBoundaryIndex(point.x), 1)
                            : std::min(grid.GetBoundaryIndex(m_drag->itemX + point.x - m_drag->pressX), grid.count - 1);
    if (std::exchange(m_drag->index, index) != index) {
        TakeBack();
        if (Timeline::CSource* const clip = GetSingleClip()) {
            if (trims) {
                m_layout.Edit().TrimAudioItemEnd(index, *clip);
            } else {
                m_layout.Edit().MoveAudioItem(index, *clip);
            }
        }
    }
    m_layout.GetControl().AutoScrollTo(LocalToAncestor(point));
}

void AudioLayout::OnLButtonUp(UINT, CPoint) {
    if (m_drag && m_drag->index < 0 && GetSingleClip()) {
        const OrvanAV::CTRange range = GetSingleClip()->GetTimelineRange();
        SeekTo(m_drag->atEnd ? range.GetRight() : range.GetLeft());
    }
    EndDrag();
}

void AudioLayout::OnCaptureLost() {
    TakeBack();
    EndDrag();
}

void AudioLayout::TakeBack() const {
    CKestravaDoc& document = *GetOpenDocument();
    if (m_drag && document.GetCmdStack().UndoSize() > m_drag->undoSize) {
        document.GetCmdStack().UndoAndForget();
        document.UpdateModified();
    }
}

void AudioLayout::EndDrag() {
    m_drag.reset();
    ReleaseCapture();
    m_layout.GetControl().StopAutoScroll();
}

HCURSOR AudioLayout::GetCursorAndHint(CPoint point, CString& hint) {
    hint.Empty();
    const Hit hit = ItemAt(point.x);
    if ((m_drag ? m_drag->atEnd : hit.atEnd) && CanTrimEnd()) {
        return LoadCursorW(TimelineUI::Cursor_TrimEnd);
    }
    if (m_drag) {
        return LoadCursorW(Cursor_Drag);
    }
    return hit.item ? LoadCursorW(hit.atEnd ? UINT(TimelineUI::Cursor_Select) : Cursor_Grab) : nullptr;
}

} // namespace Storyboard
