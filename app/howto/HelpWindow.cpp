#include "app/howto/HelpWindow.h"

#include "app/howto/HowToPane.h"
#include "app/howto/Texts.h"
#include "platform/uikit/Monitors.h"
#include "platform/windows/Input.h"
#include "platform/windows/WinApp.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

namespace {

constexpr CSize WindowSize(600, 680);
constexpr int DistanceToEdge = 24;

// Without an owner: a dialog disables its owner and what belongs to that.
class HelpWindow final : public CWnd {
public:
    HelpWindow() {
        CreateEx(0, AfxRegisterWndClass(0), LoadResourceString(IDS_HELP_TITLE), WS_OVERLAPPEDWINDOW, GetFirstPlace(),
                 nullptr, 0);
        SetIcon(LoadIconW(IDR_MAINFRAME));
    }
    void Show(const CString& page, const CString& anchor) {
        m_pages.GetView().Show(page, anchor);
        ShowWindow(SW_SHOW);
        SetForegroundWindow();
    }

    bool PreTranslateMessage(MSG* message) override {
        if (message->message == WM_KEYDOWN && message->wParam == VK_ESCAPE) {
            return PostMessage(WM_CLOSE);
        }
        return CWnd::PreTranslateMessage(message);
    }
    void PostNcDestroy() override { delete this; }

private:
    // At the right, so that a dialog in the middle can still be read.
    static CRect GetFirstPlace() {
        CRect main;
        AfxGetMainWnd()->GetWindowRect(&main);
        const CPoint corner(main.right - DistanceToEdge, main.bottom - DistanceToEdge);
        return OUIMoveIntoMonitor({corner - WindowSize, WindowSize});
    }
    int OnCreate(CREATESTRUCTW* create) { return CWnd::OnCreate(create) == 0 && m_pages.Create(this, 100) ? 0 : -1; }
    void OnSize(UINT type, int width, int height) {
        CWnd::OnSize(type, width, height);
        m_pages.MoveWindow(0, 0, width, height);
    }
    void OnDestroy();
    DECLARE_MESSAGE_MAP()

    CHowToCtrl m_pages{u"help.htm"};
};

HelpWindow* opened = nullptr;

BEGIN_MESSAGE_MAP(HelpWindow, CWnd)
ON_MESSAGE(WM_CREATE, OnCreate)
ON_MESSAGE(WM_SIZE, OnSize)
ON_MESSAGE(WM_DESTROY, OnDestroy)
END_MESSAGE_MAP()

void HelpWindow::OnDestroy() {
    opened = nullptr;
    CWnd::OnDestroy();
}

} // namespace

void ShowHelpWindow(const CString& page, const CString& anchor) {
    if (!opened) {
        opened = new HelpWindow;
    }
    opened->Show(page, anchor);
}

void CloseHelpWindow() {
    if (opened) {
        opened->DestroyWindow();
    }
}
