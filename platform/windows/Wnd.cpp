#include "platform/windows/Wnd.h"

#include "platform/base/Resources.h"
#include "platform/windows/Controls.h"
#include "platform/windows/DC.h"
#include "platform/windows/Input.h"
#include "platform/windows/Menu.h"
#include "platform/windows/QtDialogs.h"
#include "platform/windows/QtFocus.h"
#include "platform/windows/QtInput.h"
#include "platform/windows/QtPump.h"
#include "platform/windows/WindowTable.h"

#include <QApplication>
#include <QScreen>

#include <algorithm>

IMPLEMENT_DYNCREATE(CWnd, CCmdTarget)

BEGIN_MESSAGE_MAP(CWnd, CCmdTarget)
ON_MESSAGE(WM_NCDESTROY, OnNcDestroy)
END_MESSAGE_MAP()

namespace {

CWnd* ObjectOf(Window* window) {
    return window ? window->Object() : nullptr;
}
HWND HandleOf(const CWnd* window) {
    return window ? window->m_hWnd : nullptr;
}

} // namespace

CWnd* WindowOf(UINT_PTR handle) {
    return CWnd::FromHandle(reinterpret_cast<HWND>(handle));
}
CScrollBar* ScrollBarOf(UINT_PTR handle) {
    return dynamic_cast<CScrollBar*>(WindowOf(handle));
}
CMenu* MenuOf(UINT_PTR handle) {
    return CMenu::FromHandle(reinterpret_cast<HMENU>(handle));
}
CDC* DeviceContextOf(UINT_PTR handle) {
    return CDC::FromHandle(reinterpret_cast<HDC>(handle));
}

// --- Classes -------------------------------------------------------------------------------------------------------
void RegisterWindowClass(const CString& name, UINT classStyle, HCURSOR cursor, HBRUSH background, HICON icon) {
    AddWindowClass({name, classStyle, cursor, background, icon});
}

CString AfxRegisterWndClass(UINT classStyle, HCURSOR cursor, HBRUSH background, HICON icon) {
    CString name;
    name.Format(u"Orvan:%x:%I64x:%I64x:%I64x", classStyle, reinterpret_cast<UINT_PTR>(cursor),
                reinterpret_cast<UINT_PTR>(background), reinterpret_cast<UINT_PTR>(icon));
    RegisterWindowClass(name, classStyle, cursor, background, icon);
    return name;
}

// --- Making and ending ---------------------------------------------------------------------------------------------
CWnd::~CWnd() {
    if (m_hWnd) {
        CWnd::DestroyWindow();
    }
}

bool CWnd::Create(const char16_t* className, const char16_t* name, DWORD style, const RECT& rect, CWnd* parent,
                  UINT id) {
    return CreateEx(0, className, name, style | WS_CHILD, rect, parent, id);
}

bool CWnd::CreateEx(DWORD extendedStyle, const char16_t* className, const char16_t* name, DWORD style, const RECT& rect,
                    CWnd* parent, UINT id, void* parameter) {
    static const CString plainClass = AfxRegisterWndClass(CS_DBLCLKS);
    CREATESTRUCTW create;
    create.lpCreateParams = parameter;
    create.hMenu = reinterpret_cast<HMENU>(UINT_PTR{id});
    create.hwndParent = HandleOf(parent);
    create.x = rect.left;
    create.y = rect.top;
    create.cx = rect.right - rect.left;
    create.cy = rect.bottom - rect.top;
    create.style = style;
    create.lpszName = name;
    create.lpszClass = className ? CString(className) : plainClass;
    create.dwExStyle = extendedStyle;
    if (!PreCreateWindow(create)) {
        PostNcDestroy();
        return false;
    }
    return Window::Create(create, this);
}

bool CWnd::DestroyWindow() {
    Window* const window = Window::Find(m_hWnd);
    return window && (window->Destroy(), true);
}

void CWnd::OnNcDestroy() {
    Default();
    m_hWnd = nullptr;
    PostNcDestroy();
}

