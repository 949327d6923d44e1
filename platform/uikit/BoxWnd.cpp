#include "platform/uikit/BoxWnd.h"

#include "platform/uikit/MemoryDC.h"
#include "platform/uikit/MouseWheel.h"
#include "platform/uikit/Tip.h"
#include "platform/windows/Input.h"
#include "platform/windows/Look.h"

namespace OUI {

namespace {

constexpr UINT_PTR HoverTimer = 0xB0B0; // derived windows count theirs from 1
constexpr UINT HoverDelay = 500;

} // namespace

BEGIN_MESSAGE_MAP(BoxWnd, CWnd)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_ERASEBKGND, OnEraseBkgnd)
ON_MESSAGE(WM_SIZE, OnSize)
ON_MESSAGE(WM_DESTROY, OnDestroy)
ON_MESSAGE(WM_MOUSEMOVE, OnMouseMove)
ON_MESSAGE(WM_MOUSELEAVE, OnMouseLeave)
ON_MESSAGE(WM_LBUTTONDOWN, OnLButtonDown)
ON_MESSAGE(WM_LBUTTONUP, OnLButtonUp)
ON_MESSAGE(WM_LBUTTONDBLCLK, OnLButtonDblClk)
ON_MESSAGE(WM_RBUTTONDOWN, OnRButtonDown)
ON_MESSAGE(WM_RBUTTONUP, OnRButtonUp)
ON_MESSAGE(WM_MOUSEWHEEL, OnMouseWheel)
ON_MESSAGE(WM_CAPTURECHANGED, OnCaptureChanged)
ON_MESSAGE(WM_SETFOCUS, OnSetFocus)
ON_MESSAGE(WM_KILLFOCUS, OnKillFocus)
ON_MESSAGE(WM_SETCURSOR, OnSetCursor)
END_MESSAGE_MAP()

BoxWnd::~BoxWnd() {
    SetRoot(nullptr);
}

bool BoxWnd::Create(CWnd* parent, UINT id) {
    return CWnd::Create(nullptr, u"", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, CRect(), parent, id);
}

void BoxWnd::SetRoot(Box* root) {
    if (m_root) {
        m_root->m_window = nullptr;
    }
    m_root = root;
    if (m_root) {
        m_root->m_window = this;
    }
}

// --- Boxes -------------------------------------------------------------------------------------------------------
Box* BoxWnd::Here(const std::weak_ptr<Box>& box) const {
    Box* const found = box.lock().get();
    return found && found->GetWnd() == this ? found : nullptr;
}

Box* BoxWnd::At(CPoint point) const {
    return m_root && m_root->GetRect().PtInRect(point) ? m_root->HitTest(m_root->AncestorToLocal(point)) : nullptr;
}

Box* BoxWnd::TargetOf(CPoint point) const {
    Box* const captured = Here(m_capture);
    return captured ? captured : At(point);
}

void BoxWnd::SetHot(Box* box) {
    Box* const before = Here(m_hot);
    if (before == box) {
        return;
    }
    m_hot = box ? box->GetWeak() : std::weak_ptr<Box>();
    HideTip();
    if (before) {
        before->OnMouseLeave();
    }
    if (Box* now = Here(m_hot)) {
        now->OnMouseEnter();
    }
}

void BoxWnd::SetBoxCapture(Box* box) {
    Box* const before = Here(m_capture);
    m_capture = box ? box->GetWeak() : std::weak_ptr<Box>();
    if (!box) {
        if (GetCapture() == this) {
            ::ReleaseCapture();
        }
        return;
    }
    if (before && before != box) {
        before->OnCaptureLost();
    }
    SetCapture();
}

void BoxWnd::SetBoxFocus(Box* box) {
    Box* const before = Here(m_focus);
    m_focus = box ? box->GetWeak() : std::weak_ptr<Box>();
    if (before && before != box) {
        before->OnFocusChanged();
    }
    if (GetFocus() != this) {
        SetFocus(); // OnSetFocus tells the box
    } else if (Box* now = Here(m_focus); now && now != before) {
        now->OnFocusChanged();
    }
}

