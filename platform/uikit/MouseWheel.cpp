#include "platform/uikit/MouseWheel.h"

#include "platform/windows/Wnd.h"

#include <utility>

int GetWheelSteps(int delta, int perNotch) {
    static int lastPerNotch = 0, rest = 0;
    if (std::exchange(lastPerNotch, perNotch) != perNotch) {
        rest = 0; // of something else
    }
    rest += delta * perNotch;
    const int steps = rest / WHEEL_DELTA;
    rest %= WHEEL_DELTA;
    return steps;
}

OUIMouseWheel& OUIMouseWheel::Instance() {
    static OUIMouseWheel router;
    return router;
}

bool OUIMouseWheel::HandleMessage(UINT keys, SHORT delta, int x, int y) {
    CWnd* const window = CWnd::WindowFromPoint({x, y});
    if (m_handling || !window) { // it came back: nobody wanted it
        return false;
    }
    m_handling = true;
    const LRESULT answer =
        window->SendMessage(WM_MOUSEWHEEL, MakeLong(static_cast<int>(keys), delta), MakeLParam(x, y));
    m_handling = false;
    return answer != 0;
}