CWnd* CWnd::FromHandle(HWND window) {
    return ObjectOf(Window::Find(window));
}

CWnd* CWnd::FromHandlePermanent(HWND handle) {
    const Window* const window = Window::Find(handle);
    return window ? window->AttachedObject() : nullptr;
}

bool CWnd::Attach(HWND handle) {
    Window* const window = Window::Find(handle);
    if (!window || window->AttachedObject() || m_hWnd) {
        return false;
    }
    window->Attach(this);
    m_hWnd = handle;
    return true;
}

HWND CWnd::Detach() {
    if (Window* window = Window::Find(m_hWnd)) {
        window->Attach(nullptr);
    }
    return std::exchange(m_hWnd, nullptr);
}

bool CWnd::SubclassWindow(HWND window) {
    if (!Attach(window)) {
        return false;
    }
    PreSubclassWindow();
    return true;
}

bool CWnd::SubclassDlgItem(UINT id, CWnd* parent) {
    const CWnd* const item = parent->GetDlgItem(static_cast<int>(id));
    return item && SubclassWindow(item->m_hWnd);
}

// --- State ---------------------------------------------------------------------------------------------------------
DWORD CWnd::GetStyle() const {
    const Window* const window = Window::Find(m_hWnd);
    return window ? window->style : 0;
}

DWORD CWnd::GetExStyle() const {
    const Window* const window = Window::Find(m_hWnd);
    return window ? window->extendedStyle : 0;
}

bool CWnd::ModifyStyle(DWORD remove, DWORD add, UINT setPosFlags) {
    Window* const window = Window::Find(m_hWnd);
    return window && window->ChangeStyle(window->style, remove, add, setPosFlags);
}

void CWnd::SetWindowText(const CString& text) {
    SendMessage(WM_SETTEXT, 0, reinterpret_cast<LPARAM>(text.GetString()));
}

CString CWnd::GetWindowText() const {
    CString text;
    SendMessage(WM_GETTEXT, 0, reinterpret_cast<LPARAM>(&text));
    return text;
}

int CWnd::GetDlgCtrlID() const {
    const Window* const window = Window::Find(m_hWnd);
    return window ? window->id : 0;
}

int CWnd::SetDlgCtrlID(int id) {
    Window* const window = Window::Find(m_hWnd);
    return window ? std::exchange(window->id, id) : 0;
}

bool CWnd::ShowWindow(int command) {
    Window* const window = Window::Find(m_hWnd);
    if (!window) {
        return false;
    }
    const bool wasVisible = window->style & WS_VISIBLE;
    window->Show(command);
    return wasVisible;
}

bool CWnd::IsWindowVisible() const {
    const Window* const window = Window::Find(m_hWnd);
    return window && window->IsVisible();
}

bool CWnd::EnableWindow(bool enable) {
    Window* const window = Window::Find(m_hWnd);
    const bool wasDisabled = window && window->style & WS_DISABLED;
    if (window && wasDisabled == enable) {
        window->Enable(enable);
    }
    return wasDisabled;
}

bool CWnd::IsWindowEnabled() const {
    const Window* const window = Window::Find(m_hWnd);
    return window && !(window->style & WS_DISABLED);
}

bool CWnd::IsIconic() const {
    const Window* const window = Window::Find(m_hWnd);
    return window && window->widget && window->widget->isMinimized();
}

bool CWnd::IsZoomed() const {
    const Window* const window = Window::Find(m_hWnd);
    return window && window->widget && window->widget->isMaximized();
}

void CWnd::SetFont(const CFont* font, bool redraw) {
    SendMessage(WM_SETFONT, reinterpret_cast<WPARAM>(font), redraw);
}

CFont* CWnd::GetFont() const {
    return CFont::FromHandle(reinterpret_cast<HFONT>(SendMessage(WM_GETFONT)));
}

HICON LoadIconW(UINT id) {
    return Resources::FindPicture(Resources::Picture::Icon, id) ? reinterpret_cast<HICON>(UINT_PTR{id}) : nullptr;
}

