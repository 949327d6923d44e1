#pragma once

// Short questions and messages. They run a loop of their own and return when the user has answered. Other threads may
// call them too: the box is then shown by the user-interface thread.

#include "platform/base/String.h"

inline constexpr int IDOK = 1;
inline constexpr int IDCANCEL = 2;
inline constexpr int IDABORT = 3;
inline constexpr int IDRETRY = 4;
inline constexpr int IDIGNORE = 5;
inline constexpr int IDYES = 6;
inline constexpr int IDNO = 7;
inline constexpr int IDCLOSE = 8;
inline constexpr int IDHELP = 9;

inline constexpr UINT MB_OK = 0x0000;
inline constexpr UINT MB_OKCANCEL = 0x0001;
inline constexpr UINT MB_YESNOCANCEL = 0x0003;
inline constexpr UINT MB_YESNO = 0x0004;
inline constexpr UINT MB_RETRYCANCEL = 0x0005;
inline constexpr UINT MB_ICONERROR = 0x0010;
inline constexpr UINT MB_ICONSTOP = 0x0010;
inline constexpr UINT MB_ICONQUESTION = 0x0020;
inline constexpr UINT MB_ICONWARNING = 0x0030;
inline constexpr UINT MB_ICONEXCLAMATION = 0x0030;
inline constexpr UINT MB_ICONINFORMATION = 0x0040;
inline constexpr UINT MB_DEFBUTTON2 = 0x0100;
inline constexpr UINT MB_DEFBUTTON3 = 0x0200;
inline constexpr UINT MB_HELP = 0x4000; // its button sends WM_HELP to the owner
inline constexpr UINT MB_SETFOREGROUND = 0x10000;

// Without an owner, the active window is it. Without a caption the program's name stands there.
int MessageBoxW(HWND owner, const CString& text, const CString& caption = {}, UINT style = MB_OK);

// The same without either.
int AfxMessageBox(const CString& text, UINT style = MB_OK);
int AfxMessageBox(UINT textId, UINT style = MB_OK);
