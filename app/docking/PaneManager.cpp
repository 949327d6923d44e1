#include "app/docking/PaneManager.h"

#include "app/docking/PaneFrame.h"
#include "app/docking/PaneLayout.h"
#include "app/docking/PreviewFrame.h"
#include "app/program/MainWindow.h"
#include "platform/uikit/MenuMgr.h"
#include "platform/uikit/Monitors.h"
#include "platform/windows/Input.h"
#include "platform/windows/Look.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Ids.h"

#include <algorithm>
#include <utility>

namespace {

constexpr char16_t LayoutFile[] = u"DockState";
constexpr char16_t FullScreenSetting[] = u"Full Screen Preview";
constexpr char16_t MonitorSetting[] = u"Full Screen Monitor";
constexpr char16_t TimelineAboveSetting[] = u"Timeline Above";
constexpr int LeastFloatingHeight = 300; // the first time

PaneState GetFirstState() {
    return PaneState::ForScreen({GetSystemMetrics(SM_CXFULLSCREEN), GetSystemMetrics(SM_CYFULLSCREEN)});
}

} // namespace

PaneManager::PaneManager(CFrameWnd* frame, int margin)
    : m_frame(*frame), m_layout(std::make_unique<PaneLayout>(margin)), m_dragged(PaneLayout::Splitter_None) {
    m_layout->SetTimelineAbove(GetAppAttributesMgr().GetBool(TimelineAboveSetting));
}

PaneManager::~PaneManager() = default;

void PaneManager::AddPane(std::unique_ptr<TopLevelPane> pane) {
    auto frame = std::make_unique<CPaneFrame>(*this, *pane);
    m_panes.push_back({std::move(pane), std::move(frame)});
}

void PaneManager::CreatePanes() {
    for (const Entry& entry : m_panes) {
        entry.pane->CreatePaneWindow(&m_frame);
    }
    PaneState stored;
    m_layout->SetState(LoadSettingsObject(LayoutFile, stored) ? stored : GetFirstState());
    UpdateWindows();
}

void PaneManager::IdleUpdate() {
    if (!std::exchange(m_started, true)) {
        const int monitor = GetAppAttributesMgr().GetInt(MonitorSetting);
        const bool isThere = monitor < static_cast<int>(OUIEnumDisplayMonitors().size()); // or it would cover another
        SetFullScreenPreview(isThere && GetAppAttributesMgr().GetBool(FullScreenSetting));
    }
    for (const Entry& entry : m_panes) {
        entry.pane->OnIdleUpdate();
    }
    if (const Pane* const focused = GetFocusedPane(); std::exchange(m_focused, focused) != focused) {
        for (const Entry& entry : m_panes) {
            entry.pane->RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_FRAME | RDW_NOCHILDREN);
        }
    }
}

TopLevelPane* PaneManager::FindPane(int id) const {
    const auto found = std::ranges::find(m_panes, id, [](const Entry& entry) { return entry.pane->GetPaneId(); });
    return found == m_panes.end() ? nullptr : found->pane.get();
}

// --- The whole arrangement -------------------------------------------------------------------------------------------
const PaneState& PaneManager::CaptureState() const {
    return m_layout->GetState();
}

void PaneManager::ApplyState(const PaneState& state) {
    m_layout->SetState(state);
    SetFullScreenPreview(false);
}

void PaneManager::SaveLayout() const {
    SaveSettingsObject(LayoutFile, CaptureState());
}

void PaneManager::RestoreDefaultLayout() {
    ApplyState(GetFirstState());
}

void PaneManager::UpdateWindows() {
    for (const Entry& entry : m_panes) {
        UpdateWindow(entry);
    }
    m_frame.RecalcLayout();
}