void CWnd::SetIcon(HICON icon) {
    Window* const window = Window::Find(m_hWnd);
    if (window && window->widget) {
        window->ShowIcon(icon);
    }
}

// --- Place ---------------------------------------------------------------------------------------------------------
void CWnd::GetClientRect(RECT* rect) const {
    *rect = {};
    if (IsOwnThread(m_hWnd)) {
        if (const Window* const window = Window::Find(m_hWnd)) {
            *rect = window->ClientRect();
        }
    } else if (const auto pixels = PixelsOf(m_hWnd)) { // drawn by a worker
        const std::lock_guard lock(pixels->lock);
        *rect = CRect({}, pixels->client.Size());
    }
}

void CWnd::GetWindowRect(RECT* rect) const {
    const Window* const window = Window::Find(m_hWnd);
    *rect = window ? window->ScreenRect() : CRect();
}

namespace {
CPoint OriginOf(const CWnd* window) { // of no window: the screen
    const Window* const found = Window::Find(HandleOf(window));
    return found ? found->ClientOrigin() : CPoint();
}
} // namespace

void CWnd::MoveWindow(int x, int y, int width, int height, bool repaint) {
    SetWindowPos(nullptr, x, y, width, height, SWP_NOZORDER | SWP_NOACTIVATE | (repaint ? 0 : SWP_NOREDRAW));
}

bool CWnd::SetWindowPos(const CWnd* insertAfter, int x, int y, int width, int height, UINT flags) {
    Window* const window = Window::Find(m_hWnd);
    if (!window) {
        return false;
    }
    if (!(flags & SWP_NOZORDER)) {
        window->PlaceInOrder(HandleOf(insertAfter));
    }
    const CPoint corner = flags & SWP_NOMOVE ? window->rect.TopLeft() : CPoint(x, y);
    const CSize size = flags & SWP_NOSIZE ? window->rect.Size() : CSize(width, height);
    window->Place({corner, size}, flags);
    if (flags & SWP_SHOWWINDOW && IsWindow(m_hWnd)) {
        ShowWindow(flags & SWP_NOACTIVATE ? SW_SHOWNA : SW_SHOW);
    } else if (flags & SWP_HIDEWINDOW) {
        ShowWindow(SW_HIDE);
    }
    return true;
}

const CWnd CWnd::wndTop;
const CWnd CWnd::wndBottom(HWND_BOTTOM);
const CWnd CWnd::wndTopMost(HWND_TOPMOST);
const CWnd CWnd::wndNoTopMost(HWND_NOTOPMOST);

