#include "ui/controls/ColourControls.h"

#include "platform/uikit/MemoryDC.h"
#include "platform/windows/ColourDialog.h"
#include "platform/windows/Input.h"
#include "platform/windows/Look.h"
#include "platform/windows/Picture.h"
#include "ui/controls/NotifyControls.h"

#include <utility>

namespace {

constexpr UINT Picture_Eyedropper = 141, Cursor_Eyedropper = 142;
constexpr UINT EyedropperId = 100;

constexpr Resources::Picture Pictures[] = {
    {Resources::Picture::Png, Picture_Eyedropper, "ui/controls/eyedropper.png"},
    {Resources::Picture::Cursor, Cursor_Eyedropper, "ui/controls/eyedropper-cursor.png", 3, 21},
};
const Resources::Add addPictures(Pictures);

CSize GetSize(const Picture& picture) {
    return {picture.Width(), picture.Height()};
}

} // namespace

// --- CEyedropperCtrl -------------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(CEyedropperCtrl, CWnd)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_LBUTTONDOWN, OnLButtonDown)
ON_MESSAGE(WM_MOUSEMOVE, OnMouseMove)
ON_MESSAGE(WM_LBUTTONUP, OnLButtonUp)
ON_MESSAGE(WM_CAPTURECHANGED, OnCaptureChanged)
END_MESSAGE_MAP()

CSize CEyedropperCtrl::GetPreferredSize() {
    return GetSize(*LoadPicture(Resources::Picture::Png, Picture_Eyedropper)) + CSize(2, 2);
}

bool CEyedropperCtrl::Create(const CRect& rect, CWnd* parent, UINT id) {
    return CWnd::Create(AfxRegisterWndClass(0), u"", WS_CHILD | WS_VISIBLE, rect, parent, id);
}

void CEyedropperCtrl::OnPaint() {
    CPaintDC window(this);
    CRect rect;
    GetClientRect(&rect);
    OUIMemoryDC dc(window, rect);
    dc.FillSolidRect(&rect, GetSysColor(COLOR_3DFACE));
    dc.FrameRect(&rect, GetSysColorBrush(COLOR_3DSHADOW));
    if (!m_picking) { // else the user has it in hand
        const auto picture = LoadPicture(Resources::Picture::Png, Picture_Eyedropper);
        const CSize size = GetSize(*picture);
        const CPoint corner((rect.Width() - size.cx) / 2, (rect.Height() - size.cy) / 2);
        dc.DrawPixels(picture->GetPixels(), CRect(corner, size), IsWindowEnabled() ? 255 : 112, !IsWindowEnabled());
    }
}

// A mere click takes it in hand, too: then the next one ends it.
void CEyedropperCtrl::OnLButtonDown(UINT, CPoint) {
    m_ends = m_picking;
    if (m_picking) {
        return;
    }
    const CWnd* const before = SetFocus(); // for Escape
    m_focusBefore = before ? before->m_hWnd : nullptr;
    SetCapture();
    m_picking = true;
    m_picked = false;
    SetCursor(LoadCursorW(Cursor_Eyedropper));
    Invalidate(false);
    Notify(EN_SETFOCUS);
}

void CEyedropperCtrl::OnMouseMove(UINT, CPoint point) {
    if (!m_picking) {
        return;
    }
    SetCursor(LoadCursorW(Cursor_Eyedropper));
    CRect own;
    GetClientRect(&own);
    if (own.PtInRect(point)) {
        return;
    }
    ClientToScreen(&point);
    if (const COLORREF colour = CClientDC(nullptr).GetPixel(point); colour != CLR_INVALID) {
        m_colour = colour;
        m_picked = true;
        Notify(EN_CHANGE);
    }
}

void CEyedropperCtrl::OnLButtonUp(UINT, CPoint) {
    if (m_picking && (m_picked || m_ends)) {
        ReleaseCapture();
    }
}

bool CEyedropperCtrl::PreTranslateMessage(MSG* message) {
    if (!m_picking || message->message != WM_KEYDOWN || message->wParam != VK_ESCAPE) {
        return CWnd::PreTranslateMessage(message);
    }
    ReleaseCapture();
    return true;
}

