#include "app/preview/VideoWnd.h"

#include "app/document/Film.h"
#include "app/preview/PreviewPane.h"
#include "app/shell/Shell.h"
#include "engine/playback/RenderEngine.h"
#include "engine/playback/VideoDevice.h"
#include "platform/windows/DC.h"

BEGIN_MESSAGE_MAP(CVideoWnd, CVideoPreviewWindow)
ON_MESSAGE(WM_CREATE, OnCreate)
ON_MESSAGE(WM_DESTROY, OnDestroy)
ON_MESSAGE(WM_TIMER, OnTimer)
ON_MESSAGE(WM_MOUSEACTIVATE, OnMouseActivate)
ON_MESSAGE(WM_LBUTTONDOWN, OnLButtonDown)
ON_MESSAGE(WM_LBUTTONUP, OnLButtonUp)
ON_MESSAGE(WM_LBUTTONDBLCLK, OnLButtonDblClk)
ON_MESSAGE(WM_MBUTTONDOWN, OnMButtonDown)
ON_MESSAGE(WM_MBUTTONUP, OnMButtonUp)
ON_MESSAGE(WM_MOUSEMOVE, OnMouseMove)
ON_MESSAGE(WM_SETCURSOR, OnSetCursor)
ON_MESSAGE(WM_KEYDOWN, OnKeyDown)
ON_MESSAGE(WM_KEYUP, OnKeyUp)
ON_MESSAGE(WM_SYSKEYDOWN, OnSysKeyDown)
ON_MESSAGE(WM_SYSKEYUP, OnSysKeyUp)
ON_MESSAGE(WM_CHAR, OnChar)
END_MESSAGE_MAP()

namespace {

constexpr UINT_PTR OverlayTimer = 2050;
constexpr UINT OverlayPeriod = 250;

} // namespace

CVideoWnd::CVideoWnd(PreviewPane& pane) : m_pane(pane) {}
CVideoWnd::~CVideoWnd() = default;

int CVideoWnd::OnCreate(CREATESTRUCTW* create) {
    const int result = CVideoPreviewWindow::OnCreate(create);
    if (result == 0) {
        SetOverlayActive(true);
    }
    return result;
}

void CVideoWnd::OnDestroy() {
    SetOverlayActive(false);
    CVideoPreviewWindow::OnDestroy();
}

void CVideoWnd::SetViewTransform(const O2DLtGeneral& view, bool repaint) {
    const OrvanAV::CDIBFormat* const format = GetProjectVideoFormat();
    const double aspect = format ? format->GetPixelAspectRatio() : 1;
    m_projectToDevice = O2DLtScale(1 / aspect, 1) + view;
    CVideoPreviewWindow::SetViewTransform(view, repaint);
}

// --- Feedback --------------------------------------------------------------------------------------------------------
// It is drawn with every picture that this window paints. What the engine paints by itself, from its own thread, gets
// it a moment later.
void CVideoWnd::SetTool(Tool* tool) {
    CClientDC dc(this);
    for (Tool* const one : {std::exchange(m_tool, tool), tool}) { // erases the one and shows the other
        if (one) {
            one->SetOwner(this);
            one->DrawFeedback(&dc);
        }
    }
}

void CVideoWnd::SetOverlayActive(bool active) {
    if (std::exchange(m_overlay, active) == active) {
        return;
    }
    const auto key = reinterpret_cast<std::uintptr_t>(this);
    if (active) {
        SetTimer(OverlayTimer, OverlayPeriod);
        m_observed = GetRenderEngine();
        if (m_observed) {
            m_observed->AddObserver(OnEngine, key);
        }
    } else {
        KillTimer(OverlayTimer);
        if (m_observed) {
            std::exchange(m_observed, nullptr)->RemoveObserver(OnEngine, key);
        }
    }
    if (m_tool) {
        active ? m_tool->ShowFeedback() : m_tool->HideFeedback();
    }
}

void CVideoWnd::OnEngine(OrvanAV::CPlayable*, OrvanAV::NotifyMsg message, std::int64_t value, std::uintptr_t self) {
    if (message == OrvanAV::NotifyMsg::FramePainted) {
        auto& window = *reinterpret_cast<CVideoWnd*>(self);
        const std::lock_guard hold(window.m_lock);
        window.m_painted.UnionRect(window.m_painted, *reinterpret_cast<const CRect*>(value));
    }
}

void CVideoWnd::OnAddDC(CDC* dc, const CRect&) {
    DrawFeedback(*dc);
}

void CVideoWnd::DrawFeedback(CDC& dc) {
    if (m_overlay && m_tool) {
        m_tool->DrawFeedback(&dc);
    }
}