void CWnd::BringWindowToTop() {
    SetWindowPos(&wndTop, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
}

void CWnd::CenterWindow(const CWnd* over) {
    Window* const window = Window::Find(m_hWnd);
    if (!window || !window->widget) {
        return;
    }
    const Window* const around = over ? Window::Find(over->m_hWnd) : window->parent;
    const QRect available = window->widget->screen()->availableGeometry();
    const CRect screen({available.x(), available.y()}, CSize(available.width(), available.height()));
    const CRect outer = window->IsChild() && around     ? around->ClientRect()
                        : around && around->IsVisible() ? around->ScreenRect()
                                                        : screen;
    CSize size = window->rect.Size();
    if (window->style & WS_THICKFRAME && !window->IsChild()) { // one that can be sized fits on every screen
        const QSize room = GetRoomOnScreen(*window->widget);
        size = {std::min<int>(size.cx, room.width()), std::min<int>(size.cy, room.height())};
    }
    CPoint corner(outer.left + (outer.Width() - size.cx) / 2, outer.top + (outer.Height() - size.cy) / 2);
    if (!window->IsChild()) {
        corner.x = std::max(screen.left, std::min(corner.x, screen.right - size.cx));
        corner.y = std::max(screen.top, std::min(corner.y, screen.bottom - size.cy));
    }
    window->Place({corner, size});
}

void CWnd::ScreenToClient(POINT* point) const {
    *point = CPoint(*point) + -CSize(OriginOf(this) - CPoint());
}
void CWnd::ScreenToClient(RECT* rect) const {
    *rect = CRect(*rect) + -OriginOf(this);
}

void CWnd::MapWindowPoints(const CWnd* to, POINT* points, UINT count) const {
    const CSize distance = OriginOf(this) - OriginOf(to);
    std::for_each(points, points + count, [=](POINT& point) { point = CPoint(point) + distance; });
}
void CWnd::MapWindowPoints(const CWnd* to, RECT* rect) const {
    *rect = CRect(*rect) + (CPoint() + (OriginOf(this) - OriginOf(to)));
}

bool CWnd::GetWindowPlacement(WINDOWPLACEMENT* placement) const {
    const Window* const window = Window::Find(m_hWnd);
    if (!window || !window->widget) {
        return false;
    }
    const QRect normal = window->widget->normalGeometry();
    *placement = {};
    placement->showCmd = IsZoomed() ? SW_SHOWMAXIMIZED : IsIconic() ? SW_SHOWMINIMIZED : SW_SHOWNORMAL;
    placement->rcNormalPosition =
        normal.isValid() ? CRect({normal.x(), normal.y()}, CSize(normal.width(), normal.height())) : window->rect;
    return true;
}

// --- Relatives -----------------------------------------------------------------------------------------------------
CWnd* CWnd::GetParent() const {
    const Window* const window = Window::Find(m_hWnd);
    return window ? ObjectOf(window->parent) : nullptr;
}

CWnd* CWnd::SetParent(CWnd* parent) {
    CWnd* const before = GetParent();
    if (Window* window = Window::Find(m_hWnd)) {
        window->SetParent(Window::Find(HandleOf(parent)));
    }
    return before;
}

CWnd* CWnd::GetOwner() const {
    return IsWindow(m_owner) ? FromHandle(m_owner) : GetParent();
}

CWnd* CWnd::GetTopLevelParent() const {
    Window* const window = Window::Find(m_hWnd);
    return window ? ObjectOf(window->TopLevel()) : nullptr;
}

CWnd* CWnd::GetDlgItem(int id) const {
    const Window* const window = Window::Find(m_hWnd);
    if (!window) {
        return nullptr;
    }
    const auto found = std::ranges::find(window->children, id, &Window::id);
    return found == window->children.end() ? nullptr : (*found)->Object();
}

CWnd* CWnd::GetDescendantWindow(int id) const {
    if (CWnd* const child = GetDlgItem(id)) {
        return child;
    }
    for (const CWnd* child = GetTopWindow(); child; child = child->GetNextWindow()) {
        if (CWnd* const found = child->GetDescendantWindow(id)) {
            return found;
        }
    }
    return nullptr;
}

CWnd* CWnd::GetWindow(UINT relation) const {
    const Window* const window = Window::Find(m_hWnd);
    if (!window) {
        return nullptr;
    }
    if (relation == GW_CHILD) {
        return window->children.empty() ? nullptr : window->children.front()->Object();
    }
    if (relation == GW_OWNER) {
        return window->IsChild() ? nullptr : ObjectOf(window->parent);
    }
    if (!window->IsChild() || !window->parent) {
        return nullptr;
    }
    const std::vector<Window*>& order = window->parent->children;
    const auto self = std::ranges::find(order, window);
    switch (relation) {
    case GW_HWNDFIRST:
        return order.front()->Object();
    case GW_HWNDLAST:
        return order.back()->Object();
    case GW_HWNDNEXT:
        return self + 1 == order.end() ? nullptr : (*(self + 1))->Object();
    default:
        return self == order.begin() ? nullptr : (*(self - 1))->Object();
    }
}

bool CWnd::IsChild(const CWnd* other) const {
    const Window* const window = Window::Find(HandleOf(other));
    return window && other != this && window->IsInside(Window::Find(m_hWnd));
}

CWnd* CWnd::WindowFromPoint(POINT point) {
    return ObjectOf(Window::Around(QApplication::widgetAt(point.x, point.y)));
}

// --- Painting ------------------------------------------------------------------------------------------------------
void CWnd::Invalidate(bool erase) {
    InvalidateRect(nullptr, erase);
}

void CWnd::InvalidateRect(const RECT* rect, bool erase) {
    if (Window* window = Window::Find(m_hWnd)) {
        const CRect part = rect ? CRect(*rect) : window->ClientRect();
        window->Invalidate(QRect(part.left, part.top, part.Width(), part.Height()), erase);
    }
}

void CWnd::InvalidateRgn(const CRgn* region, bool erase) {
    if (!region) {
        return Invalidate(erase);
    }
    for (const CRect& rect : region->GetRects()) {
        InvalidateRect(&rect, erase);
    }
}

void CWnd::ValidateRect(const RECT* rect) {
    if (Window* window = Window::Find(m_hWnd)) {
        const CRect part = rect ? CRect(*rect) : window->ClientRect();
        window->update -= QRect(part.left, part.top, part.Width(), part.Height());
    }
}

void CWnd::UpdateWindow() {
    if (Window* window = Window::Find(m_hWnd)) {
        window->PaintNow();
        ShowNow();
    }
}

void CWnd::RedrawWindow(const RECT* rect, const CRgn* region, UINT flags) {
    Window* const window = Window::Find(m_hWnd);
    if (!window) {
        return;
    }
    const bool erase = flags & RDW_ERASE;
    if (flags & RDW_VALIDATE) {
        ValidateRect(rect);
    } else if (flags & RDW_INVALIDATE && flags & RDW_ALLCHILDREN && !rect && !region) {
        window->InvalidateAll();
    } else if (flags & RDW_INVALIDATE) {
        if (region) {
            InvalidateRgn(region, erase);
        } else {
            InvalidateRect(rect, erase);
        }
    }
    if (flags & RDW_FRAME) {
        window->InvalidateFrame();
    }
    if (flags & RDW_UPDATENOW) {
        UpdateWindow();
    }
}

bool CWnd::GetUpdateRect(RECT* rect) const {
    CRgn region;
    return GetUpdateRgn(&region), region.GetRgnBox(rect) != NULLREGION;
}

int CWnd::GetUpdateRgn(CRgn* region) const {
    const CRgn update(UpdateRectsOf(m_hWnd));
    return region->CopyRgn(&update);
}

namespace {
HWND lockedWindow = nullptr;
}

bool CWnd::LockWindowUpdate() {
    const Window* const window = Window::Find(m_hWnd);
    if (lockedWindow || !window || !window->widget) {
        return false;
    }
    window->widget->setUpdatesEnabled(false);
    lockedWindow = m_hWnd;
    return true;
}

void CWnd::UnlockWindowUpdate() {
    const Window* const window = Window::Find(std::exchange(lockedWindow, nullptr));
    if (window) {
        window->widget->setUpdatesEnabled(true);
    }
}

CDC* CWnd::GetDC() {
    return new CClientDC(this);
}
void CWnd::ReleaseDC(CDC* dc) {
    delete dc;
}

// --- Input ---------------------------------------------------------------------------------------------------------
CWnd* CWnd::SetCapture() {
    return FromHandle(::SetCapture(m_hWnd));
}
CWnd* CWnd::GetCapture() {
    return FromHandle(::GetCapture());
}
CWnd* CWnd::SetFocus() {
    return FromHandle(::SetFocus(m_hWnd));
}
CWnd* CWnd::GetFocus() {
    return FromHandle(::GetFocus());
}
CWnd* CWnd::GetActiveWindow() {
    return FromHandle(::GetActiveWindow());
}
void CWnd::SetActiveWindow() {
    if (Window* window = Window::Find(m_hWnd)) {
        ActivateWindow(*window->TopLevel());
    }
}

void CWnd::TrackMouseLeave() {
    if (GetHoveredWindow() != m_hWnd) {
        PostMessage(WM_MOUSELEAVE); // the pointer was quicker than its messages
    } else if (Window* window = Window::Find(m_hWnd)) {
        window->wantsMouseLeave = true;
    }
}
