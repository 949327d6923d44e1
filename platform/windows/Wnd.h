#pragma once

// CWnd: a window and the object that answers its messages. All of it belongs to the thread that made the window, which
// for everything that can be seen is the user-interface thread; other threads only send and post messages.
// A child's place counts from its parent's client area, a top-level window's from the screen. The frame that the
// desktop draws around a top-level window is no part of it.

#include "platform/base/CmdTarget.h"
#include "platform/base/Messages.h"
#include "platform/base/Rect.h"
#include "platform/base/String.h"
#include "platform/base/WindowMessages.h"
#include "platform/windows/MessageParameters.h"
#include "platform/windows/WindowStyles.h"

#include <vector>

class CBrush;
class CDC;
class CFont;
class CMenu;
class CRgn;
class CScrollBar;
class CWnd;

struct CREATESTRUCTW {
    void* lpCreateParams = nullptr;
    HMENU hMenu = nullptr; // of a child: its id
    HWND hwndParent = nullptr;
    int cy = 0, cx = 0, y = 0, x = 0;
    DWORD style = 0;
    CString lpszName;
    CString lpszClass;
    DWORD dwExStyle = 0;
};
using CREATESTRUCT = CREATESTRUCTW;
using LPCREATESTRUCT = CREATESTRUCTW*;

struct MINMAXINFO {
    POINT ptReserved, ptMaxSize, ptMaxPosition, ptMinTrackSize, ptMaxTrackSize;
};

struct WINDOWPOS {
    HWND hwnd = nullptr, hwndInsertAfter = nullptr;
    int x = 0, y = 0, cx = 0, cy = 0;
    UINT flags = 0;
};

struct NCCALCSIZE_PARAMS {
    RECT rgrc[3]; // in: the window; out: its client area, in the same coordinates
    WINDOWPOS* lppos = nullptr;
};

// A window class for CWnd::Create. The cursor (or else the arrow) is shown unless WM_SETCURSOR is answered; the brush
// fills what WM_ERASEBKGND leaves to the class. Equal arguments answer the same name.
CString AfxRegisterWndClass(UINT classStyle, HCURSOR cursor = nullptr, HBRUSH background = nullptr,
                            HICON icon = nullptr);
// The same under a name of one's own.
void RegisterWindowClass(const CString& name, UINT classStyle, HCURSOR cursor = nullptr, HBRUSH background = nullptr,
                         HICON icon = nullptr);

HICON LoadIconW(UINT id); // null when there is none

class CWnd : public CCmdTarget {
    DECLARE_DYNCREATE(CWnd)
public:
    CWnd() = default;
    ~CWnd() override; // destroys the window, if there still is one
    CWnd(const CWnd&) = delete;
    CWnd& operator=(const CWnd&) = delete;

    HWND m_hWnd = nullptr;
    HWND GetSafeHwnd() const { return m_hWnd; }

    // --- Making and ending ---
    // False when WM_CREATE was answered with -1. Without a class: a plain window that gets double clicks.
    bool Create(const char16_t* className, const char16_t* name, DWORD style, const RECT& rect, CWnd* parent, UINT id);
    bool CreateEx(DWORD extendedStyle, const char16_t* className, const char16_t* name, DWORD style, const RECT& rect,
                  CWnd* parentOrOwner, UINT id, void* parameter = nullptr);
    virtual bool DestroyWindow();

    // The object of a window. A window without one gets a plain object of its kind, which lives as long as the window.
    static CWnd* FromHandle(HWND window);
    static CWnd* FromHandlePermanent(HWND window); // null instead of a plain object
    bool Attach(HWND window);
    HWND Detach();
    // Takes over a control: what this object leaves goes to the control as before.
    bool SubclassWindow(HWND window);
    bool SubclassDlgItem(UINT id, CWnd* parent);

    // --- State ---
    DWORD GetStyle() const;
    DWORD GetExStyle() const;
    bool ModifyStyle(DWORD remove, DWORD add, UINT setPosFlags = 0); // true when something changed
    void SetWindowText(const CString& text);
    CString GetWindowText() const;
    void GetWindowText(CString& text) const { text = GetWindowText(); }
    int GetDlgCtrlID() const;
    int SetDlgCtrlID(int id);          // answers the old one
    bool ShowWindow(int command);      // SW_; was it visible before?
    bool IsWindowVisible() const;      // with all its parents
    bool EnableWindow(bool on = true); // was it disabled before?
    bool IsWindowEnabled() const;
    bool IsIconic() const;
    bool IsZoomed() const;
    void SetFont(const CFont* font, bool redraw = true);
    CFont* GetFont() const;
    void SetIcon(HICON icon);