void PaneManager::UpdateWindow(const Entry& entry) {
    TopLevelPane& pane = *entry.pane;
    CPaneFrame& frame = *entry.frame;
    const PaneSlotState slot = m_layout->GetSlot(pane.GetPaneId());
    const bool fillsScreen = slot.id == Pane_Preview && m_fullScreen;

    if (slot.floating && !frame.m_hWnd) {
        CRect place = slot.rect;
        if (place.IsRectEmpty()) {
            pane.GetWindowRect(&place);
            place.right = std::max(place.right, place.left + LeastFloatingHeight);
            place.bottom = std::max(place.bottom, place.top + LeastFloatingHeight);
        }
        frame.Create(place, &m_frame);
    }
    CWnd* const host = fillsScreen     ? static_cast<CWnd*>(m_fullScreen)
                       : slot.floating ? static_cast<CWnd*>(&frame)
                                       : &m_frame;
    if (pane.GetParent() != host) {
        pane.SetParent(host);
        pane.SetWindowPos(nullptr, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_FRAMECHANGED);
    }
    const auto show = [](CWnd& window, bool visible, int command) {
        if (visible != bool(window.GetStyle() & WS_VISIBLE)) {
            window.ShowWindow(visible ? command : SW_HIDE);
        }
    };
    show(pane, slot.visible || fillsScreen, SW_SHOW);
    if (slot.floating) {
        frame.FitPane();
        show(frame, slot.visible && !fillsScreen && m_started, SW_SHOWNA);
    } else if (frame.m_hWnd) {
        frame.DestroyWindow();
    }
}

// --- One pane --------------------------------------------------------------------------------------------------------
void PaneManager::ShowPane(int id) {
    if (FindPane(id)) {
        m_layout->SetVisible(id, true);
        UpdateWindows();
    }
}

void PaneManager::TogglePane(int id) {
    if (FindPane(id)) {
        m_layout->SetVisible(id, !IsPaneVisible(id));
        UpdateWindows();
    }
}

bool PaneManager::IsPaneVisible(int id) const {
    return FindPane(id) && m_layout->GetSlot(id).visible;
}

TopLevelPane* PaneManager::GetFocusedPane() const {
    const CWnd* const focus = CWnd::GetFocus();
    const auto found = std::ranges::find_if(
        m_panes, [=](const Entry& entry) { return focus == entry.pane.get() || entry.pane->IsChild(focus); });
    return focus && found != m_panes.end() ? found->pane.get() : nullptr;
}

void PaneManager::FocusNextPane(int step) {
    std::vector<TopLevelPane*> shown;
    for (const Entry& entry : m_panes) {
        if (IsPaneVisible(entry.pane->GetPaneId())) {
            shown.push_back(entry.pane.get());
        }
    }
    std::ranges::sort(shown, {}, [](const TopLevelPane* pane) { // as they are read
        CRect window;
        pane->GetWindowRect(&window);
        return std::pair(window.left, window.top);
    });
    shown.push_back(nullptr); // the timeline
    const auto count = std::ssize(shown);
    const auto current = std::ranges::find(shown, GetFocusedPane()) - shown.begin();
    if (TopLevelPane* const next = shown[static_cast<std::size_t>((current + step + count) % count)]) {
        ShowPane(next->GetPaneId());
        next->TakeFocus();
    } else {
        FocusTimeline();
    }
}

bool PaneManager::IsFloating(const Pane& pane) const {
    return FindPane(pane.GetPaneId()) && m_layout->GetSlot(pane.GetPaneId()).floating;
}

bool PaneManager::IsCollapsed(const Pane& pane) const {
    return m_layout->IsCollapsed(pane.GetPaneId());
}

void PaneManager::SetFloating(const Pane& pane, bool floating) {
    if (FindPane(pane.GetPaneId())) {
        m_layout->SetFloating(pane.GetPaneId(), floating);
        UpdateWindows();
    }
}

void PaneManager::OnFrameMoved(const Pane& pane, const CRect& client) {
    m_layout->SetFloatingRect(pane.GetPaneId(), client);
}

