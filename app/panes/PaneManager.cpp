#include "app/panes/PaneManager.h"

#include "app/preview/PreviewFrame.h"
#include "app/preview/PreviewPane.h"
#include "app/shell/AppAttributesMgr.h"
#include "app/shell/MainFrame.h"
#include "platform/windows/Input.h"

#include <algorithm>

namespace {

constexpr int LeastTimelineHeight = 100;
constexpr int LeastPaneHeight = 180;

} // namespace

PaneManager::PaneManager(CMainFrame* frame, int margin)
    : m_frame(*frame), m_margin(margin), m_preview(std::make_unique<PreviewPane>(frame)),
      m_timelineAbove(GetAppAttributesMgr().GetBool(u"Timeline Above", false)),
      m_wasFullScreen(GetAppAttributesMgr().GetBool(u"Full Screen Preview", false)) {}

PaneManager::~PaneManager() {
    GetAppAttributesMgr().Set(u"Timeline Above", m_timelineAbove);
}

void PaneManager::CreatePanes() {
    m_preview->CreatePaneWindow(&m_frame);
}

void PaneManager::IdleUpdate() {
    if (std::exchange(m_wasFullScreen, false)) { // only now: the main window would have come up over it
        SetFullScreenPreview(true);
    }
    m_preview->OnIdleUpdate();
}

// --- Showing and hiding ----------------------------------------------------------------------------------------------
void PaneManager::ShowPane(int id) {
    if (!IsPaneVisible(id)) {
        TogglePane(id);
    }
}

void PaneManager::TogglePane(int id) {
    if (id == Pane_Preview) {
        m_preview->ShowWindow(IsPaneVisible(id) ? SW_HIDE : SW_SHOW);
        m_frame.RecalcLayout();
    }
}

bool PaneManager::IsPaneVisible(int id) const {
    return id == Pane_Preview && m_preview->GetStyle() & WS_VISIBLE;
}

// --- Layout ----------------------------------------------------------------------------------------------------------
bool PaneManager::IsPreviewDocked() const {
    return m_preview->m_hWnd && !m_fullScreen && IsPaneVisible(Pane_Preview);
}

int PaneManager::GetTimelineHeight() const {
    return std::max(LeastTimelineHeight, std::min(m_timelineHeight, m_client.Height() - LeastPaneHeight));
}

void PaneManager::RepositionPanes() {
    if (IsPreviewDocked()) {
        const int top = m_client.top + (m_timelineAbove ? GetTimelineHeight() : m_margin);
        const int bottom = m_client.bottom - (m_timelineAbove ? 0 : GetTimelineHeight());
        m_preview->MoveWindow(CRect(m_client.left + m_margin, top, m_client.right, bottom));
    }
}

CRect PaneManager::GetViewBorders() const {
    if (!IsPreviewDocked()) {
        return {m_margin, m_margin, 0, 0};
    }
    const int rest = m_client.Height() - GetTimelineHeight();
    return m_timelineAbove ? CRect(m_margin, m_margin, 0, rest) : CRect(m_margin, rest, 0, 0);
}

// --- The timeline's edge ---------------------------------------------------------------------------------------------
bool PaneManager::HasSplitter(const Pane& pane, bool bottomEdge) const {
    return bottomEdge && pane.GetPaneId() == (m_timelineAbove ? Pane_View : Pane_Preview);
}

void PaneManager::BeginSplitterDrag(const Pane& pane, bool bottomEdge) {
    m_dragging = HasSplitter(pane, bottomEdge);
    if (m_dragging) {
        m_frame.SetCapture();
    }
}

void PaneManager::DragSplitter(CPoint point) {
    m_dragging = m_dragging && CWnd::GetCapture() == &m_frame;
    if (m_dragging) {
        m_timelineHeight = m_timelineAbove ? point.y - m_client.top : m_client.bottom - point.y;
        m_timelineHeight = GetTimelineHeight(); // what is out of reach is forgotten
        m_frame.RecalcLayout();
        m_frame.UpdateWindow();
        SetCursor(LoadCursorW(IDC_SIZENS));
    }
}

void PaneManager::EndSplitterDrag() {
    if (m_dragging) {
        m_dragging = false;
        ReleaseCapture();
    }
}

// --- The whole screen ------------------------------------------------------------------------------------------------
void PaneManager::SetFullScreenPreview(bool on) {
    if (on && !m_fullScreen) {
        m_fullScreen = new CPreviewFrame(*m_preview);
        m_fullScreen->Create(&m_frame);
        m_preview->SetParent(m_fullScreen);
    }
    if (on) {
        m_fullScreen->MoveToMonitor(GetAppAttributesMgr().GetInt(u"Full Screen Monitor", 0));
    } else if (CPreviewFrame* const frame = std::exchange(m_fullScreen, nullptr)) {
        m_preview->SetParent(&m_frame);
        frame->DestroyWindow();
    }
    m_frame.RecalcLayout();
    GetAppAttributesMgr().Set(u"Full Screen Preview", on);
}