// --- Mouse ---------------------------------------------------------------------------------------------------------
void BoxWnd::OnMouseMove(UINT keys, CPoint point) {
    TrackMouseLeave();
    SetHot(At(point));
    if (Box* box = TargetOf(point)) {
        box->OnMouseMove(keys, box->AncestorToLocal(point));
    }
    ShowCursorAndHint(point);
    ::SetTimer(m_hWnd, HoverTimer, HoverDelay, OnHoverTimer);
}

void BoxWnd::OnDestroy() {
    if (Here(m_hot)) {
        StopHover(); // its tip would stay on the screen
    }
    CWnd::OnDestroy();
}

void BoxWnd::OnMouseLeave() {
    SetHot(nullptr);
    StopHover();
    ShowPrompt(*this, {});
}

void BoxWnd::OnLButtonDown(UINT keys, CPoint point) {
    StopHover();
    if (Box* box = TargetOf(point)) {
        box->OnLButtonDown(keys, box->AncestorToLocal(point));
    }
}
void BoxWnd::OnLButtonUp(UINT keys, CPoint point) {
    if (Box* box = TargetOf(point)) {
        box->OnLButtonUp(keys, box->AncestorToLocal(point));
    }
}
void BoxWnd::OnLButtonDblClk(UINT keys, CPoint point) {
    StopHover();
    if (Box* box = TargetOf(point)) {
        box->OnLButtonDblClk(keys, box->AncestorToLocal(point));
    }
}
void BoxWnd::OnRButtonDown(UINT keys, CPoint point) {
    StopHover();
    if (Box* box = TargetOf(point)) {
        box->OnRButtonDown(keys, box->AncestorToLocal(point));
    }
}
void BoxWnd::OnRButtonUp(UINT keys, CPoint point) {
    if (Box* box = TargetOf(point)) {
        box->OnRButtonUp(keys, box->AncestorToLocal(point));
    }
}

bool BoxWnd::OnMouseWheel(UINT keys, SHORT delta, CPoint screen) {
    if (!OUIMouseWheel::Instance().IsHandling()) {
        return false;
    }
    StopHover(); // something else may come under the pointer
    ScreenToClient(&screen);
    for (Box* box = TargetOf(screen); box; box = box->GetParent()) {
        if (box->OnMouseWheel(keys, delta, box->AncestorToLocal(screen))) {
            return true;
        }
    }
    return false;
}

void BoxWnd::OnCaptureChanged(CWnd* window) {
    Box* const box = window == this ? nullptr : Here(m_capture);
    if (box) { // a box that lets go itself has been forgotten before
        m_capture.reset();
        box->OnCaptureLost();
    }
}

void BoxWnd::OnHoverTimer(HWND window, UINT, UINT_PTR, DWORD) {
    auto* const self = dynamic_cast<BoxWnd*>(FromHandlePermanent(window));
    ::KillTimer(window, HoverTimer);
    if (Box* box = self ? self->Here(self->m_hot) : nullptr) {
        ShowTip(box->GetTooltipText());
        box->OnMouseHover();
    }
}

void BoxWnd::StopHover() {
    ::KillTimer(m_hWnd, HoverTimer);
    HideTip();
}

void BoxWnd::FakeMouseMove() {
    CPoint point = GetCursorPos();
    ScreenToClient(&point);
    FakeMouseMove(point);
}
void BoxWnd::FakeMouseMove(CPoint point) {
    UINT keys = 0;
    for (const auto& [key, flag] :
         {std::pair(VK_LBUTTON, MK_LBUTTON), std::pair(VK_RBUTTON, MK_RBUTTON), std::pair(VK_MBUTTON, MK_MBUTTON),
          std::pair(VK_SHIFT, MK_SHIFT), std::pair(VK_CONTROL, MK_CONTROL)}) {
        keys |= GetKeyState(key) < 0 ? flag : 0;
    }
    SendMessage(WM_MOUSEMOVE, keys, MakeLParam(point.x, point.y)); // also for what a derived window does with it
}

