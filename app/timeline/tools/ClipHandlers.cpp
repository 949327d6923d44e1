#include "app/timeline/tools/ClipHandlers.h"

#include "app/edits/Selected.h"
#include "app/timeline/Controller.h"
#include "app/timeline/FileSourceStrip.h"
#include "app/timeline/TrackMediaStrip.h"
#include "app/timeline/tools/ClipOperations.h"
#include "app/timeline/tools/Texts.h"
#include "app/timeline/tools/ToolLayout.h"
#include "platform/windows/Input.h"
#include "platform/windows/WinApp.h"
#include "platform/windows/Wnd.h"
#include "ui/program/Ids.h"

namespace TimelineUI {

using namespace OrvanAV;
using namespace Timeline;

struct Action {
    ToolCursor cursor;
    std::unique_ptr<CDragOperation> (*CreateOperation)(const DraggedClips& clips);
};

namespace {

template<class Operation, auto... arguments>
std::unique_ptr<CDragOperation> Make(const DraggedClips& clips) {
    return std::make_unique<Operation>(clips, arguments...);
}

constexpr Action ActionMove{Cursor_Move, Make<CMoveOperation>};
constexpr Action ActionStart{Cursor_Start, Make<CStartEndOperation, CRangeOperation::Start>};
constexpr Action ActionEnd{Cursor_End, Make<CStartEndOperation, CRangeOperation::End>};
constexpr Action ActionTrimStart{Cursor_TrimStart, Make<CTrimOperation, CRangeOperation::Start>};
constexpr Action ActionTrimEnd{Cursor_TrimEnd, Make<CTrimOperation, CRangeOperation::End>};
constexpr Action ActionSizeStart{Cursor_StretchStart, Make<CSizeOperation, true>};
constexpr Action ActionSizeEnd{Cursor_StretchEnd, Make<CSizeOperation, false>};
constexpr Action ActionIn{Cursor_In, Make<CInOutOperation, CRangeOperation::Start>};
constexpr Action ActionOut{Cursor_Out, Make<CInOutOperation, CRangeOperation::End>};
constexpr Action ActionSlip{Cursor_Slip, Make<CInOutOperation, CRangeOperation::Both>};

template<class T>
T ByZone(HitZone zone, T start, T body, T end) {
    return zone == HitZone::Start ? start : zone == HitZone::Body ? body : zone == HitZone::End ? end : T();
}

} // namespace

// --- SourceHandler ---------------------------------------------------------------------------------------------------
bool SourceHandler::Repeats() const {
    const auto* const file = dynamic_cast<const CFileSource*>(m_clip);
    return file && file->GetRepeatMode() != CFileSource::RepeatNone;
}

std::optional<StripHandler::Edge> SourceHandler::GetEdgeOf(const CTRange& range) const {
    return ByZone<std::optional<Edge>>(m_zone, Edge{range.GetLeft(), false}, {}, Edge{range.GetRight(), true});
}

HCURSOR SourceHandler::GetCursorAndHint(CPoint, CString& hint) {
    if (m_operation) {
        hint = m_operation->GetStatusText();
        return LoadCursorW(m_action->cursor);
    }
    const UINT text = GetIdleHint();
    return text ? Offer(GetAction()->cursor, text, hint) : nullptr;
}

void SourceHandler::Draw(CDC& dc) {
    if (m_operation) {
        m_operation->DrawFeedback(dc);
    }
}

void SourceHandler::OnDragStart(UINT, const TimePoint& start) {
    m_action = GetAction();
    const SourceSelection* const withLinked = GetSelectedClips(true);
    if (m_action && withLinked) {
        m_operation = m_action->CreateOperation({m_area, *m_clip, m_selection, *withLinked});
        m_operation->Begin(start);
    }
}

// Ctrl turns a trim into a stretch, and back, from the same press.
void SourceHandler::OnModifierChanged() {
    if (m_operation && GetAction() != m_action) {
        AbortDrag();
        OnDragStart(0, GetDragStart());
    }
    StripHandler::OnModifierChanged();
}

void SourceHandler::OnDrag(const DragDelta& drag) {
    if (m_operation) {
        m_operation->Update(drag);
    }
}

void SourceHandler::OnDragEnd(const DragDelta& drag) {
    if (const std::unique_ptr<CDragOperation> operation = std::move(m_operation)) {
        operation->Finish(drag);
    }
}

void SourceHandler::AbortDrag() {
    if (const std::unique_ptr<CDragOperation> operation = std::move(m_operation)) {
        operation->Cancel();
    }
}

// --- One clip on its track -------------------------------------------------------------------------------------------
bool TrackStripSourceHandler::HitTest(CPoint point) {
    const auto [strip, inside] = m_area.GetStripAs<TrackMediaStrip>(point);
    m_zone = strip && strip->FindAt(inside).clip == m_clip ? strip->ClipZone(*m_clip, inside, true) : HitZone::Nothing;
    return GetAction() != nullptr;
}

const Action* TrackStripSourceHandler::GetAction() const {
    if (IsHeld(VK_CONTROL)) {
        return ByZone(m_zone, &ActionSizeStart, &ActionMove, &ActionSizeEnd);
    }
    return dynamic_cast<const CFileSource*>(m_clip) && !Repeats()
               ? ByZone(m_zone, &ActionTrimStart, &ActionMove, &ActionTrimEnd)
               : ByZone(m_zone, &ActionStart, &ActionMove, &ActionEnd);
}

UINT TrackStripSourceHandler::GetIdleHint() const {
    const bool canBeTrimmed = dynamic_cast<const CFileSource*>(m_clip) && HasTimedMedia(*m_clip);
    return m_zone != HitZone::Body                    ? 0
           : canBeTrimmed                             ? Text_MoveFileClip
           : dynamic_cast<const CProcSource*>(m_clip) ? Text_MoveMadeClip
                                                      : UINT{Text_MoveClip};
}

void TrackStripSourceHandler::OnDoubleClick() {
    if (dynamic_cast<const CFileSource*>(m_clip)) {
        AfxGetMainWnd()->PostMessage(WM_COMMAND, ID_EDIT_TRIM);
    } else {
        ToggleRow(*m_clip,
                  dynamic_cast<const CProcSource*>(m_clip) ? AttributeType::ClipRows : AttributeType::DrawObjects);
    }
}

// --- One clip in its whole file --------------------------------------------------------------------------------------
bool SourceStripSourceHandler::HitTest(CPoint point) {
    const auto [strip, inside] = m_area.GetStripAs<FileSourceStrip>(point);
    const bool isOwn = strip && &strip->GetClip() == m_clip;
    m_zone = isOwn && HasTimedMedia(*m_clip) ? strip->SourceZone(inside) : HitZone::Nothing;
    return isOwn;
}

const Action* SourceStripSourceHandler::GetAction() const {
    return Repeats() ? ByZone(m_zone, &ActionIn, &ActionSlip, &ActionOut)
                     : ByZone(m_zone, &ActionTrimStart, &ActionSlip, &ActionTrimEnd);
}

std::optional<StripHandler::Edge> SourceStripSourceHandler::GetEdgeTime() const {
    return GetEdgeOf(dynamic_cast<const CFileSource&>(*m_clip).GetTimelineMediaRange(true));
}

// --- Several clips ---------------------------------------------------------------------------------------------------
bool MultiSourceHandler::HitTest(CPoint point) {
    const std::unique_ptr<Selection> there = m_area.SelectionAt(point);
    const auto* const clips = dynamic_cast<const SourceSelection*>(there.get());
    m_clip = clips && m_selection.Contains(clips->GetSingle()) ? clips->GetSingle() : nullptr;
    const auto [strip, inside] = m_area.GetStripAs<TrackMediaStrip>(point);
    m_zone = m_clip && strip ? strip->ClipZone(*m_clip, inside, true) : HitZone::Nothing;
    return m_clip && m_zone != HitZone::Attributes;
}

const Action* MultiSourceHandler::GetAction() const {
    return ByZone(m_zone, &ActionSizeStart, &ActionMove, &ActionSizeEnd);
}

UINT MultiSourceHandler::GetIdleHint() const {
    return ByZone<UINT>(m_zone, Text_StretchStart, Text_MoveClip, Text_StretchEnd);
}

bool MultiSourceHandler::PreClick(UINT keys, CPoint, bool selectedByPress) {
    if (!(keys & MK_CONTROL) && !selectedByPress) {
        SelectAndNotify(std::make_unique<SourceSelection>(*m_clip), static_cast<int>(keys));
    }
    return false;
}

} // namespace TimelineUI
