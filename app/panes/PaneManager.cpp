#include "app/panes/PaneManager.h"

#include "app/panes/MediaPane.h"
#include "app/preview/PreviewFrame.h"
#include "app/preview/PreviewPane.h"
#include "app/shell/AppAttributesMgr.h"
#include "app/shell/MainFrame.h"
#include "platform/windows/Input.h"

#include <algorithm>

namespace {

constexpr int LeastTimelineHeight = 100;
constexpr int LeastPaneHeight = 180;
constexpr int LeastPaneWidth = 160;
constexpr int LeastPreviewWidth = 480; // for its buttons

} // namespace

PaneManager::PaneManager(CMainFrame* frame, int margin)
    : m_frame(*frame), m_margin(margin), m_preview(std::make_unique<PreviewPane>(frame)),
      m_media(std::make_unique<MediaPane>(frame)),
      m_timelineAbove(GetAppAttributesMgr().GetBool(u"Timeline Above", false)),
      m_wasFullScreen(GetAppAttributesMgr().GetBool(u"Full Screen Preview", false)) {}

PaneManager::~PaneManager() {
    GetAppAttributesMgr().Set(u"Timeline Above", m_timelineAbove);
}

void PaneManager::CreatePanes() {
    m_preview->CreatePaneWindow(&m_frame);
    m_media->CreatePaneWindow(&m_frame);
}

void PaneManager::IdleUpdate() {
    if (std::exchange(m_wasFullScreen, false)) { // only now: the main window would have come up over it
        SetFullScreenPreview(true);
    }
    m_preview->OnIdleUpdate();
}

// --- Showing and hiding ----------------------------------------------------------------------------------------------
TopLevelPane* PaneManager::FindPane(int id) const {
    return id == Pane_Preview ? m_preview.get()
           : id == Pane_Media ? static_cast<TopLevelPane*>(m_media.get())
                              : nullptr;
}

void PaneManager::ShowPane(int id) {
    if (!IsPaneVisible(id)) {
        TogglePane(id);
    }
}

void PaneManager::TogglePane(int id) {
    if (TopLevelPane* const pane = FindPane(id)) {
        pane->ShowWindow(IsPaneVisible(id) ? SW_HIDE : SW_SHOW);
        m_frame.RecalcLayout();
    }
}

bool PaneManager::IsPaneVisible(int id) const {
    const TopLevelPane* const pane = FindPane(id);
    return pane && pane->m_hWnd && pane->GetStyle() & WS_VISIBLE;
}

// --- Layout ----------------------------------------------------------------------------------------------------------
bool PaneManager::IsDocked(int id) const {
    return IsPaneVisible(id) && !(id == Pane_Preview && m_fullScreen);
}

int PaneManager::GetTimelineHeight() const {
    return std::max(LeastTimelineHeight, std::min(m_timelineHeight, m_client.Height() - LeastPaneHeight));
}

int PaneManager::GetMediaWidth() const {
    return std::max(LeastPaneWidth, std::min(m_mediaWidth, m_client.Width() - LeastPreviewWidth));
}

void PaneManager::RepositionPanes() {
    const int top = m_client.top + (m_timelineAbove ? GetTimelineHeight() : m_margin);
    const int bottom = m_client.bottom - (m_timelineAbove ? 0 : GetTimelineHeight());
    const int left = m_client.left + m_margin;
    int right = m_client.right;
    if (IsDocked(Pane_Media)) {
        const int mediaLeft = IsDocked(Pane_Preview) ? right - GetMediaWidth() : left;
        m_media->MoveWindow(CRect(mediaLeft, top, right, bottom));
        right = mediaLeft;
    }
    if (IsDocked(Pane_Preview)) {
        m_preview->MoveWindow(CRect(left, top, right, bottom));
    }
}

CRect PaneManager::GetViewBorders() const {
    if (!IsDocked(Pane_Preview) && !IsDocked(Pane_Media)) {
        return {m_margin, m_margin, 0, 0};
    }
    const int rest = m_client.Height() - GetTimelineHeight();
    return m_timelineAbove ? CRect(m_margin, m_margin, 0, rest) : CRect(m_margin, rest, 0, 0);
}

// --- Edges that can be dragged ---------------------------------------------------------------------------------------
PaneManager::Splitter PaneManager::FindSplitter(const Pane& pane, bool bottomEdge) const {
    if (bottomEdge) {
        return (pane.GetPaneId() == Pane_View) == m_timelineAbove ? Splitter::Timeline : Splitter::None;
    }
    return pane.GetPaneId() == Pane_Preview && IsDocked(Pane_Media) ? Splitter::Media : Splitter::None;
}

bool PaneManager::HasSplitter(const Pane& pane, bool bottomEdge) const {
    return FindSplitter(pane, bottomEdge) != Splitter::None;
}

void PaneManager::BeginSplitterDrag(const Pane& pane, bool bottomEdge) {
    m_dragged = FindSplitter(pane, bottomEdge);
    if (m_dragged != Splitter::None) {
        m_frame.SetCapture();
    }
}

void PaneManager::DragSplitter(CPoint point) {
    if (CWnd::GetCapture() != &m_frame) {
        m_dragged = Splitter::None;
    }
    if (m_dragged == Splitter::None) {
        return;
    }
    // What is out of reach is forgotten.
    if (m_dragged == Splitter::Timeline) {
        m_timelineHeight = m_timelineAbove ? point.y - m_client.top : m_client.bottom - point.y;
        m_timelineHeight = GetTimelineHeight();
    } else {
        m_mediaWidth = m_client.right - point.x;
        m_mediaWidth = GetMediaWidth();
    }
    m_frame.RecalcLayout();
    m_frame.UpdateWindow();
    SetCursor(LoadCursorW(m_dragged == Splitter::Timeline ? IDC_SIZENS : IDC_SIZEWE));
}

void PaneManager::EndSplitterDrag() {
    if (std::exchange(m_dragged, Splitter::None) != Splitter::None) {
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
