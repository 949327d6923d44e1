#include "ui/program/Notices.h"

#include "platform/base/File.h"
#include "platform/base/Path.h"
#include "platform/base/Translation.h"
#include "platform/common/FileName.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/WinApp.h"
#include "platform/windows/Wnd.h"

#include <utility>

void TellWhenReady(const CString& warning) {
    static CString waiting;
    constexpr UINT Soon = 200;
    if (waiting.IsEmpty()) {
        ::SetTimer(nullptr, 0, Soon, [](HWND, UINT, UINT_PTR timer, DWORD) {
            const CWnd* const window = AfxGetMainWnd();
            if (window && window->IsWindowVisible() && window->IsWindowEnabled()) {
                ::KillTimer(nullptr, timer);
                AfxMessageBox(std::exchange(waiting, {}), MB_ICONWARNING);
            }
        });
    }
    waiting += (waiting.IsEmpty() ? u"" : u"\n\n") + warning;
}

void TellOfDamage(const CString& what, const CString& setAside) {
    if (!setAside.IsEmpty()) {
        TellWhenReady(FormatTranslated(u"%s\nThe old file is kept as %s", what, setAside));
    }
}

CString SetAside(const CString& path) {
    CFileStatus status;
    if (!CFile::GetStatus(path, status) || status.m_size == 0) {
        return {};
    }
    OCFileName aside(path + u".damaged");
    aside.MakeUnique();
    return MoveFileW(path, aside) ? CString(aside) : CString();
}