    // --- Place ---
    void GetClientRect(RECT* rect) const; // any thread, for a window that is drawn
    void GetWindowRect(RECT* rect) const; // on the screen
    void MoveWindow(int x, int y, int width, int height, bool repaint = true);
    void MoveWindow(const RECT& rect, bool repaint = true) {
        MoveWindow(rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top, repaint);
    }
    bool SetWindowPos(const CWnd* insertAfter, int x, int y, int width, int height, UINT flags);
    static const CWnd wndTop, wndBottom, wndTopMost, wndNoTopMost; // places in the order, for SetWindowPos
    void BringWindowToTop();
    void CenterWindow(const CWnd* over = nullptr); // or over its parent or owner
    void ClientToScreen(POINT* point) const { MapWindowPoints(nullptr, point, 1); }
    void ClientToScreen(RECT* rect) const { MapWindowPoints(nullptr, rect); }
    void ScreenToClient(POINT* point) const;
    void ScreenToClient(RECT* rect) const;
    void MapWindowPoints(const CWnd* to, POINT* points, UINT count) const; // to null: the screen
    void MapWindowPoints(const CWnd* to, RECT* rect) const;
    bool GetWindowPlacement(WINDOWPLACEMENT* placement) const;

    // --- Relatives ---
    CWnd* GetParent() const; // of a top-level window: its owner
    CWnd* SetParent(CWnd* parent);
    CWnd* GetOwner() const; // who hears of its notifications: the parent unless set
    void SetOwner(CWnd* owner) { m_owner = owner ? owner->m_hWnd : nullptr; }
    CWnd* GetTopLevelParent() const; // the top-level window that it is in
    CWnd* GetDlgItem(int id) const;
    CWnd* GetDescendantWindow(int id) const;
    CWnd* GetWindow(UINT relation) const; // GW_
    CWnd* GetTopWindow() const { return GetWindow(GW_CHILD); }
    CWnd* GetNextWindow(UINT relation = GW_HWNDNEXT) const { return GetWindow(relation); }
    bool IsChild(const CWnd* window) const;    // at any depth
    static CWnd* WindowFromPoint(POINT point); // any window of the program, or null

    // --- Painting ---
    void Invalidate(bool erase = true);
    void InvalidateRect(const RECT* rect, bool erase = true);
    void InvalidateRgn(const CRgn* region, bool erase = true);
    void ValidateRect(const RECT* rect);
    void UpdateWindow(); // paints now, inside the call
    void RedrawWindow(const RECT* rect = nullptr, const CRgn* region = nullptr,
                      UINT flags = RDW_INVALIDATE | RDW_UPDATENOW | RDW_ERASE);
    bool GetUpdateRect(RECT* rect) const; // around what WM_PAINT will paint; false: nothing
    int GetUpdateRgn(CRgn* region) const; // NULLREGION, SIMPLEREGION or COMPLEXREGION
    bool LockWindowUpdate();              // what is drawn stays hidden until UnlockWindowUpdate; one window at a time
    static void UnlockWindowUpdate();
    CDC* GetDC();
    void ReleaseDC(CDC* dc);

    // --- Input ---
    CWnd* SetCapture();
    static CWnd* GetCapture();
    CWnd* SetFocus(); // answers who had it
    static CWnd* GetFocus();
    static CWnd* GetActiveWindow(); // a top-level one of the program, or null
    void SetActiveWindow();
    void SetForegroundWindow() { SetActiveWindow(); }
    void TrackMouseLeave(); // one WM_MOUSELEAVE, when the pointer has left

    // --- Messages and timers ---
    LRESULT SendMessage(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const;
    bool PostMessage(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const;
    LRESULT SendDlgItemMessage(int id, UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const;
    void SendMessageToDescendants(UINT message, WPARAM wParam = 0, LPARAM lParam = 0, bool deep = true) const;
    UINT_PTR SetTimer(UINT_PTR id, UINT milliseconds, TimerProcedure procedure = nullptr);
    bool KillTimer(UINT_PTR id);

    // --- Dialog items ---
    void SetDlgItemText(int id, const CString& text);
    CString GetDlgItemText(int id) const;
    void SetDlgItemInt(int id, int value);
    int GetDlgItemInt(int id) const;
    void CheckDlgButton(int id, int check); // 0, 1, or 2: in between
    int IsDlgButtonChecked(int id) const;
    void CheckRadioButton(int first, int last, int checked);
    // Enables and checks the buttons by their update handlers.
    void UpdateDialogControls(CCmdTarget* target, bool disableWithoutHandler);

    // --- Modal loop ---
    int RunModalLoop(DWORD flags = 0); // MLF_; until EndModalLoop, whose result it answers
    virtual void EndModalLoop(int result);
    bool ContinueModal() const { return m_modal; }

    // --- What a class may replace ---
    virtual bool PreCreateWindow(CREATESTRUCTW&) { return true; } // false: no window is made
    virtual void PreSubclassWindow() {}
    virtual bool PreTranslateMessage(MSG*) { return false; } // true: consumed
    virtual void PostNcDestroy() {}                          // the last call: the object may delete itself
    virtual LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam);
    virtual LRESULT DefWindowProc(UINT message, WPARAM wParam, LPARAM lParam);
    virtual bool OnCommand(WPARAM wParam, LPARAM lParam); // true: handled
    virtual bool OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result);
    // What this control's parent got about it: a command, a notification, a scroll message, a question for colours.
    // True: answered, the parent's own handler is not asked. Asks the handlers entered with WM_REFLECT added.
    virtual bool OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result);
    // Bars take their space from the free rectangle of a frame, and move there when asked to.
    virtual void TakeSpace(CRect& /*free*/, bool /*move*/) {}

