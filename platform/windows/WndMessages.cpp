// How a window's object answers messages, passes on commands, and waits in a loop of its own.

#include "platform/base/Exceptions.h"
#include "platform/base/Thread.h"
#include "platform/windows/ControlMessages.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/WindowTable.h"

#include <algorithm>

namespace {

// The message that an object is handling, for Default().
struct HandledMessage {
    UINT message = WM_NULL;
    WPARAM wParam = 0;
    LPARAM lParam = 0;
};
thread_local HandledMessage handled;

bool AsksForColours(UINT message) {
    return message >= WM_CTLCOLORMSGBOX && message <= WM_CTLCOLORSTATIC;
}

// The control that a message to its parent is about, when it is asked first.
CWnd* ControlOf(const CWnd& parent, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_HSCROLL || message == WM_VSCROLL || AsksForColours(message)) {
        return CWnd::FromHandlePermanent(reinterpret_cast<HWND>(lParam));
    }
    const bool aboutItem = message == WM_DRAWITEM || message == WM_MEASUREITEM;
    return aboutItem ? parent.GetDlgItem(static_cast<int>(wParam)) : nullptr;
}

// Learns from the update handler whether a command may run.
class CommandTest final : public CCmdUI {
public:
    void Enable(bool on) override { m_enabled = on; }
    bool m_enabled = true;
};

// Shows the state of a command on a dialog's button.
class ControlUpdate final : public CCmdUI {
public:
    explicit ControlUpdate(CWnd& control) : m_control(control) { m_nID = static_cast<UINT>(control.GetDlgCtrlID()); }

    void Enable(bool on) override { m_control.EnableWindow(on); }
    void SetCheck(int check) override { m_control.SendMessage(BM_SETCHECK, static_cast<WPARAM>(check)); }
    void SetText(const char16_t* text) override { m_control.SetWindowText(text); }

private:
    CWnd& m_control;
};

void SendToChildren(HWND parent, UINT message, WPARAM wParam, LPARAM lParam, bool deep) {
    std::vector<HWND> children; // handlers may make and destroy some
    if (const Window* window = Window::Find(parent)) {
        std::ranges::transform(window->children, std::back_inserter(children), &Window::handle);
    }
    for (const HWND child : children) {
        SendMessage(child, message, wParam, lParam);
        if (deep) {
            SendToChildren(child, message, wParam, lParam, deep);
        }
    }
}

} // namespace

// What no handler has caught, such as the loss of a disk, ends its action, but not the program with the user's work.
static void ReportUncaught(CException* error, UINT message) {
    if (CString reason; message != WM_PAINT && error->GetErrorMessage(reason)) { // a box would have it painted again
        AfxMessageBox(reason, MB_ICONEXCLAMATION);
    }
    error->Delete();
}

LRESULT CallObject(CWnd& object, UINT message, WPARAM wParam, LPARAM lParam) {
    struct Restore {
        const HandledMessage before;
        ~Restore() { handled = before; }
    };
    const Restore restore{std::exchange(handled, {message, wParam, lParam})};
    try {
        return object.WindowProc(message, wParam, lParam);
    } catch (CException* const error) {
        ReportUncaught(error, message);
        return message == WM_CREATE ? -1 : 0; // a window that could not be set up is none
    }
}

LRESULT CWnd::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    LRESULT result = 0;
    if (message == WM_COMMAND && OnCommand(wParam, lParam)) {
        return TRUE;
    }
    if (message == WM_NOTIFY && OnNotify(wParam, lParam, &result)) {
        return result;
    }
    CWnd* const control = ControlOf(*this, message, wParam, lParam);
    if (control && control->OnChildNotify(message, wParam, lParam, &result)) {
        return result;
    }
    const MessageEntry* entry = FindMessage(message);
    if (!entry && AsksForColours(message)) {
        entry = FindMessage(WM_CTLCOLOR);
    }
    if (entry) {
        result = entry->call(*this, message, wParam, lParam);
    }
    const bool refused = message == WM_MOUSEWHEEL && !result; // its parents may have a use for it
    return entry && !refused ? result : DefWindowProc(message, wParam, lParam);
}

