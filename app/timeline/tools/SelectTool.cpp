#include "app/timeline/tools/SelectTool.h"

#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/edits/Selected.h"
#include "app/edits/SelectionHolder.h"
#include "app/timeline/TimelineControl.h"
#include "app/timeline/tools/MakeHandler.h"
#include "app/timeline/tools/ToolLayout.h"
#include "platform/base/Messages.h"
#include "platform/windows/Look.h"
#include "ui/program/Ids.h"

namespace TimelineUI {

namespace {

constexpr DWORD HoldTime = 250; // milliseconds, after which the smallest move is a drag

// These are selected by a click only: a drag on them draws a band.
bool IsRow(const Selection* selection) {
    return selection && selection->HoldsTimeObjects() && !dynamic_cast<const SourceSelection*>(selection);
}

// They neither edit, nor select, nor touch the film's file.
bool IsSafeDuringDrag(UINT command) {
    constexpr UINT Safe[] = {ID_PLAY,
                             ID_PAUSE,
                             ID_STOP,
                             ID_PLAY_OR_PAUSE,
                             ID_TIMELINE_ZOOM_IN,
                             ID_TIMELINE_ZOOM_OUT,
                             ID_TIMELINE_ZOOM_ALL,
                             ID_TIMELINE_ZOOM_SELECTION,
                             ID_SNAPPING,
                             ID_ALIGN_TO_FRAMES};
    return std::ranges::find(Safe, command) != std::end(Safe);
}

} // namespace

// A handler may select something else, and must outlive its own call all the same.
template<class Call>
auto SelectTool::WithHandler(Call call) {
    struct Counted {
        int& calls;
        ~Counted() { --calls; }
    } const counted{++m_handlerCalls};
    const std::shared_ptr<Handler> handler = m_handler;
    return call(*handler);
}

void SelectTool::OnHint(HintObject& hint) {
    const int id = hint.GetID();
    if ((id == Hint_BeforeChange && m_handlerCalls == 0) || id == Hint_DocumentEmptied) {
        Cancel(); // somebody else changes the film
    }
    if (id == Hint_BeforePlay && m_pacer) {
        m_pacer->BeforePlay();
    }
    if (id == Hint_SelectionChanged) {
        if (m_handler && m_handler->IsDragging()) {
            Cancel();
        }
        if (const std::shared_ptr<Handler> old = std::exchange(m_handler, nullptr)) {
            old->OnDetach();
        }
        m_handler = MakeHandler(m_area, GetSelected());
        if (m_handler) {
            WithHandler([](Handler& handler) { handler.OnAttach(); });
        }
    }
    if (m_handler) {
        WithHandler([&](Handler& handler) { handler.OnHint(hint); });
    }
}

bool SelectTool::TrackMouse(CPoint point) {
    if (m_handler) {
        m_handler->TrackMouse(point);
    }
    return m_handler && m_handler->IsHot();
}

// --- The left button -------------------------------------------------------------------------------------------------
void SelectTool::OnLButtonDown(UINT keys, CPoint point) {
    Cancel(); // a press whose release never came
    Press press{keys, point, GetMessageTime()};
    press.wasHot = TrackMouse(point);
    if (std::unique_ptr<Selection> there = press.wasHot ? nullptr : m_area.SelectionAt(point);
        there && !IsRow(there.get())) {
        SelectionHolder::Current()->Select(std::move(there), static_cast<int>(keys));
        press.hasSelected = true;
    }
    if (press.wasHot || TrackMouse(point)) {
        press.isConsumed =
            WithHandler([&](Handler& handler) { return handler.OnPress(keys, point, press.hasSelected); });
    }
    m_press = press;
    m_area.SetCapture();
}

bool SelectTool::BecomesDrag(CPoint point) const {
    const CSize way = point - m_press->point;
    return std::abs(way.cx) > GetSystemMetrics(SM_CXDRAG) || std::abs(way.cy) > GetSystemMetrics(SM_CYDRAG) ||
           (way != CSize() && GetMessageTime() - m_press->time >= HoldTime && m_handler && m_handler->IsHot());
}

void SelectTool::BeginDrag(const Press& press) {
    if (m_handler && m_handler->IsHot() && !(press.keys & MK_SHIFT)) {
        m_pacer.emplace();
        WithHandler([&](Handler& handler) { handler.BeginDrag(press.keys, press.point); });
    } else {
        m_band.emplace(m_area, press.keys, press.point);
    }
}

void SelectTool::OnMouseMove(CPoint point) {
    if (!m_press) {
        TrackMouse(point);
        return;
    }
    if (!IsDragging() && BecomesDrag(point)) {
        BeginDrag(*m_press);
    }
    if (m_band) {
        m_band->Update(point);
    } else if (IsDragging()) {
        WithHandler([&](Handler& handler) { handler.ContinueDrag(point); });
    }
    if (m_pacer) {
        m_pacer->AfterStep();
    }
}

void SelectTool::OnMouseHover() {
    if (m_pacer) {
        m_pacer->CatchUp();
    }
}

void SelectTool::OnLButtonUp() {
    const std::optional<Press> press = std::exchange(m_press, std::nullopt);
    if (!press) {
        return;
    }
    m_area.ReleaseCapture();
    if (std::optional<RubberBand> band = std::move(m_band)) {
        m_band.reset();
        band->Finish();
        return;
    }
    if (IsDragging()) {
        WithHandler([](Handler& handler) { handler.EndDrag(); });
        m_pacer.reset();
    } else {
        Click(*press);
    }
    if (press->hasSelected) {
        GetOpenDocument()->SendHint(Hint_Selected);
    }
}

void SelectTool::Click(const Press& press) {
    const bool isHot = m_handler && m_handler->IsHot();
    const bool toggles = press.wasHot && (press.keys & MK_CONTROL) && !press.isConsumed;
    if (toggles || (!isHot && !press.hasSelected)) {
        std::unique_ptr<Selection> there = m_area.SelectionAt(press.point);
        if (there || !(press.keys & MK_SHIFT)) {
            SelectAndNotify(std::move(there), static_cast<int>(press.keys));
        }
    } else if (isHot) {
        WithHandler([&](Handler& handler) { handler.OnClick(press.keys, press.point, press.hasSelected); });
    }
}

// With a key held, two quick clicks are meant as two.
void SelectTool::OnLButtonDblClk(UINT keys, CPoint point) {
    if (!m_press && !(keys & (MK_CONTROL | MK_SHIFT)) && TrackMouse(point)) {
        WithHandler([](Handler& handler) { handler.OnDoubleClick(); });
    } else {
        OnLButtonDown(keys, point);
    }
}

void SelectTool::Cancel() {
    if (!std::exchange(m_press, std::nullopt)) {
        return;
    }
    m_area.ReleaseCapture();
    if (std::optional<RubberBand> band = std::move(m_band)) {
        m_band.reset();
        band->Cancel();
    } else if (IsDragging()) {
        WithHandler([](Handler& handler) { handler.CancelDrag(); });
        m_pacer.reset();
        GetOpenDocument()->SendHint(Hint_Selected); // the press may have selected
    }
    m_area.GetTimeline().UpdateCursorAndHint();
}

void SelectTool::OnCaptureLost() {
    if (m_band) {
        OnLButtonUp();
    } else {
        Cancel();
    }
}

// --- The right button, keys and commands -----------------------------------------------------------------------------
void SelectTool::OnRButtonDown(UINT keys, CPoint point) {
    const char16_t* menu = nullptr;
    if (std::unique_ptr<Selection> there = TrackMouse(point) ? nullptr : m_area.SelectionAt(point)) {
        const auto* const track = dynamic_cast<const TrackSelection*>(there.get());
        const auto* const selected = GetSelectedAs<TrackSelection>();
        menu = track ? u"Track" : dynamic_cast<const GroupSelection*>(there.get()) ? u"Group" : nullptr;
        if (!track || !selected || !selected->Contains(track->GetSingle())) {
            SelectAndNotify(std::move(there), static_cast<int>(keys));
        }
    }
    if (TrackMouse(point)) {
        WithHandler([&](Handler& handler) { handler.OnContextMenu(keys, point); });
    } else if (menu) {
        m_area.ShowMenu(menu, point);
    }
}

bool SelectTool::OnKey(UINT key, bool down) {
    if (key == VK_ESCAPE && down && m_press) {
        Cancel();
        return true;
    }
    if (key != VK_SHIFT && key != VK_CONTROL && key != VK_MENU) {
        return false;
    }
    if (IsDragging() && !m_band) {
        WithHandler([](Handler& handler) { handler.OnModifierChanged(); });
    }
    m_area.GetTimeline().UpdateCursorAndHint();
    return IsDragging();
}

bool SelectTool::OnCommand(UINT id) {
    if (m_press) {
        return !IsSafeDuringDrag(id);
    }
    return m_handler && WithHandler([&](Handler& handler) { return handler.OnCommand(id); });
}

// --- What it shows ---------------------------------------------------------------------------------------------------
void SelectTool::Draw(CDC& dc) {
    if (m_handler) {
        m_handler->Draw(dc);
    }
    if (m_band) {
        m_band->Draw(dc);
    }
}

HCURSOR SelectTool::GetCursorAndHint(CPoint point, CString& hint) {
    const bool isHot = m_press ? !m_band && m_handler && m_handler->IsHot() : TrackMouse(point);
    return isHot ? m_handler->GetCursorAndHint(point, hint) : nullptr;
}

} // namespace TimelineUI
