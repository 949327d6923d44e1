#include "platform/windows/FrameWnd.h"

#include "platform/windows/Accelerators.h"
#include "platform/windows/Document.h"
#include "platform/windows/Look.h"
#include "platform/windows/Menu.h"
#include "platform/windows/WinApp.h"

#include <utility>

IMPLEMENT_DYNCREATE(CFrameWnd, CWnd)
IMPLEMENT_DYNCREATE(CMiniFrameWnd, CFrameWnd)

BEGIN_MESSAGE_MAP(CFrameWnd, CWnd)
ON_MESSAGE(WM_CREATE, OnCreate)
ON_MESSAGE(WM_CLOSE, OnClose)
ON_MESSAGE(WM_NCDESTROY, OnNcDestroy)
ON_MESSAGE(WM_SIZE, OnSize)
ON_MESSAGE(WM_SETFOCUS, OnSetFocus)
ON_MESSAGE(WM_INITMENUPOPUP, OnInitMenuPopup)
ON_MESSAGE(WM_MENUSELECT, OnMenuSelect)
ON_MESSAGE(WM_DROPFILES, OnDropFiles)
ON_MESSAGE(WM_QUERYENDSESSION, OnQueryEndSession)
ON_MESSAGE(WM_ENDSESSION, OnEndSession)
END_MESSAGE_MAP()

namespace {

constexpr Resources::Text Texts[] = {{AFX_IDS_IDLEMESSAGE, u"Ready"}};
const Resources::Add addTexts(Texts);

} // namespace

CFrameWnd::CFrameWnd() = default;
CFrameWnd::~CFrameWnd() {
    DestroyAcceleratorTable(m_hAccelTable);
}

// --- Making --------------------------------------------------------------------------------------------------------
bool CFrameWnd::Create(const char16_t* className, const char16_t* title, DWORD style, const RECT& rect, CWnd* owner,
                       UINT menuId) {
    m_strTitle = title;
    return CreateFrame(className, style, rect, owner, menuId, nullptr);
}

bool CFrameWnd::LoadFrame(UINT resourceId, DWORD style, CWnd* owner, CCreateContext* context) {
    m_strTitle.LoadStringW(resourceId);
    m_strTitle = m_strTitle.SpanExcluding(u"\n");
    m_hAccelTable = LoadAccelerators(resourceId);
    const CString frameClass = AfxRegisterWndClass(CS_DBLCLKS, nullptr, nullptr, LoadIconW(resourceId));
    return CreateFrame(frameClass, style, {}, owner, resourceId, context);
}

bool CFrameWnd::CreateFrame(const char16_t* className, DWORD style, const CRect& rect, CWnd* owner, UINT menuId,
                            CCreateContext* context) {
    auto menu = std::make_unique<CMenu>();
    if (menu->LoadMenu(menuId)) {
        m_menu = std::move(menu);
    }
    const CSize screen(GetSystemMetrics(SM_CXFULLSCREEN), GetSystemMetrics(SM_CYFULLSCREEN));
    const CRect most(screen.cx / 8, screen.cy / 8, screen.cx * 7 / 8, screen.cy * 7 / 8);
    return CreateEx(0, className, m_strTitle, style, rect.IsRectEmpty() ? most : rect, owner, 0, context);
}

LRESULT CFrameWnd::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_CREATE && m_menu) { // its own handler may want to change the menu already
        SetMenu(m_hWnd, m_menu.get());
    }
    return CWnd::WindowProc(message, wParam, lParam);
}

int CFrameWnd::OnCreate(CREATESTRUCTW* create) {
    if (CWnd::OnCreate(create) == -1 || !OnCreateClient(create, static_cast<CCreateContext*>(create->lpCreateParams))) {
        return -1;
    }
    SetMessageText({});
    RecalcLayout();
    return 0;
}

bool CFrameWnd::OnCreateClient(CREATESTRUCTW*, CCreateContext* context) {
    return !context || !context->m_pNewViewClass || CreateView(context);
}

CWnd* CFrameWnd::CreateView(CCreateContext* context, UINT id) {
    auto* const view = dynamic_cast<CWnd*>(context->m_pNewViewClass->CreateObject());
    const DWORD style = WS_CHILD | WS_VISIBLE;
    return view && view->CreateEx(0, nullptr, nullptr, style, CRect(), this, id, context) ? view : nullptr;
}

// --- Ending --------------------------------------------------------------------------------------------------------
void CFrameWnd::OnClose() {
    CWinApp* const app = AfxGetApp();
    CDocument* const document = GetActiveDocument();
    const bool isMain = app && app->m_pMainWnd == this;
    if (isMain ? !app->SaveAllModified() : document && !document->SaveModified()) {
        return;
    }
    const HWND self = m_hWnd;
    if (isMain) {
        app->CloseAllDocuments();
    }
    if (IsWindow(self)) { // otherwise a document has taken this frame along
        DestroyWindow();
    }
}

void CFrameWnd::OnNcDestroy() {
    if (CWinApp* const app = AfxGetApp(); app && app->m_pMainWnd == this) {
        app->m_pMainWnd = nullptr;
        if (app->IsRunning()) { // while it starts, another may follow
            PostQuitMessage(0);
        }
    }
    CWnd::OnNcDestroy();
}

bool CFrameWnd::OnQueryEndSession() {
    return !AfxGetApp() || AfxGetApp()->SaveAllModified();
}
void CFrameWnd::OnEndSession(bool ending) {
    if (ending && AfxGetApp()) {
        AfxGetApp()->CloseAllDocuments();
    }
}