LRESULT CWnd::DefWindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    Window* const window = Window::Find(m_hWnd);
    return window ? window->Answer(message, wParam, lParam) : 0;
}

LRESULT CWnd::Default() {
    return DefWindowProc(handled.message, handled.wParam, handled.lParam);
}

bool CWnd::OnCommand(WPARAM wParam, LPARAM lParam) {
    const UINT id = LOWORD(wParam);
    const int code = HIWORD(wParam);
    LRESULT result = 0;
    if (!lParam) { // a menu item or a key
        CommandTest test;
        test.m_nID = id;
        OnCmdMsg(id, CN_UPDATE_COMMAND_UI, &test, nullptr);
        if (!test.m_enabled) {
            return true;
        }
    } else if (CWnd* control = FromHandlePermanent(reinterpret_cast<HWND>(lParam));
               control && control->OnChildNotify(WM_COMMAND, wParam, lParam, &result)) {
        return true;
    }
    return OnCmdMsg(id, code, nullptr, nullptr);
}

bool CWnd::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) {
    NotifyCall call = {reinterpret_cast<NMHDR*>(lParam), result};
    CWnd* const control = FromHandlePermanent(call.header->hwndFrom);
    if (control && control->OnChildNotify(WM_NOTIFY, wParam, lParam, result)) {
        return true;
    }
    return OnCmdMsg(static_cast<UINT>(call.header->idFrom), NotifyCode(call.header->code), &call, nullptr);
}

bool CWnd::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
    if (message == WM_COMMAND) {
        const MessageEntry* const entry = FindCommand(WM_REFLECT + WM_COMMAND, LOWORD(wParam), HIWORD(wParam));
        return entry && entry->call(*this, LOWORD(wParam), 0, 0);
    }
    if (message == WM_NOTIFY) {
        NotifyCall call = {reinterpret_cast<NMHDR*>(lParam), result};
        const auto id = static_cast<UINT>(call.header->idFrom);
        const MessageEntry* const entry = FindCommand(WM_REFLECT + WM_COMMAND, id, NotifyCode(call.header->code));
        return entry && entry->call(*this, id, 0, reinterpret_cast<LPARAM>(&call));
    }
    const MessageEntry* const entry = FindMessage(WM_REFLECT + message);
    return entry && (*result = entry->call(*this, message, wParam, lParam), true);
}

bool CWnd::WalkPreTranslateTree(MSG* message) {
    const HWND handle = message->hwnd;
    for (Window* window = Window::Find(handle); window; window = window->IsChild() ? window->parent : nullptr) {
        if (CWnd* object = window->AttachedObject(); object && object->PreTranslateMessage(message)) {
            return true;
        }
        if (!IsWindow(handle)) {
            return true; // a handler destroyed it
        }
    }
    return false;
}

// --- Messages and timers -------------------------------------------------------------------------------------------
LRESULT CWnd::SendMessage(UINT message, WPARAM wParam, LPARAM lParam) const {
    return ::SendMessage(m_hWnd, message, wParam, lParam);
}
bool CWnd::PostMessage(UINT message, WPARAM wParam, LPARAM lParam) const {
    return ::PostMessage(m_hWnd, message, wParam, lParam);
}
LRESULT CWnd::SendDlgItemMessage(int id, UINT message, WPARAM wParam, LPARAM lParam) const {
    const CWnd* const item = GetDlgItem(id);
    return item ? item->SendMessage(message, wParam, lParam) : 0;
}

void CWnd::SendMessageToDescendants(UINT message, WPARAM wParam, LPARAM lParam, bool deep) const {
    SendToChildren(m_hWnd, message, wParam, lParam, deep);
}

