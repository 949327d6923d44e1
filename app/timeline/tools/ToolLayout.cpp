#include "app/timeline/tools/ToolLayout.h"

#include "app/shell/KestravaView.h"
#include "app/timeline/ObjectController.h"
#include "app/timeline/TimeLayout.h"
#include "app/timeline/TimelineControl.h"
#include "app/timeline/TrackMediaStrip.h"
#include "platform/uikit/MenuMgr.h"
#include "platform/windows/Input.h"
#include "platform/windows/WinApp.h"

namespace TimelineUI {

bool ToolLayout::Create(Box* parent) {
    return TimelineLayout::Create(parent) && m_video.Create(this) && m_audio.Create(this);
}

void ToolLayout::SetRect(const CRect& rect, int videoHeight, int gap) {
    TimelineLayout::SetRect(rect);
    m_video.SetRect({0, 0, rect.Width(), videoHeight});
    m_audio.SetRect({0, videoHeight + gap, rect.Width(), rect.Height()});
}

ToolLayout::Place ToolLayout::GetPlace(CPoint point) {
    StripsLayout& strips = GetStrips(IsAudioAt(point));
    const CPoint inside = point + -strips.GetRect().TopLeft();
    Strip* const strip = strips.GetRect().PtInRect(point) ? strips.GetStripAt(inside.y) : nullptr;
    return strip ? Place{strip, strip->AncestorToLocal(inside, &strips)} : Place();
}

std::unique_ptr<Selection> ToolLayout::GetSelectionAt(CPoint point) {
    const Place place = GetPlace(point);
    return place.strip ? place.strip->GetSelectionAt(place.inStrip.y, GetAxis().XToTime(point.x)) : nullptr;
}

BaseTimeLayout& ToolLayout::GetTimeLayout() {
    return static_cast<BaseTimeLayout&>(*GetParent());
}

TrackMediaStrip* ToolLayout::FindTrackStrip(const Timeline::CTimeObject* track) const {
    const ObjectController* const controller = GetTimeline().FindObjectController(track);
    return controller ? dynamic_cast<TrackMediaStrip*>(controller->GetMediaStrip()) : nullptr;
}

TimePoint ToolLayout::ToTimePoint(const StripsLayout& pane, CPoint point) const {
    return {point.y - pane.GetRect().top - pane.GetChildOffset().y, GetAxis().XToTime(point.x)};
}

CPoint ToolLayout::AutoScroll(const StripsLayout& pane, CPoint point, int verticalMargin, bool extend) {
    return AutoScroll(pane.GetRect(), point, verticalMargin, extend);
}
CPoint ToolLayout::AutoScroll(CPoint point) {
    return AutoScroll(GetLocalRect(), point, 0, false);
}

// What is dragged stays under the pointer in the margins too, and so does not jump when the scrolling begins.
CPoint ToolLayout::AutoScroll(const CRect& rect, CPoint point, int verticalMargin, bool extend) {
    constexpr int margin = 20;
    CPoint inMargins = point;
    GetTimeline().AutoScrollToPoint(rect, inMargins, margin, verticalMargin, extend);
    return {std::max(std::min(point.x, rect.right - 1), rect.left),
            std::max(std::min(point.y, rect.bottom - 1), rect.top)};
}

void ToolLayout::ShowMenu(const CString& name, CPoint point) const {
    const CPoint screen = LocalToScreen(point);
    OUIMenuSession(name).TrackPopupMenu(TPM_RIGHTBUTTON, screen.x, screen.y, AfxGetMainWnd());
}

// Near its ends a clip is trimmed, in between it is moved; a narrow one can only be moved.
Timeline::CSource* ToolLayout::FindClip(CPoint point, ClipDrag::Zone& zone) {
    const Place place = GetPlace(point);
    const auto* const track = dynamic_cast<const TrackMediaStrip*>(place.strip);
    Timeline::CSource* const clip = track ? track->FindAt(place.inStrip).clip : nullptr;
    if (clip) {
        constexpr int edge = 6;
        const CRect rect = track->ClipRect(*clip);
        const int x = place.inStrip.x;
        zone = rect.Width() < 3 * edge  ? ClipDrag::Body
               : x < rect.left + edge   ? ClipDrag::Start
               : x >= rect.right - edge ? ClipDrag::End
                                        : ClipDrag::Body;
    }
    return clip;
}

void ToolLayout::OnHint(HintObject& hint) {
    if (hint.GetID() == Hint_DocumentEmptied) {
        m_drag.reset(); // while its clips are still there
    }
    TimelineLayout::OnHint(hint);
}

// --- The mouse -------------------------------------------------------------------------------------------------------
void ToolLayout::Select(UINT keys, CPoint point) {
    GetKestravaView()->SelectAndNotify(GetSelectionAt(point), static_cast<int>(keys));
}

void ToolLayout::OnLButtonDown(UINT keys, CPoint point) {
    SetFocus();
    const SelectionHolder& selection = GetKestravaView()->GetSelectionHolder();
    const auto isSelected = [&](const Timeline::CSource* clip) {
        const SourceSelection* const clips = selection.GetSourceSelection(true);
        return clips && clips->Contains(clip);
    };
    ClipDrag::Zone zone = ClipDrag::Nothing;
    const Timeline::CSource* const clip = FindClip(point, zone);
    if (!isSelected(clip) || keys & (MK_SHIFT | MK_CONTROL)) {
        Select(keys, point);
    }
    if (isSelected(clip)) {
        m_drag = std::make_unique<ClipDrag>(GetTimeline(), *selection.GetSourceSelection(true), *clip, zone, point.x);
        SetCapture();
    }
}

void ToolLayout::OnMouseMove(UINT, CPoint point) {
    if (m_drag) {
        const auto* const track = dynamic_cast<const TrackMediaStrip*>(GetPlace(point).strip);
        m_drag->Move(point.x, track ? &track->GetTrack() : nullptr);
    }
}

void ToolLayout::OnLButtonUp(UINT, CPoint) {
    if (const std::unique_ptr<ClipDrag> drag = std::move(m_drag)) {
        ReleaseCapture();
        drag->Finish();
    }
}

bool ToolLayout::OnKeyDown(UINT key, UINT, UINT) {
    if (key != VK_ESCAPE || !m_drag) {
        return false;
    }
    ReleaseCapture();
    m_drag.reset();
    return true;
}

void ToolLayout::OnRButtonDown(UINT keys, CPoint point) {
    if (!m_drag) {
        SetFocus();
        Select(keys, point);
        ShowContextMenu(point);
    }
}

void ToolLayout::ShowContextMenu(CPoint point) {
    ClipDrag::Zone zone = ClipDrag::Nothing;
    const Place place = GetPlace(point);
    if (place.strip) {
        const CString name = FindClip(point, zone) ? u"Source" : place.strip->GetController().GetMenuName();
        ShowMenu(name, point);
    }
}

HCURSOR ToolLayout::GetCursorAndHint(CPoint point, CString&) {
    ClipDrag::Zone zone = ClipDrag::Nothing;
    FindClip(point, zone);
    return LoadCursorW(zone == ClipDrag::Nothing ? IDC_ARROW : zone == ClipDrag::Body ? IDC_SIZEALL : IDC_SIZEWE);
}

} // namespace TimelineUI
