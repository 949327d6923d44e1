#include "platform/windows/Wnd.h"

IMPLEMENT_DYNCREATE(CWnd, CCmdTarget)

BEGIN_MESSAGE_MAP(CWnd, CCmdTarget)
ON_MESSAGE(WM_NCDESTROY, OnNcDestroy)
END_MESSAGE_MAP()

CWnd::~CWnd() {
    if (m_hWnd) {
        CWnd::DestroyWindow();
    }
}

bool CWnd::Create(const char16_t* className, const char16_t* name, DWORD style, const RECT& rect, CWnd* parent,
                  UINT id) {
    return CreateEx(0, className, name, style | WS_CHILD, rect, parent, id);
}

bool CWnd::DestroyWindow() {
    return false;
}

LRESULT CWnd::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    return DefWindowProc(message, wParam, lParam);
}

LRESULT CWnd::DefWindowProc(UINT, WPARAM, LPARAM) {
    return 0;
}

void CWnd::OnNcDestroy() {
    m_hWnd = nullptr;
    PostNcDestroy();
}

bool CWnd::OnCommand(WPARAM wParam, LPARAM) {
    return OnCmdMsg(LOWORD(wParam), HIWORD(wParam), nullptr, nullptr);
}

bool CWnd::OnNotify(WPARAM, LPARAM lParam, LRESULT* result) {
    NotifyCall call = {reinterpret_cast<NMHDR*>(lParam), result};
    return OnCmdMsg(static_cast<UINT>(call.header->idFrom), NotifyCode(call.header->code), &call, nullptr);
}

bool CWnd::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
    const MessageEntry* const entry = FindMessage(WM_REFLECT + message);
    return entry && (*result = entry->call(*this, WM_REFLECT + message, wParam, lParam), true);
}

void CWnd::EndModalLoop(int result) {
    m_modalResult = result;
    m_modal = false;
}
