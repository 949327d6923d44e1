#include "app/shell/MainFrame.h"

#include "app/shell/Ids.h"
#include "platform/common/AppRegistry.h"
#include "platform/uikit/MenuMgr.h"
#include "platform/uikit/Monitors.h"
#include "platform/windows/Document.h"
#include "platform/windows/Menu.h"
#include "platform/windows/WinApp.h"

#include <cstring>

IMPLEMENT_DYNCREATE(CMainFrame, OUIFrameWnd)

BEGIN_MESSAGE_MAP(CMainFrame, OUIFrameWnd)
ON_MESSAGE(WM_CREATE, OnCreate)
ON_MESSAGE(WM_DESTROY, OnDestroy)
ON_MESSAGE(WM_TIMER, OnTimer)
END_MESSAGE_MAP()

namespace {

constexpr char16_t PlacementValue[] = u"MainWindow";
constexpr char16_t BarState[] = u"Bar State";

const OCRegistry& Settings() {
    return *OCAppRegistry::Instance().GetRegistry(OCAppRegistry::User);
}

// Where the window was the last time, or an empty rectangle.
CRect LastPlace(int& showCommand) {
    std::vector<BYTE> stored;
    WINDOWPLACEMENT placement;
    if (!Settings().Get({}, PlacementValue, stored) || stored.size() != sizeof placement) {
        showCommand = SW_SHOWMAXIMIZED;
        return {};
    }
    std::memcpy(&placement, stored.data(), sizeof placement);
    showCommand = placement.showCmd == SW_SHOWMAXIMIZED ? SW_SHOWMAXIMIZED : SW_SHOWNORMAL;
    return placement.rcNormalPosition;
}

bool WantsDebugMenu() {
    const OCRegistry* const machine = OCAppRegistry::Instance().GetRegistry(OCAppRegistry::Machine);
    int wanted = 0;
    return (Settings().Get(u"Settings", u"Debug Menu", wanted) && wanted == 1) ||
           (machine->Get(u"Settings", u"Debug Menu", wanted) && wanted == 1) ||
           (machine->Get(u"Settings", u"Debug", wanted) && wanted == 1);
}

} // namespace

CMainFrame::CMainFrame() = default;
CMainFrame::~CMainFrame() {
    OUIMenuMgr::Instance().SetBitmapManager(nullptr);
}

bool CMainFrame::PreCreateWindow(CREATESTRUCTW& create) {
    const CRect place = LastPlace(AfxGetApp()->m_nCmdShow);
    if (!place.IsRectEmpty()) {
        create.x = place.left;
        create.y = place.top;
        create.cx = place.Width();
        create.cy = place.Height();
    }
    return OUIFrameWnd::PreCreateWindow(create);
}

int CMainFrame::OnCreate(CREATESTRUCTW* create) {
    AfxGetApp()->m_pMainWnd = this;
    m_statusBar.Create(this);
    EnableDocking(CBRS_ALIGN_ANY);
    m_toolBars.Define(this, m_pictures);
    m_toolBars2.Define(this, m_pictures);
    m_statusBar.AddButtons();
    m_toolBars.LoadState(BarState);
    OUIMenuMgr::Instance().SetBitmapManager(&m_pictures);
    if (!WantsDebugMenu()) {
        RemoveDebugMenu();
    }
    return OUIFrameWnd::OnCreate(create);
}

void CMainFrame::RemoveDebugMenu() {
    CMenu* const menu = ::GetMenu(m_hWnd);
    for (int i = 0; i < menu->GetMenuItemCount(); ++i) {
        if (menu->GetMenuString(static_cast<UINT>(i), MF_BYPOSITION) == u"DEBUG") {
            menu->DeleteMenu(static_cast<UINT>(i), MF_BYPOSITION);
            DrawMenuBar(m_hWnd);
            return;
        }
    }
}

void CMainFrame::OnDestroy() {
    WINDOWPLACEMENT placement;
    if (GetWindowPlacement(&placement)) {
        const auto* const bytes = reinterpret_cast<const BYTE*>(&placement);
        Settings().Set({}, PlacementValue, std::vector<BYTE>(bytes, bytes + sizeof placement));
    }
    m_toolBars.SaveState(BarState);
    OUIFrameWnd::OnDestroy();
}

void CMainFrame::OnUpdateFrameTitle(bool addToTitle) {
    CDocument* const document = GetActiveDocument();
    if (!addToTitle || !(GetStyle() & FWS_ADDTOTITLE)) {
        return;
    }
    SetWindowText(document ? document->GetTitle() + (document->IsModified() ? u" *" : u"") : m_strTitle);
}

// --- Bars
// --------------------------------------------------------------------------------------------------------------
OUIToolBar* CMainFrame::FindToolBar(UINT id) const {
    OUIToolBar* const bar = m_toolBars.ToolBarFromID(id);
    return bar ? bar : m_toolBars2.ToolBarFromID(id);
}
OUIToolBarButton* CMainFrame::FindToolBarButton(UINT command) const {
    OUIToolBarButton* const button = m_toolBars.GetToolBarButton(command);
    return button ? button : m_toolBars2.GetToolBarButton(command);
}
CRect CMainFrame::GetButtonScreenRect(UINT command) const {
    const OUIToolBarButton* const button = FindToolBarButton(command);
    CRect rect;
    if (button) {
        rect = button->GetItemRect();
        button->GetToolBar()->ClientToScreen(&rect);
    }
    return rect;
}

// --- Status bar ------------------------------------------------------------------------------------------------------
void CMainFrame::SetStatusText(const CString& text, int milliseconds) {
    if (!text.IsEmpty()) {
        KillTimer(TIMER_STATUS_TEXT);
        m_timedText = milliseconds > 0 && SetTimer(TIMER_STATUS_TEXT, static_cast<UINT>(milliseconds));
    }
    if (!text.IsEmpty() || !m_timedText) {
        SetMessageText(text);
    }
}

void CMainFrame::OnTimer(UINT_PTR id) {
    if (id != TIMER_STATUS_TEXT) {
        OUIFrameWnd::OnTimer(id);
        return;
    }
    KillTimer(id);
    m_timedText = false;
    SetMessageText({});
}
