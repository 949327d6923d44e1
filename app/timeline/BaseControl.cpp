#include "app/timeline/BaseControl.h"

#include "app/edits/Selected.h"
#include "app/program/MainWindow.h"
#include "app/timeline/tools/DragDropSession.h"
#include "platform/uikit/MenuMgr.h"
#include "platform/uikit/MouseWheel.h"
#include "platform/windows/Accelerators.h"
#include "platform/windows/Input.h"
#include "platform/windows/WinApp.h"
#include "ui/program/Ids.h"

#include <algorithm>

BEGIN_MESSAGE_MAP(BaseControl, BoxWnd)
ON_MESSAGE(WM_MBUTTONDOWN, OnMButtonDown)
ON_MESSAGE(WM_MBUTTONUP, OnMButtonUp)
ON_MESSAGE(WM_LBUTTONDOWN, OnLButtonDown)
ON_MESSAGE(WM_RBUTTONDOWN, OnRButtonDown)
ON_MESSAGE(WM_CONTEXTMENU, OnContextMenu)
ON_MESSAGE(WM_MOUSEMOVE, OnMouseMove)
ON_MESSAGE(WM_MOUSEWHEEL, OnMouseWheel)
ON_MESSAGE(WM_CAPTURECHANGED, OnCaptureChanged)
ON_MESSAGE(WM_TIMER, OnTimer)
END_MESSAGE_MAP()

namespace {

constexpr UINT_PTR ScrollTimer = 1;
constexpr UINT ScrollPeriod = 50;
constexpr UINT OriginPicture = 408;

// Up, level and down; each to the left, in the middle and to the right.
constexpr UINT PanCursors[3][3] = {{401, 399, 400}, {395, 398, 396}, {404, 402, 403}};

int SignOf(int number) {
    return (number > 0) - (number < 0);
}

// How far a place lies outside; 0 inside.
int Beyond(int place, int first, int end) {
    return place < first ? place - first : place >= end ? place - end : 0;
}

} // namespace

BaseControl::BaseControl() : m_keys(LoadAccelerators(IDR_EDIT_KEYS)) {
    m_originMark.Create(1, OriginPicture);
}
BaseControl::~BaseControl() {
    DestroyAcceleratorTable(m_keys);
}

// Escape stops the film. When that stands still, and nothing is being dragged, nothing is selected afterwards.
bool BaseControl::PreTranslateMessage(MSG* message) {
    if (message->message == WM_KEYDOWN && message->wParam == VK_ESCAPE && GetActiveControl() == this &&
        GetCapture() != this && !IsFilmPlaying() && GetSelected()) {
        SelectAndNotify(nullptr);
    }
    const CWnd* const frame = AfxGetMainWnd();
    return (frame && TranslateAccelerator(frame->m_hWnd, m_keys, message)) || BoxWnd::PreTranslateMessage(message);
}

// --- Pushing the content about ---------------------------------------------------------------------------------------
// The middle button can be held while the pointer moves; or clicked, and then any button ends it.
void BaseControl::OnMButtonDown(UINT keys, CPoint point) {
    if (m_panning) {
        ReleaseCapture();
        return;
    }
    m_panning = true;
    m_origin = point;
    SetCapture();
    InvalidateOrigin();
    Pan(point);
    BoxWnd::OnMButtonDown(keys, point);
}

void BaseControl::OnMButtonUp(UINT, CPoint point) {
    if (m_panning && !GetOriginRect().PtInRect(point)) {
        ReleaseCapture();
    }
}

void BaseControl::OnLButtonDown(UINT keys, CPoint point) {
    if (m_panning) {
        ReleaseCapture();
    } else {
        BoxWnd::OnLButtonDown(keys, point);
    }
}
void BaseControl::OnRButtonDown(UINT keys, CPoint point) {
    if (m_panning) {
        ReleaseCapture();
    } else {
        BoxWnd::OnRButtonDown(keys, point);
    }
}

