#include "platform/windows/WindowFrame.h"

#include "platform/windows/DC.h"
#include "platform/windows/Look.h"
#include "platform/windows/QtFocus.h"
#include "platform/windows/WindowTable.h"

#include <algorithm>

bool HasOwnCaption(DWORD style, DWORD extendedStyle) {
    return !(style & WS_CHILD) && (style & WS_CAPTION) == WS_CAPTION && extendedStyle & WS_EX_TOOLWINDOW;
}

namespace {

constexpr int CaptionHeight = 19;
constexpr int SizingEdge = 4;
constexpr CSize SmallestSize = {80, 40};

HWND closing = nullptr; // the button went down on its close box

CRect Widths(DWORD style, DWORD extendedStyle) {
    if (HasOwnCaption(style, extendedStyle)) {
        const int edge = style & WS_THICKFRAME ? SizingEdge : 1;
        return {edge, edge + CaptionHeight, edge, edge};
    }
    const bool desktops = !(style & WS_CHILD) && (style & WS_CAPTION) == WS_CAPTION;
    const int width = desktops                                                ? 0
                      : extendedStyle & WS_EX_CLIENTEDGE                      ? 2
                      : extendedStyle & WS_EX_STATICEDGE || style & WS_BORDER ? 1
                                                                              : 0;
    return {width, width, width, width};
}

// From the window's corner.
CRect CaptionOf(const Window& window) {
    const CRect widths = FrameWidths(window);
    return {widths.left, widths.top - CaptionHeight, window.rect.Width() - widths.right, widths.top};
}
CRect CloseBoxOf(const Window& window) {
    CRect box = CaptionOf(window);
    box.left = window.style & WS_SYSMENU ? box.right - CaptionHeight : box.right;
    return box;
}

void PaintCaption(Window& window, CDC& dc) {
    const CRect all({}, window.rect.Size());
    const bool active = GetActiveWindow() == window.handle;
    dc.FillSolidRect(&all, GetSysColor(COLOR_BTNFACE));
    dc.FrameRect(&all, GetSysColorBrush(COLOR_3DDKSHADOW));
    CRect caption = CaptionOf(window);
    dc.FillSolidRect(&caption, GetSysColor(active ? COLOR_SCROLLBAR : COLOR_BTNFACE));

    const CRect box = CloseBoxOf(window);
    const COLORREF ink = GetSysColor(active ? COLOR_BTNTEXT : COLOR_GRAYTEXT);
    const CFont font(GetInterfaceFont());
    CFont* const oldFont = dc.SelectObject(&font);
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(ink);
    caption.left += 4;
    caption.right = box.left;
    dc.DrawText(window.text, &caption, DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
    dc.SelectObject(oldFont);
    if (!box.IsRectEmpty()) {
        const CPen pen(PS_SOLID, 1, ink);
        const CPen* const oldPen = dc.SelectObject(&pen);
        const CPoint middle = box.CenterPoint();
        dc.MoveTo(middle.x - 3, middle.y - 3);
        dc.LineTo(middle.x + 4, middle.y + 4);
        dc.MoveTo(middle.x + 3, middle.y - 3);
        dc.LineTo(middle.x - 4, middle.y + 4);
        dc.SelectObject(oldPen);
    }
}

bool IsLeft(int hit) {
    return hit == HTLEFT || hit == HTTOPLEFT || hit == HTBOTTOMLEFT;
}
bool IsRight(int hit) {
    return hit == HTRIGHT || hit == HTTOPRIGHT || hit == HTBOTTOMRIGHT;
}
bool IsTop(int hit) {
    return hit >= HTTOP && hit <= HTTOPRIGHT;
}
bool IsBottom(int hit) {
    return hit >= HTBOTTOM && hit <= HTBOTTOMRIGHT;
}

CRect Moved(CRect rect, int hit, const CSize& by) {
    if (hit == HTCAPTION) {
        return rect + (CPoint() + by);
    }
    if (IsLeft(hit)) {
        rect.left = std::min(rect.left + by.cx, rect.right - SmallestSize.cx);
    } else if (IsRight(hit)) {
        rect.right = std::max(rect.right + by.cx, rect.left + SmallestSize.cx);
    }
    if (IsTop(hit)) {
        rect.top = std::min(rect.top + by.cy, rect.bottom - SmallestSize.cy);
    } else if (IsBottom(hit)) {
        rect.bottom = std::max(rect.bottom + by.cy, rect.top + SmallestSize.cy);
    }
    return rect;
}

} // namespace

CRect FrameWidths(const Window& window) {
    return window.IsControl() ? CRect() : Widths(window.style, window.extendedStyle);
}

void AdjustWindowRectEx(RECT* rect, DWORD style, bool, DWORD extendedStyle) {
    const CRect widths = Widths(style, extendedStyle);
    CRect outer = *rect;
    outer.InflateRect(widths.left, widths.top, widths.right, widths.bottom);
    *rect = outer;
}

void PaintFrame(Window& window) {
    const int width = FrameWidths(window).left;
    if (width == 0) {
        return;
    }
    CWindowDC dc(window.Object());
    dc.ExcludeClipRect(window.client);
    CRect rect({}, window.rect.Size());
    if (HasOwnCaption(window.style, window.extendedStyle)) {
        PaintCaption(window, dc);
    } else if (width == 2) {
        dc.DrawEdge(&rect, EDGE_SUNKEN, BF_RECT);
    } else {
        dc.FrameRect(&rect, GetSysColorBrush(COLOR_3DDKSHADOW));
    }
}

int HitTestFrame(const Window& window, const CPoint& screen) {
    const CPoint point = CPoint() + (screen - window.ScreenRect().TopLeft());
    if (window.client.PtInRect(point)) {
        return HTCLIENT;
    }
    if (!HasOwnCaption(window.style, window.extendedStyle)) {
        return HTBORDER;
    }
    if (CloseBoxOf(window).PtInRect(point)) {
        return HTCLOSE;
    }
    if (CaptionOf(window).PtInRect(point)) {
        return HTCAPTION;
    }
    if (!(window.style & WS_THICKFRAME)) {
        return HTBORDER;
    }
    constexpr int Corner = 2 * SizingEdge;
    const int across = point.x < Corner ? 0 : point.x < window.rect.Width() - Corner ? 1 : 2;
    const int down = point.y < Corner ? 0 : point.y < window.rect.Height() - Corner ? 1 : 2;
    static constexpr int Edges[3][3] = {
        {HTTOPLEFT, HTTOP, HTTOPRIGHT}, {HTLEFT, HTBORDER, HTRIGHT}, {HTBOTTOMLEFT, HTBOTTOM, HTBOTTOMRIGHT}};
    return Edges[down][across];
}

void PressOnFrame(Window& window, int hit, const CPoint& screen) {
    const HWND handle = window.handle;
    closing = hit == HTCLOSE ? handle : nullptr;
    if (window.IsChild() || (hit != HTCAPTION && (hit < HTLEFT || hit > HTBOTTOMRIGHT))) {
        return;
    }
    const CRect before = window.rect;
    SendMessage(handle, WM_ENTERSIZEMOVE);
    SetCapture(handle);
    for (MSG message; GetCapture() == handle;) {
        if (!GetMessage(&message, nullptr, 0, 0)) {
            PostQuitMessage(static_cast<int>(message.wParam)); // for the loop further out
            break;
        }
        if (message.message == WM_MOUSEMOVE) {
            CRect rect = Moved(before, hit, CPoint(message.pt) - screen);
            if (hit != HTCAPTION) {
                SendMessage(handle, WM_SIZING, static_cast<WPARAM>(hit - HTLEFT + 1), reinterpret_cast<LPARAM>(&rect));
            }
            window.Place(rect);
        } else if (message.message == WM_LBUTTONUP) {
            ReleaseCapture();
        } else if (message.message == WM_KEYDOWN && message.wParam == VK_ESCAPE) {
            window.Place(before);
            ReleaseCapture();
        } else {
            TranslateMessage(&message);
            DispatchMessage(&message);
        }
    }
    SendMessage(handle, WM_EXITSIZEMOVE);
}

void ReleaseOnFrame(const Window& window, int hit) {
    if (std::exchange(closing, nullptr) == window.handle && hit == HTCLOSE) {
        PostMessage(window.handle, WM_SYSCOMMAND, SC_CLOSE);
    }
}
