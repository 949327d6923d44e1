#include "app/timeline/TrackMediaStrip.h"

#include "app/document/Hints.h"
#include "app/edits/Selections.h"
#include "app/edits/SourceRangeMap.h"
#include "app/shell/ImageLists.h"
#include "app/shell/KestravaView.h"
#include "app/timeline/ObjectController.h"
#include "app/timeline/TimelineControl.h"
#include "platform/windows/DC.h"

namespace TimelineUI {

using namespace OrvanAV;
using Timeline::CSource;

namespace {

constexpr COLORREF selectedFrame = 0xFF4848, linkedFrame = 0xFFA6A6;

void DrawFrame(CDC& dc, CRect rect, COLORREF colour, int width) {
    for (; width > 0; --width) {
        dc.Draw3dRect(&rect, colour, colour);
        rect.DeflateRect(1, 1);
    }
}

} // namespace

TrackMediaStrip::TrackMediaStrip(TrackController& controller) : MediaStrip(controller) {}

Timeline::CTrack& TrackMediaStrip::GetTrack() const {
    return static_cast<TrackController&>(GetController()).GetTrack();
}

CRect TrackMediaStrip::ClipRect(const CSource& clip) const {
    const CTRange range = clip.GetTimelineRange();
    const int left = TimeToX(range.GetLeft());
    return {left, 3, std::max(TimeToX(range.GetRight()), left + 2), GetRect().Height() - 2};
}

void TrackMediaStrip::InvalidateClip(const CSource& clip) const {
    CRect rect = ClipRect(clip);
    rect.InflateRect(0, 0, 2, 2); // its shadow
    InvalidateRect(rect);
}

void TrackMediaStrip::OnDraw(CDC& dc) {
    DrawBackground(dc);
    CRect box;
    dc.GetClipBox(&box);
    const CTRange visible(GetAxis().XToTime(box.left - 2), GetAxis().XToTime(box.right));
    const SourceRangeMap clips(GetTrack(), visible, GetAxis().PixelsToTime(2));
    COLORREF light = 0, dark = 0;
    GetController().GetEdgeColours(light, dark);
    CPen shadow(PS_SOLID, 2, dark);
    CPen* const pen = dc.SelectObject(&shadow);
    for (const auto& [range, clip] : clips) {
        const CRect rect = ClipRect(*clip);
        dc.MoveTo(rect.left + 3, rect.bottom + 1);
        dc.LineTo(rect.right + 1, rect.bottom + 1);
        dc.LineTo(rect.right + 1, rect.top + 2);
    }
    dc.SelectObject(pen);
    for (const auto& [range, clip] : clips) {
        DrawClip(dc, *clip, GetTrack().GetMediaObject()->IsVideo());
    }
}

void TrackMediaStrip::DrawClip(CDC& dc, const CSource& clip, bool isVideo) const {
    const CRect rect = ClipRect(clip);
    if (isVideo && rect.Width() > 15) {
        DrawRangeGradient(dc, rect.top, rect.bottom, clip.GetTimelineRange(), 0xA8A8A8, 0xDCDCDC);
    } else {
        dc.FillSolidRect(&rect, 0xC2C2C2);
    }
    auto* const controller = static_cast<SourceController*>(GetTimeline().FindObjectController(&clip));
    if (controller) {
        controller->DrawMedia(dc, rect);
    }
    CRect inside = rect;
    inside.DeflateRect(4, 4);
    inside.left = std::max<LONG>(inside.left, 1);
    if (rect.Width() > 10 && controller) {
        const auto& dots = GetImageLists().GetStateDots();
        dots.Draw(dc, controller->IsActive() ? 0 : 1, inside.left, inside.top);
        inside.left += dots.GetWidth() + 2;
    }
    if (rect.Width() > 20) {
        constexpr UINT format = DT_SINGLELINE | DT_END_ELLIPSIS | DT_NOPREFIX;
        CRect below = inside + CPoint(1, 1);
        dc.SetTextColor(RGB(0, 0, 0));
        dc.DrawText(clip.GetName(), &below, format);
        dc.SetTextColor(RGB(255, 255, 255));
        dc.DrawText(clip.GetName(), &inside, format);
    }
    DrawTransitions(dc, clip);
    dc.Draw3dRect(&rect, 0xFFFFFF, 0x202020);
    const SelectionHolder& selection = GetKestravaView()->GetSelectionHolder();
    const SourceSelection* const selected = selection.GetSourceSelection(false);
    const SourceSelection* const linked = selection.GetSourceSelection(true);
    if (selected && selected->Contains(&clip)) {
        DrawFrame(dc, rect, selectedFrame, 3);
    } else if (linked && linked->Contains(&clip)) {
        DrawFrame(dc, rect, linkedFrame, 3);
    }
}

// At the lower edge, lighter where the clip is faint.
void TrackMediaStrip::DrawTransitions(CDC& dc, const CSource& clip) const {
    constexpr COLORREF faint = 0xFCCFC5, full = 0xA6746A, light = 0xFADFD9, dark = 0x885E55;
    const int bottom = GetRect().Height() - 2, top = bottom - std::min(GetRect().Height() / 3, 17);
    for (const bool out : {false, true}) {
        const Timeline::CTransition* const transition = clip.GetTransition(out);
        const CTRange range = transition ? transition->GetTimelineRange() : CTRange();
        const CRect rect(TimeToX(range.GetLeft()), top, TimeToX(range.GetRight()), bottom);
        if (transition && transition->GetEffectiveDuration() > 0 && rect.Width() > 2) {
            DrawRangeGradient(dc, top, bottom, range, out ? full : faint, out ? faint : full);
            dc.Draw3dRect(&rect, light, dark);
        }
    }
}

CSource* TrackMediaStrip::FindClip(CPoint point) const {
    CSource* found = nullptr; // of clips that overlap, the later one lies on top
    for (const auto& [range, clip] :
         SourceRangeMap(GetTrack(), GetAxis().GetVisibleRange(), GetAxis().PixelsToTime(2))) {
        if (ClipRect(*clip).PtInRect(point)) {
            found = clip;
        }
    }
    return found;
}

std::unique_ptr<Selection> TrackMediaStrip::GetSelectionAt(int y, CTPos position) {
    if (CSource* const clip = FindClip({TimeToX(position), y})) {
        return std::make_unique<SourceSelection>(*clip);
    }
    return MediaStrip::GetSelectionAt(y, position);
}

void TrackMediaStrip::OnHint(HintObject& hint) {
    if (hint.IsAboutSelection()) {
        Invalidate();
    }
    MediaStrip::OnHint(hint);
}

} // namespace TimelineUI