// The key for the menu: what is selected stays so, whatever lies over it. Clicks have been handled already.
void BaseControl::OnContextMenu(CWnd*, CPoint screen) {
    if (std::optional<SelectionMenu> menu = screen == CPoint(-1, -1) ? FindSelectionMenu() : std::nullopt) {
        ClientToScreen(&menu->place);
        OUIMenuSession(menu->name).TrackPopupMenu(TPM_RIGHTBUTTON, menu->place.x, menu->place.y, AfxGetMainWnd());
    }
}
void BaseControl::OnMouseMove(UINT keys, CPoint point) {
    if (m_panning) {
        Pan(point);
    } else {
        BoxWnd::OnMouseMove(keys, point);
    }
}

bool BaseControl::OnMouseWheel(UINT keys, SHORT delta, CPoint screen) {
    if (m_panning && OUIMouseWheel::Instance().IsHandling()) {
        ReleaseCapture();
    }
    return BoxWnd::OnMouseWheel(keys, delta, screen);
}

void BaseControl::OnCaptureChanged(CWnd* window) {
    if (!m_panning) {
        BoxWnd::OnCaptureChanged(window);
        return;
    }
    InvalidateOrigin();
    m_panning = false;
    StopAutoScroll();
}

void BaseControl::Pan(CPoint point) {
    const int x = (point.x - m_origin.x) / 3;
    const int y = (point.y - m_origin.y) / 3;
    SetHorizontalStep(x);
    SetVerticalStep(y);
    SetCursor(LoadCursorW(PanCursors[SignOf(y) + 1][SignOf(x) + 1]));
}

void BaseControl::InvalidateOrigin() {
    const CRect rect = GetOriginRect();
    InvalidateRect(&rect, false);
}

CRect BaseControl::GetOriginRect() const {
    const CSize size(m_originMark.GetWidth(), m_originMark.GetHeight());
    return {m_origin - CSize(size.cx / 2, size.cy / 2), size};
}

void BaseControl::DrawDragImage(CDC& dc) const {
    if (m_session) {
        m_session->DrawFeedback(dc);
    } else if (m_panning) {
        m_originMark.Draw(dc, 0, m_origin.x, m_origin.y, OrvanUiGdi::ImageList::Centred);
    }
}

// --- Scrolling by itself ---------------------------------------------------------------------------------------------
bool BaseControl::SetHorizontalStep(int step, int mode) {
    m_stepX = step;
    m_scrollMode = mode;
    UpdateTimer();
    return m_stepX != 0;
}

bool BaseControl::SetVerticalStep(int step) {
    m_stepY = FilterVerticalStep(step);
    UpdateTimer();
    return m_stepY != 0;
}

void BaseControl::StopAutoScroll() {
    m_stepX = m_stepY = 0;
    UpdateTimer();
}

void BaseControl::UpdateTimer() {
    const bool wanted = m_stepX != 0 || m_stepY != 0;
    if (wanted != m_scrolling) {
        m_scrolling = wanted;
        if (wanted) {
            SetTimer(ScrollTimer, ScrollPeriod);
        } else {
            KillTimer(ScrollTimer);
        }
    }
}

void BaseControl::OnTimer(UINT_PTR id) {
    if (id != ScrollTimer) {
        BoxWnd::OnTimer(id);
        return;
    }
    AutoScrollStep();
    m_inStep = true; // the move below must not ask for more
    if (m_session) {
        m_session->DragOver();
    } else {
        FakeMouseMove(); // its mouse is with another window
    }
    m_inStep = false;
    UpdateWindow();
}

bool BaseControl::AutoScrollToPoint(const CRect& rect, CPoint& point, int marginX, int marginY, int mode) {
    if (m_inStep) {
        return false;
    }
    CRect inner = rect;
    inner.DeflateRect(marginX, marginY);
    const int beyondX = Beyond(point.x, inner.left, inner.right);
    const int beyondY = Beyond(point.y, inner.top, inner.bottom);
    const bool scrollsX = marginX && SetHorizontalStep(beyondX, mode);
    const bool scrollsY = marginY && SetVerticalStep(beyondY);
    point.x = scrollsX ? point.x - beyondX : std::clamp(point.x, rect.left, std::max(rect.left, rect.right - 1));
    point.y = scrollsY ? point.y - beyondY : std::clamp(point.y, rect.top, std::max(rect.top, rect.bottom - 1));
    return scrollsX || scrollsY;
}
