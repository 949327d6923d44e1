#include "platform/windows/WindowTable.h"

#include "platform/windows/DC.h"
#include "platform/windows/Input.h"
#include "platform/windows/Look.h"
#include "platform/windows/MenuQt.h"
#include "platform/windows/QtFocus.h"
#include "platform/windows/QtInput.h"
#include "platform/windows/WindowFrame.h"

namespace {

LRESULT SystemCommand(Window& window, WPARAM command, LPARAM letter) {
    switch (command & 0xFFF0) {
    case SC_KEYMENU:
        return OpenMenuByKey(*window.TopLevel(), static_cast<char16_t>(letter));
    case SC_CLOSE:
        return SendMessage(window.handle, WM_CLOSE);
    case SC_MINIMIZE:
        return window.Show(SW_MINIMIZE), 0;
    case SC_MAXIMIZE:
        return window.Show(SW_SHOWMAXIMIZED), 0;
    case SC_RESTORE:
        return window.Show(SW_RESTORE), 0;
    }
    return 0;
}

UINT CursorOfEdge(int hit) {
    switch (hit) {
    case HTLEFT:
    case HTRIGHT:
        return IDC_SIZEWE;
    case HTTOP:
    case HTBOTTOM:
        return IDC_SIZENS;
    case HTTOPLEFT:
    case HTBOTTOMRIGHT:
        return IDC_SIZENWSE;
    case HTTOPRIGHT:
    case HTBOTTOMLEFT:
        return IDC_SIZENESW;
    default:
        return 0;
    }
}

LRESULT ShowCursor(const Window& window, WPARAM wParam, LPARAM lParam) {
    if (window.IsChild() && window.parent && SendMessage(window.parent->handle, WM_SETCURSOR, wParam, lParam)) {
        return TRUE;
    }
    if (window.handle == reinterpret_cast<HWND>(wParam)) { // not for a child that asked
        const UINT edge = CursorOfEdge(LOWORD(lParam));
        const HCURSOR own = edge ? nullptr : window.windowClass.cursor;
        SetCursor(own ? own : LoadCursorW(edge ? edge : IDC_ARROW));
    }
    return FALSE;
}

// Colours of a control whose parent has no others.
LRESULT ControlColour(UINT message, CDC* dc) {
    const bool field = message == WM_CTLCOLOREDIT || message == WM_CTLCOLORLISTBOX;
    const int background = field ? COLOR_WINDOW : COLOR_BTNFACE;
    if (dc) {
        dc->SetTextColor(GetSysColor(COLOR_WINDOWTEXT));
        dc->SetBkColor(GetSysColor(background));
    }
    return reinterpret_cast<LRESULT>(static_cast<HBRUSH>(*GetSysColorBrush(background)));
}

LRESULT ToParent(const Window& window, UINT message, WPARAM wParam, LPARAM lParam) {
    return window.IsChild() && window.parent ? SendMessage(window.parent->handle, message, wParam, lParam) : 0;
}

// Who clicks beside the controls of a small floating window goes on typing elsewhere.
bool LeavesKeys(const Window& window) {
    Window* const focused = Window::Find(GetFocus());
    return focused && focused->TopLevel() != &window && HasOwnCaption(window.style, window.extendedStyle);
}

} // namespace

