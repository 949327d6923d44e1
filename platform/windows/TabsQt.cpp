#include "platform/windows/ControlsQt.h"
#include "platform/windows/TabCtrl.h"

#include <QTabBar>

namespace {

constexpr UINT TCM_GETCURSEL = 0x130B;
constexpr UINT TCM_SETCURSEL = 0x130C;
constexpr UINT TCM_ADDITEM = 0x133E; // lParam its text

QWidget* MakeWidget(const CREATESTRUCTW&) {
    auto* const tabs = new QTabBar;
    tabs->setExpanding(false);
    tabs->setUsesScrollButtons(false);
    QObject::connect(tabs, &QTabBar::currentChanged, tabs, [tabs] { TellParent(tabs, 0); });
    return tabs;
}

LRESULT Answer(Window& window, UINT message, WPARAM wParam, LPARAM lParam) {
    auto& tabs = static_cast<QTabBar&>(*window.widget);
    switch (message) {
    case WM_GETDLGCODE:
        return DLGC_WANTARROWS;
    case TCM_GETCURSEL:
        return tabs.currentIndex();
    case TCM_SETCURSEL: {
        const QSignalBlocker quiet(tabs);
        return tabs.setCurrentIndex(static_cast<int>(wParam)), 0;
    }
    case TCM_ADDITEM: {
        const QSignalBlocker quiet(tabs);
        return tabs.addTab(TextAt(lParam));
    }
    }
    return DefaultControlMessage(window, message, wParam, lParam);
}

const bool added = (AddWindowClass({.name = u"SysTabControl32",
                                    .makeWidget = MakeWidget,
                                    .makeObject = []() -> CWnd* { return new CTabCtrl; },
                                    .answer = Answer}),
                    true);

} // namespace

IMPLEMENT_DYNAMIC(CTabCtrl, CWnd)

int CTabCtrl::AddItem(const CString& label) {
    return static_cast<int>(SendMessage(TCM_ADDITEM, 0, reinterpret_cast<LPARAM>(label.GetString())));
}
int CTabCtrl::GetCurSel() const {
    return static_cast<int>(SendMessage(TCM_GETCURSEL));
}
void CTabCtrl::SetCurSel(int index) {
    SendMessage(TCM_SETCURSEL, static_cast<WPARAM>(index));
}
