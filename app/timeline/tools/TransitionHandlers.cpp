#include "app/timeline/tools/TransitionHandlers.h"

#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/edits/Selected.h"
#include "app/timeline/Controller.h"
#include "app/timeline/DrawObjectStrip.h"
#include "app/timeline/TimelineControl.h"
#include "app/timeline/TrackMediaStrip.h"
#include "app/timeline/tools/Snapper.h"
#include "app/timeline/tools/Texts.h"
#include "app/timeline/tools/ToolLayout.h"
#include "platform/windows/Input.h"
#include "ui/program/Program.h"

namespace TimelineUI {

using namespace OrvanAV;
using namespace Timeline;

// --- MarkHandler -----------------------------------------------------------------------------------------------------
MarkHandler::MarkHandler(ToolLayout& area, EndAttribute& mark, const Selection& selection, UINT dragText, UINT keysText)
    : StripHandler(area), m_mark(mark), m_dragText(dragText), m_keysText(keysText), m_preview(selection) {}

bool MarkHandler::HitTest(CPoint point) {
    m_zone = GetZone(point);
    m_delta = 0;
    return m_zone != HitZone::Nothing;
}

std::optional<StripHandler::Edge> MarkHandler::GetEdgeTime() const {
    if (m_zone != HitZone::MarkEdge) {
        return std::nullopt;
    }
    const CTRange range = m_mark.GetTimelineRange();
    return m_mark.IsOut() ? Edge{range.GetLeft(), false} : Edge{range.GetRight(), true};
}

HCURSOR MarkHandler::GetCursorAndHint(CPoint, CString& hint) {
    if (!IsDragging() || m_zone != HitZone::MarkEdge) {
        hint = m_mark.GetEnvelope() && m_keysText ? LoadResourceString(m_keysText) : CString();
        return nullptr;
    }
    const CTRange range = m_mark.GetTimelineRange();
    hint = FormatHint(m_dragText, m_mark.IsOut() ? range.GetRight() : range.GetLeft(), range.Size(), m_delta);
    return LoadCursorW(m_mark.IsOut() ? Cursor_EndMark : Cursor_StartMark);
}

Kernel::CPtr<CKestravaCmd> MarkHandler::MakeCommand(const DragDelta& drag) {
    m_preview.TakeBack();
    const CTPos edge = GetEdgeTime()->time;
    m_delta = drag.time;
    Snapper snapper(GetControl());
    snapper.SnapToFixedTargets(edge + m_delta);
    snapper.AddCorrection(m_delta);
    QuantizeMove(edge, m_delta);
    const CTDur length = m_mark.GetTimelineRange().Size();
    const CTDur most =
        m_mark.GetOwnerObject()->GetTimelineXForm().ApplyTo(m_mark.GetAvailableDuration(true), Round_Nearest);
    const CTDur room = std::max(most - length, CTDur(0));
    m_delta = m_mark.IsOut() ? std::clamp(m_delta, -room, length) : std::clamp(m_delta, -length, room);
    EndDurationCmd* const command = NewCommand();
    command->SetDelta(m_delta);
    return command;
}

void MarkHandler::OnDrag(const DragDelta& drag) {
    if (m_zone == HitZone::MarkEdge) {
        const CTDur shown = m_delta;
        const Kernel::CPtr<CKestravaCmd> command = MakeCommand(drag);
        m_preview.Show([&] { m_preview.Do(command); }, m_delta != shown);
    }
}

void MarkHandler::OnDragEnd(const DragDelta& drag) {
    if (m_zone == HitZone::MarkEdge) {
        const Kernel::CPtr<CKestravaCmd> command = MakeCommand(drag);
        m_preview.Commit([&] { ExecuteCmd(command, GetOpenDocument()); });
    }
}

// --- Transitions -----------------------------------------------------------------------------------------------------
SourceTransitionHandler::SourceTransitionHandler(ToolLayout& area, CTransition& transition)
    : MarkHandler(area, transition, TransitionSelection(transition), Text_DraggingTransition, Text_ShowTransitionKeys),
      m_transition(transition) {}

HitZone SourceTransitionHandler::GetZone(CPoint point) const {
    const auto [strip, inside] = m_area.GetStripAs<TrackMediaStrip>(point);
    return strip && strip->FindAt(inside).transition == &m_transition ? strip->TransitionZone(m_transition, inside)
                                                                      : HitZone::Nothing;
}

void SourceTransitionHandler::OnDoubleClick() {
    if (m_transition.GetEnvelope()) {
        ToggleRow(*m_transition.GetOwnerObject(), AttributeType::Transitions);
    }
}

bool MultiTransitionHandler::HitTest(CPoint point) {
    const std::unique_ptr<Selection> there = m_area.SelectionAt(point);
    const auto* const transitions = dynamic_cast<const TransitionSelection*>(there.get());
    m_hit = transitions ? transitions->GetSingle() : nullptr;
    return m_selection.Contains(m_hit);
}

bool MultiTransitionHandler::PreClick(UINT keys, CPoint, bool) {
    if (!(keys & MK_CONTROL)) {
        SelectAndNotify(std::make_unique<TransitionSelection>(*m_hit));
    }
    return false;
}

HCURSOR MultiTransitionHandler::GetCursorAndHint(CPoint, CString& hint) {
    hint = LoadResourceString(Text_ShowTransitionKeys);
    return nullptr;
}

// --- Animations ------------------------------------------------------------------------------------------------------
SourceAnimationHandler::SourceAnimationHandler(ToolLayout& area, CAnimation& animation)
    : MarkHandler(area, animation, AnimationSelection(animation), Text_DraggingAnimation,
                  animation.GetEnvelope() && animation.GetEnvelope()->GetKeyCount() > 1 ? UINT{Text_ShowAnimationKeys}
                                                                                        : 0),
      m_animation(animation) {}

void SourceAnimationHandler::OnAttach() {
    auto* const object = dynamic_cast<CDrawObject*>(m_animation.GetOwnerObject());
    if (object && object->GetDrawSource()) {
        GetControl().ShowAttributes(*object->GetDrawSource(), AttributeType::DrawObjects);
        GetOpenDocument()->SendHint(Hint_RowsRefreshed);
    }
}

HitZone SourceAnimationHandler::GetZone(CPoint point) const {
    const std::unique_ptr<Selection> there = m_area.SelectionAt(point);
    const auto* const animations = dynamic_cast<const AnimationSelection*>(there.get());
    const auto [strip, inside] = m_area.GetStripAs<BodyStrip>(point);
    return strip && animations && animations->Contains(&m_animation) ? strip->AnimationZone(m_animation, inside)
                                                                     : HitZone::Nothing;
}

} // namespace TimelineUI