// However it ends, the colour that the parent has been showing counts.
void CEyedropperCtrl::OnCaptureChanged(CWnd*) {
    if (std::exchange(m_picking, false)) {
        SetCursor(LoadCursorW(IDC_ARROW));
        Invalidate(false);
        if (CWnd* const before = FromHandlePermanent(m_focusBefore); before && GetFocus() == this) {
            before->SetFocus();
        }
        Notify(EN_KILLFOCUS);
        if (m_picked) {
            Notify(BN_CLICKED);
        }
    }
}

void CEyedropperCtrl::Notify(WORD code) const {
    GetParent()->SendMessage(WM_COMMAND, MakeLong(GetDlgCtrlID(), code), reinterpret_cast<LPARAM>(m_hWnd));
}

// --- CColourRect -----------------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(CColourRect, CWnd)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_SIZE, OnSize)
ON_MESSAGE(WM_ENABLE, OnEnable)
ON_MESSAGE(WM_LBUTTONDOWN, OnLButtonDown)
ON_MESSAGE(WM_KEYDOWN, OnKeyDown)
ON_MESSAGE(WM_SETFOCUS, OnFocus)
ON_MESSAGE(WM_KILLFOCUS, OnFocus)
ON_CONTROL(EN_SETFOCUS, EyedropperId, OnEyedropperTaken)
ON_CONTROL(EN_KILLFOCUS, EyedropperId, OnEyedropperBack)
ON_CONTROL(EN_CHANGE, EyedropperId, OnHovered)
ON_COMMAND(EyedropperId, OnPicked)
END_MESSAGE_MAP()

bool CColourRect::Create(DWORD style, const CRect& rect, CWnd* parent, UINT id) {
    if (!CWnd::Create(AfxRegisterWndClass(0, LoadCursorW(IDC_HAND)), u"Colour Rect", style | WS_CLIPCHILDREN, rect,
                      parent, id) ||
        !m_eyedropper.Create({}, this, EyedropperId)) {
        return false;
    }
    OnSize(0, rect.Width(), rect.Height());
    return true;
}

void CColourRect::SetColour(COLORREF colour) {
    if (std::exchange(m_colour, colour) != colour && m_hWnd) {
        Invalidate(false);
    }
}

void CColourRect::OnSize(UINT, int width, int height) {
    if (m_eyedropper.m_hWnd) {
        m_eyedropper.MoveWindow({width - CEyedropperCtrl::GetPreferredSize().cx, 0, width, height});
        Invalidate(false);
    }
}

void CColourRect::OnEnable(bool enabled) {
    m_eyedropper.EnableWindow(enabled);
    m_eyedropper.Invalidate(false);
    Invalidate(false);
}

void CColourRect::OnPaint() {
    CPaintDC dc(this);
    CRect rect;
    GetClientRect(&rect);
    rect.right -= CEyedropperCtrl::GetPreferredSize().cx - 1; // one line is between the two
    dc.FrameRect(&rect, GetSysColorBrush(GetFocus() == this ? COLOR_HIGHLIGHT : COLOR_3DSHADOW));
    rect.DeflateRect(1, 1);
    dc.FillSolidRect(&rect, IsWindowEnabled() ? m_colour : GetSysColor(COLOR_3DFACE));
}

void CColourRect::OnKeyDown(UINT key, UINT repeats, UINT flags) {
    if (key == VK_SPACE) {
        AskForColour();
    } else {
        CWnd::OnKeyDown(key, repeats, flags);
    }
}

std::optional<COLORREF> CColourRect::PickColour() {
    OUIColourDialog dialog(m_colour);
    return dialog.DoModal() == IDOK ? std::optional(dialog.GetColour()) : std::nullopt;
}

void CColourRect::AskForColour() {
    const HWND window = m_hWnd; // which may go meanwhile
    if (const std::optional<COLORREF> picked = PickColour(); picked && IsWindow(window) && picked != m_colour) {
        SetColour(*picked);
        NotifyParentOfChange(*this, CN_COLOUR_CHANGED);
    }
}

void CColourRect::OnEyedropperTaken() {
    NotifyParentOfChange(*this, CN_EYEDROPPER_TAKEN);
}
void CColourRect::OnEyedropperBack() {
    NotifyParentOfChange(*this, CN_EYEDROPPER_BACK);
}

void CColourRect::OnHovered() {
    SetColour(m_eyedropper.GetColour());
}

void CColourRect::OnPicked() {
    OnHovered();
    NotifyParentOfChange(*this, CN_COLOUR_CHANGED);
}