void CVideoWnd::OnTimer(UINT_PTR id) {
    OrvanAV::CVideoWindowHandler* const video = GetVideoWindowHandler();
    if (id != OverlayTimer || !m_tool) {
        return;
    }
    m_tool->OnTimer();
    if (!video || !TryEnterCriticalSection(video->GetDrawCS())) {
        return; // a picture is being drawn: next time
    }
    CRect painted;
    {
        const std::lock_guard hold(m_lock);
        painted = std::exchange(m_painted, CRect());
    }
    if (!painted.IsRectEmpty()) {
        CClientDC dc(this);
        dc.IntersectClipRect(painted);
        DrawFeedback(dc);
    }
    LeaveCriticalSection(video->GetDrawCS());
}

// --- Mouse -----------------------------------------------------------------------------------------------------------
Tool* CVideoWnd::GetActiveTool() {
    return m_panTool ? &*m_panTool : m_tool;
}

void CVideoWnd::OnLButtonDown(UINT keys, CPoint point) {
    if (!m_tool) {
        return;
    }
    SetCapture();
    const bool forwards = m_tool->ForwardsDown();
    m_tool->OnLButtonDown(keys, point);
    if (forwards && m_tool && m_tool->AcceptsForwardedDown()) { // perhaps another one by now
        m_tool->OnLButtonDown(keys, point);
    }
}

void CVideoWnd::OnLButtonUp(UINT keys, CPoint point) {
    if (GetCapture() == this) {
        ReleaseCapture();
    }
    if (m_tool) {
        m_tool->OnLButtonUp(keys, point);
    }
}

void CVideoWnd::OnLButtonDblClk(UINT keys, CPoint point) {
    if (m_tool) {
        m_tool->OnLButtonDblClk(keys, point);
    }
}

void CVideoWnd::OnMButtonDown(UINT keys, CPoint point) {
    m_panTool.emplace(m_pane);
    SetCapture();
    m_panTool->OnLButtonDown(keys, point);
}

void CVideoWnd::OnMButtonUp(UINT keys, CPoint point) {
    if (m_panTool) {
        ReleaseCapture();
        m_panTool->OnLButtonUp(keys, point);
        m_panTool.reset();
    }
}

void CVideoWnd::OnMouseMove(UINT keys, CPoint point) {
    Tool* const tool = GetActiveTool();
    if (tool && tool->IsDragging() && GetCapture() != this) { // another window has taken the mouse
        CancelDrag();
    } else if (tool) {
        tool->OnMouseMove(keys, point);
    }
}

void CVideoWnd::CancelDrag() {
    if (Tool* const tool = GetActiveTool()) {
        tool->CancelDrag();
    }
    m_panTool.reset();
}

bool CVideoWnd::OnSetCursor(CWnd* window, UINT hit, UINT message) {
    Tool* const tool = GetActiveTool();
    return (tool && tool->OnSetCursor()) || CVideoPreviewWindow::OnSetCursor(window, hit, message);
}

int CVideoWnd::OnMouseActivate(CWnd* desktop, UINT hit, UINT message) {
    SetFocus();
    return CVideoPreviewWindow::OnMouseActivate(desktop, hit, message);
}

// --- Keys ------------------------------------------------------------------------------------------------------------
bool CVideoWnd::PreTranslateMessage(MSG* message) {
    Tool* const tool = GetActiveTool();
    if (tool && tool->IsDragging() && message->message == WM_KEYDOWN && message->wParam == VK_ESCAPE) {
        CancelDrag();
        return true;
    }
    return (tool && tool->PreTranslateMessage(message)) || CVideoPreviewWindow::PreTranslateMessage(message);
}

void CVideoWnd::OnKeyDown(UINT key, UINT repeated, UINT flags) {
    if (m_tool) {
        m_tool->OnKeyDown(key, repeated, flags);
    }
}
void CVideoWnd::OnKeyUp(UINT key, UINT repeated, UINT flags) {
    if (m_tool) {
        m_tool->OnKeyUp(key, repeated, flags);
    }
}
void CVideoWnd::OnSysKeyDown(UINT key, UINT repeated, UINT flags) {
    if (m_tool) {
        m_tool->OnSysKeyDown(key, repeated, flags);
    }
    CVideoPreviewWindow::OnSysKeyDown(key, repeated, flags);
}
void CVideoWnd::OnSysKeyUp(UINT key, UINT repeated, UINT flags) {
    if (m_tool) {
        m_tool->OnSysKeyUp(key, repeated, flags);
    }
    CVideoPreviewWindow::OnSysKeyUp(key, repeated, flags);
}
void CVideoWnd::OnChar(UINT character, UINT repeated, UINT flags) {
    if (m_tool) {
        m_tool->OnChar(character, repeated, flags);
    }
}
