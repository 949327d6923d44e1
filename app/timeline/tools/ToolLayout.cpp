#include "app/timeline/tools/ToolLayout.h"

#include "app/timeline/AttributesMenu.h"
#include "app/timeline/Colours.h"
#include "app/timeline/TimelineControl.h"
#include "app/timeline/TrackMediaStrip.h"
#include "app/timeline/tools/SelectTool.h"
#include "app/timeline/tools/StripCursors.h"
#include "platform/uikit/MenuMgr.h"
#include "platform/windows/DC.h"
#include "platform/windows/WinApp.h"

namespace TimelineUI {

ToolLayout::ToolLayout() : m_tool(std::make_unique<SelectTool>(*this)) {}
ToolLayout::~ToolLayout() = default;

bool ToolLayout::Create(Box* parent) {
    return TimelineLayout::Create(parent) && m_video.Create(this) && m_audio.Create(this);
}

void ToolLayout::SetRect(const CRect& rect, int videoHeight, int gap) {
    TimelineLayout::SetRect(rect);
    m_video.SetRect({0, 0, rect.Width(), videoHeight});
    m_audio.SetRect({0, videoHeight + gap, rect.Width(), rect.Height()});
}

// --- What lies where -------------------------------------------------------------------------------------------------
Strip* ToolLayout::GetStripAt(CPoint point) {
    StripsLayout& pane = GetStrips(GetSectionAt(point));
    return pane.GetRect().PtInRect(point) ? pane.GetStripAt(point.y - pane.GetRect().top) : nullptr;
}

std::unique_ptr<Selection> ToolLayout::SelectionAt(CPoint point) {
    StripsLayout& pane = GetStrips(GetSectionAt(point));
    return pane.GetRect().PtInRect(point) ? pane.SelectionAt(LocalToDescendant(point, pane)) : nullptr;
}

TrackMediaStrip* ToolLayout::FindTrackStrip(const Timeline::CTimeObject* track) const {
    return dynamic_cast<TrackMediaStrip*>(GetTimeline().FindMediaStrip(track));
}

TimePoint ToolLayout::ToTimePoint(const StripsLayout& pane, CPoint point) const {
    return {point.y - pane.GetRect().top - pane.GetChildOffset().y, GetAxis().XToTime(point.x)};
}

CPoint ToolLayout::ToPoint(const StripsLayout& pane, const TimePoint& point) const {
    return {GetAxis().TimeToX(point.time), point.y + pane.GetRect().top + pane.GetChildOffset().y};
}

Kernel::CInterval<int> ToolLayout::GetRowSpan(const Strip& strip) const {
    const int top = ToTimePoint(strip.IsChildOf(&m_audio) ? m_audio : m_video, strip.GetAncestorOffset(this)).y;
    return {top, top + strip.GetRowRect().Height()};
}

// --- For tools, handlers and drops -----------------------------------------------------------------------------------
CPoint ToolLayout::AutoScroll(const StripsLayout& pane, CPoint point, int verticalMargin, bool extend) {
    return AutoScroll(pane.GetRect(), point, verticalMargin, extend,
                      &pane == &m_audio ? Section::Audio : Section::Video);
}
CPoint ToolLayout::AutoScroll(CPoint point) {
    return AutoScroll(GetLocalRect(), point, 0, false, Section::Video);
}

// What is dragged stays under the pointer in the margins too, and so does not jump when the scrolling begins.
CPoint ToolLayout::AutoScroll(const CRect& rect, CPoint point, int verticalMargin, bool extend, Section section) {
    constexpr int Margin = 20;
    CPoint inMargins = point;
    GetTimeline().AutoScrollToPoint(rect, inMargins, Margin, verticalMargin, extend, section);
    return {std::max(std::min(point.x, rect.right - 1), rect.left),
            std::max(std::min(point.y, rect.bottom - 1), rect.top)};
}

void ToolLayout::ShowMenu(const CString& name, CPoint point) const {
    const CPoint screen = LocalToScreen(point);
    OUIMenuSession(name).TrackPopupMenu(TPM_RIGHTBUTTON, screen.x, screen.y, AfxGetMainWnd());
}

bool ToolLayout::IsDragging() const {
    return m_tool->IsDragging();
}

void DrawBand(CDC& dc, CRect rect) {
    rect.NormalizeRect();
    if (!rect.IsRectEmpty()) {
        Tint(dc, rect, SelectedColour, 40);
        DrawFrame(dc, rect, SelectedColour, 1);
    }
}

// --- Events ----------------------------------------------------------------------------------------------------------
void ToolLayout::OnHint(HintObject& hint) {
    TimelineLayout::OnHint(hint);
    m_tool->OnHint(hint);
}

void ToolLayout::OnDraw(CDC& dc) {
    TimelineLayout::OnDraw(dc);
    m_tool->Draw(dc);
}

bool ToolLayout::ShowAttributesMenu(CPoint point) {
    const auto [strip, inside] = GetStripAs<TrackMediaStrip>(point);
    Timeline::CSource* const clip = strip ? strip->FindAt(inside).clip : nullptr;
    if (!clip || strip->ClipZone(*clip, inside, true) != HitZone::Attributes) {
        return false;
    }
    const CRect icon = strip->AttributesIconRect(strip->ClipRect(*clip));
    CAttributesMenu::Show(*clip, strip->LocalToScreen({icon.left, icon.bottom}), GetWnd());
    return true;
}

void ToolLayout::OnLButtonDown(UINT keys, CPoint point) {
    SetFocus();
    const bool addsToSelection = keys & (MK_CONTROL | MK_SHIFT); // the button takes much of a short clip
    if (addsToSelection || !ShowAttributesMenu(point)) {
        m_tool->OnLButtonDown(keys, point);
    }
}

void ToolLayout::OnMouseMove(UINT, CPoint point) {
    m_tool->OnMouseMove(point);
}

void ToolLayout::OnMouseHover() {
    m_tool->OnMouseHover();
}

void ToolLayout::OnLButtonUp(UINT, CPoint) {
    m_tool->OnLButtonUp();
    GetTimeline().UpdateCursorAndHint();
}

void ToolLayout::OnLButtonDblClk(UINT keys, CPoint point) {
    m_tool->OnLButtonDblClk(keys, point);
}

void ToolLayout::OnRButtonDown(UINT keys, CPoint point) {
    if (!IsCaptured()) {
        SetFocus();
        m_tool->OnRButtonDown(keys, point);
        GetTimeline().UpdateCursorAndHint();
    }
}

void ToolLayout::OnCaptureLost() {
    m_tool->OnCaptureLost();
}

bool ToolLayout::OnKeyDown(UINT key, UINT, UINT) {
    return m_tool->OnKey(key, true);
}

bool ToolLayout::OnKeyUp(UINT key, UINT, UINT) {
    return m_tool->OnKey(key, false);
}

bool ToolLayout::OnWMCommand(UINT id) {
    return m_tool->OnCommand(id);
}

HCURSOR ToolLayout::GetCursorAndHint(CPoint point, CString& hint) {
    const HCURSOR cursor = m_tool->GetCursorAndHint(point, hint);
    const auto [strip, inside] = GetStripAs<Strip>(point);
    return cursor || !strip || IsDragging() ? cursor : GetStripCursorAndHint(*strip, inside, hint);
}

} // namespace TimelineUI