    // Asks the window's object, then those of its parents up to the top-level window.
    static bool WalkPreTranslateTree(MSG* message);

protected:
    LRESULT Default(); // what would happen to the current message without this object

    // The handlers that a derived class's handler calls to go on as usual.
    int OnCreate(CREATESTRUCTW*) { return static_cast<int>(Default()); }
    void OnDestroy() { Default(); }
    void OnNcDestroy();
    void OnClose() { Default(); }
    void OnMove(int, int) { Default(); }
    void OnSize(UINT, int, int) { Default(); }
    void OnEnterSizeMove() { Default(); }
    void OnExitSizeMove() { Default(); }
    void OnGetMinMaxInfo(MINMAXINFO*) { Default(); }
    void OnShowWindow(bool, UINT) { Default(); }
    void OnEnable(bool) { Default(); }
    void OnPaint() { Default(); }
    bool OnEraseBkgnd(CDC*) { return Default() != 0; }
    bool OnSetCursor(CWnd*, UINT, UINT) { return Default() != 0; }
    void OnContextMenu(CWnd*, CPoint) { Default(); }
    void OnCaptureChanged(CWnd*) { Default(); }
    int OnMouseActivate(CWnd*, UINT, UINT) { return static_cast<int>(Default()); }
    void OnMouseMove(UINT, CPoint) { Default(); }
    void OnMouseLeave() { Default(); }
    bool OnMouseWheel(UINT, SHORT, CPoint) { return Default() != 0; }
    void OnLButtonDown(UINT, CPoint) { Default(); }
    void OnLButtonUp(UINT, CPoint) { Default(); }
    void OnLButtonDblClk(UINT, CPoint) { Default(); }
    void OnRButtonDown(UINT, CPoint) { Default(); }
    void OnRButtonUp(UINT, CPoint) { Default(); }
    void OnRButtonDblClk(UINT, CPoint) { Default(); }
    void OnMButtonDown(UINT, CPoint) { Default(); }
    void OnMButtonUp(UINT, CPoint) { Default(); }
    void OnMButtonDblClk(UINT, CPoint) { Default(); }
    void OnKeyDown(UINT, UINT, UINT) { Default(); }
    void OnKeyUp(UINT, UINT, UINT) { Default(); }
    void OnChar(UINT, UINT, UINT) { Default(); }
    void OnSysKeyDown(UINT, UINT, UINT) { Default(); }
    void OnSysKeyUp(UINT, UINT, UINT) { Default(); }
    void OnSetFocus(CWnd*) { Default(); }
    void OnKillFocus(CWnd*) { Default(); }
    void OnTimer(UINT_PTR) { Default(); }
    void OnSysCommand(UINT, LPARAM) { Default(); }
    void OnHScroll(UINT, UINT, CScrollBar*) { Default(); }
    void OnVScroll(UINT, UINT, CScrollBar*) { Default(); }
    HBRUSH OnCtlColor(CDC*, CWnd*, UINT) { return reinterpret_cast<HBRUSH>(Default()); }
    void OnActivate(UINT, CWnd*, bool) { Default(); }
    void OnActivateApp(bool, DWORD) { Default(); }
    void OnInitMenuPopup(CMenu*, UINT, bool) { Default(); }
    void OnDropFiles(const std::vector<CString>*) { Default(); }
    bool OnDeviceChange(UINT, DWORD_PTR) { return Default() != 0; }
    bool OnQueryEndSession() { return Default() != 0; }
    void OnEndSession(bool) { Default(); }
    void OnNcCalcSize(bool, NCCALCSIZE_PARAMS*) { Default(); }
    void OnNcPaint() { Default(); }
    LRESULT OnNcHitTest(CPoint) { return Default(); }
    void OnNcLButtonDown(UINT, CPoint) { Default(); }
    void OnNcLButtonDblClk(UINT, CPoint) { Default(); }
    void OnNcRButtonUp(UINT, CPoint) { Default(); }

    DECLARE_MESSAGE_MAP()

private:
    explicit CWnd(HWND place) : m_hWnd(place) {} // see wndTop

    HWND m_owner = nullptr;
    bool m_modal = false;
    int m_modalResult = 0;
};

// Grows a client area to the window around it, as far as windows of these styles draw their own frame.
void AdjustWindowRectEx(RECT* rect, DWORD style, bool menu, DWORD extendedStyle);

void ReleaseCapture(); // the window that had it gets WM_CAPTURECHANGED

// One round of a message loop: waits for a message, offers it to PreTranslateMessage, and dispatches it. False for
// WM_QUIT, which is posted again for the loop further out.
bool PumpMessage(MSG& message);
