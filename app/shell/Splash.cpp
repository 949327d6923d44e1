#include "app/shell/Splash.h"

#include "app/shell/AboutDlg.h"
#include "platform/base/Messages.h"
#include "platform/base/Wait.h"

namespace {

constexpr UINT DialogId = 41510;
constexpr Resources::Dialog Dialogs[] = { // no place in the list of open windows
    {DialogId, u"Kestrava", WS_POPUP | WS_BORDER, 427, 204, {}, WS_EX_TOOLWINDOW}};
const Resources::Add addDialogs(Dialogs);

class SplashWnd : public AboutDlgBase {
public:
    explicit SplashWnd(const CString& message) : AboutDlgBase(DialogId), m_message(message) {
        if (Create(DialogId)) {
            ShowWindow(SW_SHOWNA);
            WaitUntilSeen();
            SetTimer(1, 50);
        }
    }
    ~SplashWnd() override { DestroyWindow(); }

private:
    CString GetMessage() const override { return m_message; }

    // The desktop takes a moment to show a window, and the work that follows handles no messages.
    void WaitUntilSeen() {
        constexpr DWORD Enough = 60; // milliseconds
        const DWORD start = GetTickCount();
        for (DWORD passed = 0; passed < Enough; passed = GetTickCount() - start) {
            MSG message;
            if (PeekMessage(&message, nullptr, 0, 0, PM_REMOVE)) {
                DispatchMessage(&message);
            } else {
                MsgWaitForMultipleObjects(0, nullptr, Enough - passed);
            }
        }
    }
    // Messages are handled again: somebody is asked something, which this must not cover.
    void OnTimer(UINT_PTR) { ShowWindow(SW_HIDE); }
    DECLARE_MESSAGE_MAP()

    const CString m_message;
};

BEGIN_MESSAGE_MAP(SplashWnd, AboutDlgBase)
ON_MESSAGE(WM_TIMER, OnTimer)
END_MESSAGE_MAP()

bool isSplashEnabled = false;
std::unique_ptr<SplashWnd> splash;

} // namespace

void EnableSplash(bool enable) {
    isSplashEnabled = enable;
    if (!enable) {
        splash.reset();
    }
}

void ShowSplash(const CString& message) {
    if (isSplashEnabled) {
        splash = std::make_unique<SplashWnd>(message);
    }
}
