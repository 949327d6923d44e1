#include "app/timeline/tools/Handler.h"

#include "app/document/KestravaDoc.h"
#include "app/edits/FilmTimes.h"
#include "app/timeline/ObjectController.h"
#include "app/timeline/TimeLayout.h"
#include "app/timeline/TimelineControl.h"
#include "app/timeline/tools/Snapper.h"
#include "app/timeline/tools/ToolLayout.h"
#include "platform/windows/Input.h"

namespace TimelineUI {

using namespace OrvanAV;

bool IsHeld(int key) {
    return GetKeyState(key) < 0;
}

Control& StripHandler::GetControl() const {
    return m_area.GetTimeline();
}

StripsLayout& StripHandler::GetPane() const {
    return m_area.GetStrips(m_section);
}

TimePoint StripHandler::ToTimePoint(CPoint point) const {
    return m_area.ToTimePoint(GetPane(), point);
}

void StripHandler::ToggleRow(const Timeline::CTimeObject& object, AttributeType row) const {
    if (ObjectController* const controller = GetControl().FindObjectController(&object)) {
        if (controller->GetAttributeController(row)) {
            controller->HideAttribute(row, false);
        } else {
            controller->ShowAttribute(row, false);
        }
        GetOpenDocument()->SendHint(Hint_RowsChanged);
    }
}

// --- Clicks ----------------------------------------------------------------------------------------------------------
void StripHandler::TrackMouse(CPoint point) {
    m_section = m_area.GetSectionAt(point);
    m_isHot = HitTest(point);
}

void StripHandler::OnClick(UINT keys, CPoint point, bool selectedByPress) {
    if (!PreClick(keys, point, selectedByPress)) {
        return;
    }
    if (const std::optional<Edge> edge = GetEdgeTime()) {
        GetOpenDocument()->Seek(std::max(FilmTimes::AlignToFrames(edge->time, Quantize_NearestDown), CTPos(0)));
    }
}

void StripHandler::OnContextMenu(UINT, CPoint point) {
    m_area.ShowMenu(GetMenuName(), point);
}

// --- Dragging --------------------------------------------------------------------------------------------------------
void StripHandler::BeginDrag(UINT keys, CPoint point) {
    m_isDragging = true;
    m_start = m_current = ToTimePoint(point);
    m_showsEdge = GetEdgeTime() && GetOpenDocument()->SaveCaret();
    if (m_showsEdge) {
        GetControl().GetTimeLayout().SetPlaying(true); // the caret stays, and a line runs with the edge
    }
    OnDragStart(keys, m_start);
}

void StripHandler::ContinueDrag(CPoint point) {
    m_current = ToTimePoint(m_area.AutoScroll(GetPane(), point, GetVerticalScrollMargin(), true));
    Step();
}

void StripHandler::Step() {
    OnDrag(m_current - m_start);
    if (std::optional<Edge> edge = m_showsEdge ? GetEdgeTime() : std::nullopt) {
        CKestravaDoc& film = *GetOpenDocument();
        film.QuantizeToFrames(edge->time, edge->isEnd ? Quantize_BeforeNearest : Quantize_NearestDown);
        film.SetRenderPos(std::max(edge->time, CTPos(0)));
        film.SendHint(Hint_RenderPosition);
    }
}

void StripHandler::EndDrag() {
    StopDragging();
    OnDragEnd(m_current - m_start);
}

void StripHandler::CancelDrag() {
    StopDragging();
    AbortDrag();
}

void StripHandler::StopDragging() {
    GetControl().StopAutoScroll();
    m_isDragging = false;
    if (std::exchange(m_showsEdge, false)) {
        GetControl().GetTimeLayout().SetPlaying(false);
        GetOpenDocument()->RestoreCaret();
    }
}

} // namespace TimelineUI