LRESULT DefaultWindowMessage(Window& window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (window.IsControl() && HandBack(window, message) && message != WM_RBUTTONUP) {
        return 0;
    }
    switch (message) {
    case WM_CLOSE:
        return window.Destroy(), 0;
    case WM_QUERYENDSESSION:
        return TRUE;
    case WM_ACTIVATE:
        window.InvalidateFrame();
        if (LOWORD(wParam) != WA_INACTIVE && !LeavesKeys(window)) {
            const Window* const last = Window::Find(window.lastFocus);
            const bool takesKeys = last && last->IsVisible() && last->IsEnabled() && last->IsInside(&window);
            SetFocus(takesKeys ? last->handle : window.handle);
        }
        return 0;
    case WM_SYSCOMMAND:
        return SystemCommand(window, wParam, lParam);

    case WM_SETTEXT:
        window.text = reinterpret_cast<const char16_t*>(lParam);
        if (window.widget && !window.IsChild()) {
            window.widget->setWindowTitle(QString::fromUtf16(window.text));
            window.InvalidateFrame();
        }
        return TRUE;
    case WM_GETTEXT:
        *reinterpret_cast<CString*>(lParam) = window.text;
        return window.text.GetLength();
    case WM_SETFONT:
        window.font = reinterpret_cast<HFONT>(wParam);
        return 0;
    case WM_GETFONT:
        return reinterpret_cast<LRESULT>(window.font);

    case WM_PAINT:
        if (window.IsControl()) {
            return window.PaintByQt(), 0;
        }
        CPaintDC(window.Object());
        return 0;
    case WM_ERASEBKGND:
        if (HBRUSH brush = window.windowClass.background) {
            const CRect area = window.ClientRect();
            CDC::FromHandle(reinterpret_cast<HDC>(wParam))->FillRect(&area, CBrush::FromHandle(brush));
            return TRUE;
        }
        return FALSE;
    case WM_CTLCOLORMSGBOX:
    case WM_CTLCOLOREDIT:
    case WM_CTLCOLORLISTBOX:
    case WM_CTLCOLORBTN:
    case WM_CTLCOLORDLG:
    case WM_CTLCOLORSCROLLBAR:
    case WM_CTLCOLORSTATIC:
        return ControlColour(message, CDC::FromHandle(reinterpret_cast<HDC>(wParam)));

    case WM_NCCALCSIZE: {
        RECT& client = reinterpret_cast<NCCALCSIZE_PARAMS*>(lParam)->rgrc[0];
        const CRect widths = FrameWidths(window);
        CRect inner = client;
        inner.DeflateRect(widths.left, widths.top, widths.right, widths.bottom);
        inner.top += PlaceMenuBar(window);
        client = inner;
        return 0;
    }
    case WM_NCPAINT:
        return PaintFrame(window), 0;
    case WM_NCHITTEST:
        return HitTestFrame(window, CPoint(lParam));
    case WM_NCLBUTTONDOWN:
        return PressOnFrame(window, static_cast<int>(wParam), CPoint(lParam)), 0;
    case WM_NCLBUTTONUP:
        return ReleaseOnFrame(window, static_cast<int>(wParam)), 0;
    case WM_NCRBUTTONUP:
        return SendMessage(window.handle, WM_CONTEXTMENU, reinterpret_cast<WPARAM>(window.handle), lParam);

    case WM_SETCURSOR:
        return ShowCursor(window, wParam, lParam);
    case WM_MOUSEACTIVATE:
        if (const LRESULT answer = ToParent(window, message, wParam, lParam)) {
            return answer;
        }
        return MA_ACTIVATE;
    case WM_RBUTTONUP: {
        const CPoint screen = window.ClientOrigin() + CPoint(lParam);
        return SendMessage(window.handle, WM_CONTEXTMENU, reinterpret_cast<WPARAM>(window.handle),
                           MakeLParam(screen.x, screen.y));
    }
    case WM_SYSKEYDOWN:
        return wParam == VK_F1 + 9 ? SendMessage(window.handle, WM_SYSCOMMAND, SC_KEYMENU) : 0;
    case WM_SYSCHAR:
        return SendMessage(window.handle, WM_SYSCOMMAND, SC_KEYMENU, static_cast<LPARAM>(wParam));
    case WM_KEYUP:
        if (wParam == VK_APPS) {
            return SendMessage(window.handle, WM_CONTEXTMENU, reinterpret_cast<WPARAM>(window.handle), -1);
        }
        return 0;
    case WM_CONTEXTMENU:
    case WM_MOUSEWHEEL:
        return ToParent(window, message, wParam, lParam);
    }
    return 0;
}