// --- Views ---------------------------------------------------------------------------------------------------------
CDocument* CFrameWnd::GetActiveDocument() {
    return m_activeView ? m_activeView->GetDocument() : nullptr;
}

void CFrameWnd::SetActiveView(CView* view) {
    CView* const before = m_activeView;
    if (view == before) {
        return;
    }
    m_activeView = nullptr; // nobody, while one of them is told
    if (before) {
        before->OnActivateView(false, view, before);
    }
    m_activeView = view;
    if (view) {
        view->OnActivateView(true, view, before);
    }
}

void CFrameWnd::OnSetFocus(CWnd* before) {
    CWnd::OnSetFocus(before);
    if (m_activeView) {
        m_activeView->SetFocus();
    }
}

void CFrameWnd::InitialUpdateFrame(CDocument* document, bool visible) {
    if (!m_activeView) {
        SetActiveView(dynamic_cast<CView*>(GetDescendantWindow(AFX_IDW_PANE_FIRST)));
    }
    if (document) {
        for (CView* view : std::vector(document->GetViews())) {
            view->OnInitialUpdate();
        }
    }
    if (visible) {
        const CWinApp* const app = AfxGetApp();
        ActivateFrame(app && app->m_pMainWnd == this && !IsWindowVisible() ? app->m_nCmdShow : -1);
    }
    OnUpdateFrameTitle(true);
}

void CFrameWnd::ActivateFrame(int showCommand) {
    if (showCommand == -1) {
        showCommand = IsIconic() ? SW_RESTORE : SW_SHOW;
    }
    ShowWindow(showCommand);
    if (showCommand != SW_HIDE && showCommand != SW_SHOWMINIMIZED) {
        BringWindowToTop();
        SetActiveWindow();
    }
}

// --- Layout --------------------------------------------------------------------------------------------------------
CRect RepositionBars(CWnd& window, CRect space, bool move) {
    for (CWnd* child = window.GetTopWindow(); child; child = child->GetNextWindow()) {
        const auto id = static_cast<UINT>(child->GetDlgCtrlID());
        if (id >= AFX_IDW_CONTROLBAR_FIRST && id <= AFX_IDW_CONTROLBAR_LAST && child->GetStyle() & WS_VISIBLE) {
            child->TakeSpace(space, move);
        }
    }
    return space;
}

void CFrameWnd::RecalcLayout(bool) {
    if (std::exchange(m_layingOut, true)) {
        return; // a bar that moves may ask for a new layout
    }
    CRect client;
    GetClientRect(&client);
    CRect free = RepositionBars(*this, client);
    free.DeflateRect(m_rectBorder.left, m_rectBorder.top, m_rectBorder.right, m_rectBorder.bottom);
    if (CWnd* const view = GetDlgItem(AFX_IDW_PANE_FIRST)) {
        view->MoveWindow(free);
    }
    m_layingOut = false;
}

void CFrameWnd::OnSize(UINT type, int width, int height) {
    CWnd::OnSize(type, width, height);
    if (type != SIZE_MINIMIZED) {
        RecalcLayout();
    }
}

// --- Texts ---------------------------------------------------------------------------------------------------------
void CFrameWnd::OnUpdateFrameTitle(bool addToTitle) {
    CDocument* const document = GetActiveDocument();
    CString title = m_strTitle;
    if (addToTitle && document && GetStyle() & FWS_ADDTOTITLE) {
        title = document->GetTitle() + (document->IsModified() ? u" * - " : u" - ") + m_strTitle;
    }
    SetWindowText(title);
}

void CFrameWnd::GetMessageString(UINT command, CString& prompt) const {
    prompt.LoadStringW(command);
    prompt = prompt.SpanExcluding(u"\n");
}

void CFrameWnd::SetMessageText(const CString& text) {
    if (CWnd* const bar = GetDlgItem(AFX_IDW_STATUS_BAR)) {
        CString idle;
        idle.LoadStringW(AFX_IDS_IDLEMESSAGE);
        bar->SetWindowText(text.IsEmpty() ? idle : text);
    }
}

// --- Commands ------------------------------------------------------------------------------------------------------
bool CFrameWnd::PreTranslateMessage(MSG* message) {
    return CWnd::PreTranslateMessage(message) ||
           (m_hAccelTable && TranslateAccelerator(m_hWnd, m_hAccelTable, message));
}

bool CFrameWnd::OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* info) {
    return (m_activeView && m_activeView->OnCmdMsg(id, code, extra, info)) || CWnd::OnCmdMsg(id, code, extra, info) ||
           (AfxGetApp() && AfxGetApp()->OnCmdMsg(id, code, extra, info));
}

void CFrameWnd::OnInitMenuPopup(CMenu* menu, UINT, bool) {
    UpdateMenuItems(menu, this);
}

LRESULT CFrameWnd::OnMenuSelect(WPARAM command, LPARAM) {
    CString prompt;
    GetMessageString(static_cast<UINT>(command), prompt);
    SetMessageText(prompt);
    return 0;
}

void CFrameWnd::OnDropFiles(const std::vector<CString>* files) {
    AfxGetApp()->OpenDocumentFile(files->front()); // one document is open at a time
}

// --- CMiniFrameWnd -------------------------------------------------------------------------------------------------
bool CMiniFrameWnd::PreCreateWindow(CREATESTRUCTW& create) {
    create.style |= WS_POPUP | WS_CAPTION | WS_SYSMENU;
    create.dwExStyle |= WS_EX_TOOLWINDOW;
    return true;
}