UINT_PTR CWnd::SetTimer(UINT_PTR id, UINT milliseconds, TimerProcedure procedure) {
    return ::SetTimer(m_hWnd, id, milliseconds, procedure);
}
bool CWnd::KillTimer(UINT_PTR id) {
    return ::KillTimer(m_hWnd, id);
}

// --- Dialog items --------------------------------------------------------------------------------------------------
void CWnd::SetDlgItemText(int id, const CString& text) {
    SendDlgItemMessage(id, WM_SETTEXT, 0, reinterpret_cast<LPARAM>(text.GetString()));
}

CString CWnd::GetDlgItemText(int id) const {
    const CWnd* const item = GetDlgItem(id);
    return item ? item->GetWindowText() : CString();
}

void CWnd::SetDlgItemInt(int id, int value) {
    CString text;
    text.Format(u"%d", value);
    SetDlgItemText(id, text);
}

int CWnd::GetDlgItemInt(int id) const {
    return _wtoi(GetDlgItemText(id));
}

void CWnd::CheckDlgButton(int id, int check) {
    SendDlgItemMessage(id, BM_SETCHECK, static_cast<WPARAM>(check));
}

int CWnd::IsDlgButtonChecked(int id) const {
    return static_cast<int>(SendDlgItemMessage(id, BM_GETCHECK));
}

void CWnd::CheckRadioButton(int first, int last, int checked) {
    for (int id = first; id <= last; ++id) {
        CheckDlgButton(id, id == checked);
    }
}

void CWnd::UpdateDialogControls(CCmdTarget* target, bool disableWithoutHandler) {
    constexpr LRESULT PushButton = DLGC_DEFPUSHBUTTON | DLGC_UNDEFPUSHBUTTON;
    for (CWnd* control = GetTopWindow(); control; control = control->GetNextWindow()) {
        ControlUpdate update(*control);
        update.DoUpdate(target, disableWithoutHandler && control->SendMessage(WM_GETDLGCODE) & PushButton);
    }
}

// --- Modal loop ----------------------------------------------------------------------------------------------------
namespace {

bool IsIdleMessage(MSG& message) {
    CWinThread* const thread = AfxGetThread();
    return thread ? thread->IsIdleMessage(&message) : message.message != WM_PAINT;
}

} // namespace

bool PumpMessage(MSG& message) {
    if (!GetMessage(&message, nullptr, 0, 0)) {
        PostQuitMessage(static_cast<int>(message.wParam)); // meant for the loop further out
        return false;
    }
    if (!(AfxGetThread() ? AfxPreTranslateMessage(&message) : CWnd::WalkPreTranslateTree(&message))) {
        TranslateMessage(&message);
        DispatchMessage(&message);
    }
    return true;
}

int CWnd::RunModalLoop(DWORD flags) {
    const HWND self = m_hWnd;
    bool show = flags & MLF_SHOWONIDLE && !(GetStyle() & WS_VISIBLE);
    m_modal = true;
    m_modalResult = -1;
    LONG idleCount = 0; // -1: nothing to do before the next message
    while (IsWindow(self) && m_modal) {
        MSG message;
        if (idleCount >= 0 && !PeekMessage(&message, nullptr, 0, 0, PM_NOREMOVE)) {
            if (std::exchange(show, false)) {
                ShowWindow(SW_SHOWNORMAL);
                UpdateWindow();
            }
            const bool more = !(flags & MLF_NOKICKIDLE) && SendMessage(WM_KICKIDLE, 0, idleCount) != 0;
            idleCount = more ? idleCount + 1 : -1;
            continue;
        }
        if (!PumpMessage(message)) {
            return -1;
        }
        if (IsIdleMessage(message)) {
            idleCount = 0;
        }
    }
    return IsWindow(self) ? m_modalResult : -1;
}

void CWnd::EndModalLoop(int result) {
    m_modalResult = result;
    m_modal = false;
    PostMessage(WM_NULL); // the loop may be waiting
}