void PaneManager::ShowPaneMenu(const Pane& pane, CPoint screen) {
    const int id = pane.GetPaneId();
    const OUIMenuSession session(u"Pane");
    CMenu* const menu = session.GetMenu();
    if (!menu || (id == Pane_Preview && m_fullScreen)) {
        return;
    }
    menu->CheckMenuItem(ID_PANE_FLOATING, IsFloating(pane) ? MF_CHECKED : MF_UNCHECKED);
    menu->EnableMenuItem(ID_PANE_MOVE_LEFT, m_layout->CanMove(id, PaneLayout::Left) ? MF_ENABLED : MF_GRAYED);
    menu->EnableMenuItem(ID_PANE_MOVE_RIGHT, m_layout->CanMove(id, PaneLayout::Right) ? MF_ENABLED : MF_GRAYED);
    if (!m_layout->IsInGroup(id)) {
        menu->Items().resize(2); // no line, no moves
    }
    switch (const int command = session.TrackPopupMenu(TPM_RETURNCMD | TPM_RIGHTBUTTON, screen.x, screen.y, &m_frame)) {
    case ID_PANE_FLOATING:
        return SetFloating(pane, !IsFloating(pane));
    case ID_PANE_HIDE:
        return TogglePane(id);
    case ID_PANE_MOVE_LEFT:
    case ID_PANE_MOVE_RIGHT:
        m_layout->Move(id, command == ID_PANE_MOVE_LEFT ? PaneLayout::Left : PaneLayout::Right);
        return UpdateWindows();
    default:
        break;
    }
}

// --- Layout ----------------------------------------------------------------------------------------------------------
void PaneManager::SetClientRect(const CRect& rect) {
    m_layout->SetClientRect(rect);
}

void PaneManager::RepositionPanes() {
    for (const auto& [id, place] : m_layout->Place()) {
        if (TopLevelPane* const pane = FindPane(id); pane->m_hWnd) {
            pane->MoveWindow(place);
        }
    }
}

CRect PaneManager::GetViewBorders() const {
    return m_layout->GetViewBorders();
}

bool PaneManager::IsTimelineAbove() const {
    return m_layout->IsTimelineAbove();
}

void PaneManager::SetTimelineAbove(bool above) {
    m_layout->SetTimelineAbove(above);
    GetAppAttributesMgr().Set(TimelineAboveSetting, above);
}

// --- Edges that can be dragged ---------------------------------------------------------------------------------------
bool PaneManager::HasSplitter(const Pane& pane, bool bottomEdge) const {
    return m_layout->SplitterForEdge(pane.GetPaneId(), bottomEdge) != PaneLayout::Splitter_None;
}

void PaneManager::BeginSplitterDrag(const Pane& pane, bool bottomEdge, CPoint screen) {
    m_dragged = m_layout->SplitterForEdge(pane.GetPaneId(), bottomEdge);
    if (m_dragged != PaneLayout::Splitter_None) {
        CRect window;
        pane.GetWindowRect(&window);
        m_grip = window.BottomRight() - screen;
        m_frame.SetCapture();
    }
}

void PaneManager::DragSplitter(CPoint point) {
    if (CWnd::GetCapture() != &m_frame) {
        m_dragged = PaneLayout::Splitter_None;
    }
    if (m_dragged != PaneLayout::Splitter_None) {
        m_layout->DragSplitter(m_dragged, point + m_grip);
        m_frame.RecalcLayout();
        m_frame.UpdateWindow();
        SetCursor(LoadCursorW(m_dragged == PaneLayout::Splitter_Timeline ? IDC_SIZENS : IDC_SIZEWE));
    }
}

void PaneManager::EndSplitterDrag() {
    if (std::exchange(m_dragged, PaneLayout::Splitter_None) != PaneLayout::Splitter_None) {
        ReleaseCapture();
    }
}

// --- The whole screen ------------------------------------------------------------------------------------------------
void PaneManager::SetFullScreenPreview(bool on) {
    CPreviewFrame* const ended = on ? nullptr : std::exchange(m_fullScreen, nullptr);
    if (on && !m_fullScreen) {
        m_fullScreen = new CPreviewFrame(*FindPane(Pane_Preview));
        m_fullScreen->Create(&m_frame);
    }
    m_layout->SetAway(Pane_Preview, on);
    UpdateWindows();
    if (on) {
        m_fullScreen->Fill(GetAppAttributesMgr().GetInt(MonitorSetting));
        FindPane(Pane_Preview)->TakeFocus(); // its keys move the film
    } else if (ended) {
        ended->DestroyWindow();
    }
    GetAppAttributesMgr().Set(FullScreenSetting, on);
}