// --- Pointer and hint ------------------------------------------------------------------------------------------------
void BoxWnd::UpdateCursorAndHint() {
    CPoint point = GetCursorPos();
    ScreenToClient(&point);
    if (GetCapture() == this || WindowFromPoint(GetCursorPos()) == this) {
        ShowCursorAndHint(point);
    }
}

void BoxWnd::ShowCursorAndHint(CPoint point) {
    CString hint;
    Box* const box = TargetOf(point);
    const HCURSOR cursor = box ? box->GetCursorAndHint(box->AncestorToLocal(point), hint) : nullptr;
    SetCursor(cursor ? cursor : LoadCursorW(IDC_ARROW));
    ShowPrompt(*this, hint);
}

bool BoxWnd::OnSetCursor(CWnd* window, UINT hit, UINT message) {
    // Inside, the mouse move that comes next shows the right one.
    return (window == this && static_cast<int>(hit) == HTCLIENT) || CWnd::OnSetCursor(window, hit, message);
}

// --- Keys ------------------------------------------------------------------------------------------------------------
bool BoxWnd::PreTranslateMessage(MSG* message) {
    const bool drags = Here(m_capture) != nullptr; // Alt and the keys with it are not for the menu then
    const bool down = message->message == WM_KEYDOWN || (drags && message->message == WM_SYSKEYDOWN);
    const bool up = message->message == WM_KEYUP || (drags && message->message == WM_SYSKEYUP);
    if (message->hwnd == m_hWnd && (down || up)) {
        const auto key = static_cast<UINT>(message->wParam);
        const UINT repeated = LOWORD(message->lParam);
        const UINT flags = HIWORD(message->lParam);
        Box* const focus = Here(m_focus);
        for (Box* box = focus ? focus : m_root; box; box = box->GetParent()) {
            if (down ? box->OnKeyDown(key, repeated, flags) : box->OnKeyUp(key, repeated, flags)) {
                return true;
            }
        }
    }
    return CWnd::PreTranslateMessage(message);
}

void BoxWnd::OnSetFocus(CWnd* before) {
    CWnd::OnSetFocus(before);
    if (Box* box = Here(m_focus)) {
        box->OnFocusChanged();
    }
}
void BoxWnd::OnKillFocus(CWnd* next) {
    CWnd::OnKillFocus(next);
    if (Box* box = Here(m_focus)) {
        box->OnFocusChanged();
    }
}

// --- Painting --------------------------------------------------------------------------------------------------------
void BoxWnd::OnSize(UINT, int width, int height) {
    if (m_root) {
        m_root->SetRect({0, 0, width, height});
    }
    Invalidate(false);
}

void BoxWnd::OnPaint() {
    CPaintDC paint(this);
    OUIMemoryDC dc(paint, paint.m_ps.rcPaint);
    dc.FillSolidRect(&paint.m_ps.rcPaint, GetSysColor(COLOR_3DFACE));
    PaintBoxes(dc);
}

void BoxWnd::PaintBoxes(CDC& dc) {
    const CPen pen(PS_SOLID, 1, RGB(0x80, 0x80, 0x80));
    CFont* const fontBefore = dc.SelectObject(static_cast<CFont*>(GetStockObject(DEFAULT_GUI_FONT)));
    CPen* const penBefore = dc.SelectObject(&pen);
    const int modeBefore = dc.SetBkMode(TRANSPARENT);
    if (m_root) {
        m_root->Draw(dc);
    }
    dc.SetBkMode(modeBefore);
    dc.SelectObject(penBefore);
    dc.SelectObject(fontBefore);
}

} // namespace OUI
