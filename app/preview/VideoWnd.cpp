#include "app/preview/VideoWnd.h"

#include "app/document/FileSource.h"
#include "app/document/FilmPicture.h"
#include "app/document/KestravaDoc.h"
#include "app/preview/PreviewPane.h"
#include "app/preview/TextObjectTool.h"
#include "engine/playback/VideoDevice.h"
#include "engine/servers/ServerMessages.h"
#include "platform/common/FileName.h"
#include "platform/common/KnownFiles.h"
#include "platform/windows/DC.h"
#include "platform/windows/Input.h"
#include "ui/controls/UiHelpers.h"

namespace {

enum Text : UINT { MissingFileText = 41981, SilentFileText = 43000, UnreadableFileText };

} // namespace

BEGIN_MESSAGE_MAP(CVideoWnd, CVideoPreviewWindow)
ON_MESSAGE(WM_CREATE, OnCreate)
ON_MESSAGE(WM_TIMER, OnTimer)
ON_MESSAGE(OrvanAV::PosterReady, OnPosterReady)
ON_MESSAGE(OrvanAV::CVideoWindowHandler::NewFrame, OnNewFrame)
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
ON_MESSAGE(WM_IME_COMPOSITION, OnComposition)
ON_MESSAGE(WM_KILLFOCUS, OnKillFocus)
END_MESSAGE_MAP()

int CVideoWnd::OnCreate(CREATESTRUCTW* create) {
    const int result = CVideoPreviewWindow::OnCreate(create);
    if (result == 0) {
        SetOverlayActive(true);
    }
    return result;
}

// --- The view --------------------------------------------------------------------------------------------------------
void CVideoWnd::SetViewTransform(const O2DLtGeneral& view, bool repaint) {
    const OrvanAV::CDIBFormat* const format = GetProjectVideoFormat();
    const double aspect = format ? format->GetPixelAspectRatio() : 1;
    m_projectToDevice = O2DLtScale(1 / aspect, 1) + view;
    CVideoPreviewWindow::SetViewTransform(view, repaint);
    RefreshPoster();
}

O2DLtGeneral CVideoWnd::GetProjectToDevice(bool withScroll) const {
    return withScroll ? GetScrollTranslation() + m_projectToDevice : m_projectToDevice;
}

void CVideoWnd::SetScrollX(int x) {
    m_scroll.x = x;
    if (m_tool) {
        m_tool->OnScrollX(x);
    }
}

void CVideoWnd::SetScrollY(int y) {
    m_scroll.y = y;
    if (m_tool) {
        m_tool->OnScrollY(y);
    }
}

// --- What lies over the picture --------------------------------------------------------------------------------------
void CVideoWnd::SetTool(Tool* tool) {
    if (tool == m_tool) {
        return;
    }
    if (m_tool) {
        m_tool->OnDeactivate();
    }
    m_tool = tool;
    if (m_tool) {
        m_tool->SetOwner(this);
    }
    Invalidate();
}

void CVideoWnd::SetOverlayActive(bool active) {
    if (std::exchange(m_overlay, active) != active) {
        SetUseBackBuffer(active);
        if (m_isPosterLeaving) {
            m_poster.reset();
        }
        Invalidate();
    }
}

void CVideoWnd::SetPreviewSource(Timeline::CDrawSource* title, Timeline::CDrawObject* edited) {
    m_isPosterLeaving = !title;
    if (!title) {
        return;
    }
    if (!m_poster) {
        m_poster.emplace(*this);
    }
    m_poster->SetSource(*title, edited);
    RefreshPoster();
}

LRESULT CVideoWnd::OnNewFrame(WPARAM wParam, LPARAM lParam) {
    if (m_isPosterLeaving) {
        m_poster.reset();
    }
    return CVideoPreviewWindow::OnNewFrame(wParam, lParam);
}

void CVideoWnd::RefreshPoster() {
    if (m_poster && !m_isPosterLeaving) {
        m_poster->Refresh();
        Invalidate();
    }
}

LRESULT CVideoWnd::OnPosterReady(WPARAM wParam, LPARAM lParam) {
    // The record is the server's, which goes on as soon as anybody has replied.
    OrvanAV::POSTERNOTIFY note = *reinterpret_cast<const OrvanAV::POSTERNOTIFY*>(wParam);
    if (m_poster && m_poster->OnPosterNotify(lParam)) {
        Invalidate();
    } else if (m_tool) {
        m_tool->OnPosterReady(reinterpret_cast<WPARAM>(&note), lParam);
    }
    return 0;
}

// The clip at the caret would be black, and nobody knew why.
void CVideoWnd::DrawMissingFile(CDC& dc) const {
    CKestravaDoc& document = *GetOpenDocument();
    for (const Timeline::CFileSource* const file : document.GetTimeline()->GetFileSources()) {
        const auto& clip = static_cast<const Timeline::CSource&>(*file->GetTimeObject());
        if (!file->IsOffline() || !file->GetMediaObject()->IsVideo() ||
            !clip.GetTimelineRange().Contains(document.GetCaret())) {
            continue;
        }
        const CString& path = file->GetFileName();
        const KnownFiles::State state = KnownFiles::Recall(path).state;
        const Text text = state == KnownFiles::Silent    ? SilentFileText
                          : state == KnownFiles::Missing ? MissingFileText
                                                         : UnreadableFileText;
        DrawOverPicture(dc, LoadAndFormat(text, OCFileName::GetFile(path)));
        return;
    }
}

// On black: beside an upright picture there is more room for a long name.
void CVideoWnd::DrawOverPicture(CDC& dc, const CString& text) const {
    CRect client;
    GetClientRect(&client);
    const CRect picture = GetProjectToDevice(false).ApplyToMaxRect(CRect(CPoint(), GetDocumentSquarePixelSize()));
    CRect place = picture & client;
    place.DeflateRect(place.Width() / 20, 0);
    CRect needed = place;
    const int height = dc.DrawText(text, &needed, DT_CALCRECT | DT_WORDBREAK);
    if (needed.Width() > place.Width()) {
        place = client;
    }
    place.top += (place.Height() - height) / 2;
    dc.SetTextColor(RGB(255, 255, 255));
    dc.SetBkColor(RGB(0, 0, 0));
    dc.SetBkMode(OPAQUE);
    dc.DrawText(text, &place, DT_CENTER | DT_WORDBREAK);
}

void CVideoWnd::OnAddDC(CDC* dc, const CRect&) {
    if (m_overlay && GetOpenDocument()) {
        DrawMissingFile(*dc);
    }
    if (m_overlay && m_poster) {
        m_poster->Draw(*dc);
    }
    if (m_overlay && m_tool) {
        m_tool->DrawFeedback(dc);
    }
}

void CVideoWnd::OnTimer(UINT_PTR id) {
    if (m_overlay && m_tool) {
        m_tool->OnTimer(id);
    }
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

// The second press of a double click may begin a drag like any other.
void CVideoWnd::OnLButtonDblClk(UINT keys, CPoint point) {
    if (m_tool) {
        SetCapture();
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
    if (GetCapture() == this) {
        ReleaseCapture();
    }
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
LRESULT CVideoWnd::OnComposition(WPARAM, LPARAM) { // the text tool draws it
    return Invalidate(), 0;
}
void CVideoWnd::OnKillFocus(CWnd* next) {
    TakeComposedText();
    CVideoPreviewWindow::OnKillFocus(next);
}
void CVideoWnd::OnChar(UINT character, UINT repeated, UINT flags) {
    if (m_tool) {
        m_tool->OnChar(character, repeated, flags);
    }
}
