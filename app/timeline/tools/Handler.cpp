#include "app/timeline/tools/Handler.h"

#include "app/document/KestravaDoc.h"
#include "app/timeline/TimeLayout.h"
#include "app/timeline/TimelineControl.h"
#include "app/timeline/tools/Snapper.h"
#include "platform/windows/DC.h"

namespace TimelineUI {

using namespace OrvanAV;

Control& Handler::GetControl() const {
    return m_area.GetTimeline();
}

StripsLayout& Handler::GetPane() const {
    return m_area.GetStrips(IsInAudioPane());
}

TimePoint Handler::ToTimePoint(CPoint point) const {
    return m_area.ToTimePoint(GetPane(), point);
}

// Rows that are scrolled out of sight reach under the other section.
void Handler::TrackMouse(CPoint point) {
    m_isHot = HitTest(point) && GetPane().GetRect().PtInRect(point);
}

void Handler::OnClick(UINT keys, CPoint point, bool selectedByPress) {
    if (!PreClick(keys, point, selectedByPress)) {
        return;
    }
    if (const std::optional<Edge> edge = GetEdgeTime()) {
        GetOpenDocument()->Seek(ToFrame(edge->time, Quantize_NearestDown));
    }
}

void Handler::OnContextMenu(UINT, CPoint point) {
    if (const char16_t* const name = GetMenuName()) {
        m_area.ShowMenu(name, point);
    }
}

bool Handler::OnKeyDown(UINT key, UINT) {
    if (key != VK_ESCAPE || !IsDragging()) {
        return false;
    }
    CancelDrag();
    return true;
}

void Handler::Draw(CDC& dc) {
    const CClipRectRgn clip(dc);
    if (!DrawsUnclipped()) {
        dc.IntersectClipRect(GetPane().GetRect());
    }
    DrawFeedback(dc);
    dc.SelectClipRgn(&clip);
}

// --- Dragging --------------------------------------------------------------------------------------------------------
void Handler::BeginDrag(UINT keys, CPoint point) {
    m_isDragging = true;
    m_point = point;
    m_start = m_current = ToTimePoint(point);
    m_showsEdge = GetEdgeTime() && GetOpenDocument()->SaveCaret();
    if (m_showsEdge) {
        m_area.GetTimeLayout().SetPlaying(true); // the caret stays, and a line runs with the edge
    }
    OnDragStart(keys, m_start);
    OnDrag(keys, {});
    ShowEdge();
}

void Handler::ContinueDrag(UINT keys, CPoint point) {
    m_point = m_area.AutoScroll(GetPane(), point, GetVerticalScrollMargin(), true);
    m_current = ToTimePoint(m_point);
    OnDrag(keys, GetDragDelta());
    ShowEdge();
}

void Handler::EndDrag(UINT keys) {
    StopDragging();
    OnDragEnd(keys, GetDragDelta());
}

void Handler::CancelDrag() {
    if (m_isDragging) {
        StopDragging();
        AbortDrag();
        TrackMouse(m_point);
        GetControl().UpdateCursorAndHint();
    }
}

void Handler::StopDragging() {
    GetControl().StopAutoScroll();
    m_isDragging = false;
    if (std::exchange(m_showsEdge, false)) {
        m_area.GetTimeLayout().SetPlaying(false);
        GetOpenDocument()->RestoreCaret();
    }
}

void Handler::ShowEdge() const {
    std::optional<Edge> edge = m_showsEdge ? GetEdgeTime() : std::nullopt;
    if (edge) {
        CKestravaDoc& film = *GetOpenDocument();
        film.QuantizeToFrames(edge->time, edge->isEnd ? Quantize_BeforeNearest : Quantize_NearestDown);
        film.SetRenderPos(std::max(edge->time, CTPos(0)));
        film.SendHint(Hint_RenderPosition);
    }
}

} // namespace TimelineUI
