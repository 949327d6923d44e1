#include "app/editors/effects/VstEditorFrame.h"

#include "platform/uikit/Monitors.h"
#include "platform/windows/Look.h"
#include "platform/windows/NativeWindow.h"
#include "platform/windows/WinApp.h"

namespace {

constexpr UINT_PTR IdleTimer = 1;
constexpr UINT IdleInterval = 40; // ms; many plug-ins draw only when they are called

} // namespace

BEGIN_MESSAGE_MAP(VstEditorFrame, CWnd)
ON_MESSAGE(WM_TIMER, OnTimer)
ON_MESSAGE(WM_CLOSE, OnClose)
END_MESSAGE_MAP()

VstEditorFrame::~VstEditorFrame() {
    Close();
}

bool VstEditorFrame::CanShow(const OrvanAV::CVstInstance& plugin) {
    return plugin.HasEditor() && GetNativeWindow(*AfxGetMainWnd()) != 0;
}

void VstEditorFrame::Open(OrvanAV::CVstInstance& plugin, const CString& title, CWnd* owner) {
    if (m_plugin) {
        BringWindowToTop();
        return;
    }
    // The desktop draws the caption of such a window: the plug-in fills ours from corner to corner.
    constexpr DWORD Style = WS_POPUP | WS_CLIPCHILDREN | WS_CAPTION | WS_SYSMENU;
    if (!CreateEx(WS_EX_DLGMODALFRAME, nullptr, title, Style, CRect(CPoint(300, 200), CSize(400, 300)), owner, 0)) {
        return;
    }
    m_plugin = &plugin;
    // Some know their size before they are open, some only then, and some ask for it.
    plugin.onEditorResized = [this](int width, int height) { FitTo({width, height}); };
    const auto fit = [&] {
        if (CRect rect; plugin.GetEditorRect(rect)) {
            FitTo(rect.Size());
        }
    };
    fit();
    ShowWindow(SW_SHOWNORMAL);
    UpdateWindow(); // the plug-in may take seconds to paint over it
    plugin.OpenEditor(GetNativeWindow(*this));
    KeepShortcuts(*this);
    fit();
    SetTimer(IdleTimer, IdleInterval);
}

void VstEditorFrame::FitTo(CSize size) {
    if (size.cx > 0 && size.cy > 0) {
        CRect window;
        GetWindowRect(&window);
        window = {window.TopLeft(), size};
        const int caption = GetSystemMetrics(SM_CYCAPTION); // it stays in reach, however high the plug-in is
        window.top -= caption;
        window = OUIMoveIntoMonitor(window);
        window.top += caption;
        MoveWindow(window);
    }
}

// Keys that the plug-in does not take play the film and undo, as everywhere.
bool VstEditorFrame::PreTranslateMessage(MSG* message) {
    return CWnd::PreTranslateMessage(message) || AfxGetMainWnd()->PreTranslateMessage(message);
}

void VstEditorFrame::OnTimer(UINT_PTR) {
    if (m_plugin) {
        m_plugin->Idle();
    }
}

// The plug-in takes its window away before ours goes.
void VstEditorFrame::Close() {
    if (const auto plugin = std::exchange(m_plugin, nullptr)) {
        KillTimer(IdleTimer);
        plugin->CloseEditor();
        plugin->onEditorResized = nullptr;
        DestroyWindow();
    }
}
