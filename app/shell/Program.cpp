#include "app/shell/Program.h"

#include "platform/windows/DC.h"
#include "platform/windows/Look.h"
#include "platform/windows/WindowSystem.h"
#include "platform/windows/Wnd.h"

namespace {

class MainWindow : public CWnd {
protected:
    void OnPaint() {
        CPaintDC dc(this);
        CRect area;
        GetClientRect(&area);
        dc.FillSolidRect(&area, GetSysColor(COLOR_BTNFACE));
    }
    void OnDestroy() { PostQuitMessage(0); }

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(MainWindow, CWnd)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_DESTROY, OnDestroy)
END_MESSAGE_MAP()

} // namespace

int RunKestrava(int argc, char** argv) {
    const WindowSystem system(argc, argv);
    MainWindow window;
    window.CreateEx(0, AfxRegisterWndClass(CS_HREDRAW | CS_VREDRAW), u"Kestrava", WS_OVERLAPPEDWINDOW | WS_VISIBLE,
                    CRect(100, 60, 1124, 760), nullptr, 0);
    MSG message;
    while (PumpMessage(message)) {
    }
    return static_cast<int>(message.wParam);
}
