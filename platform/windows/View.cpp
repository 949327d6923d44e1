#include "platform/windows/View.h"

#include "platform/windows/DC.h"
#include "platform/windows/Document.h"
#include "platform/windows/FrameWnd.h"

IMPLEMENT_DYNAMIC(CView, CWnd)

BEGIN_MESSAGE_MAP(CView, CWnd)
ON_MESSAGE(WM_CREATE, OnCreate)
ON_MESSAGE(WM_DESTROY, OnDestroy)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_MOUSEACTIVATE, OnMouseActivate)
END_MESSAGE_MAP()

CView::~CView() {
    if (m_pDocument) {
        m_pDocument->RemoveView(this);
    }
}

CFrameWnd* CView::GetParentFrame() const {
    CWnd* window = GetParent();
    while (window && !dynamic_cast<CFrameWnd*>(window)) {
        window = window->GetParent();
    }
    return static_cast<CFrameWnd*>(window);
}

bool CView::PreCreateWindow(CREATESTRUCTW& create) {
    create.style |= WS_CLIPSIBLINGS;
    return true;
}

int CView::OnCreate(CREATESTRUCTW* create) {
    const auto* const context = static_cast<CCreateContext*>(create->lpCreateParams);
    if (context && context->m_pCurrentDoc) {
        context->m_pCurrentDoc->AddView(this);
    }
    return CWnd::OnCreate(create);
}

void CView::OnDestroy() {
    if (CFrameWnd* const frame = GetParentFrame(); frame && frame->GetActiveView() == this) {
        frame->SetActiveView(nullptr);
    }
    CWnd::OnDestroy();
}

void CView::OnPaint() {
    CPaintDC dc(this);
    OnDraw(&dc);
}

int CView::OnMouseActivate(CWnd* desktop, UINT hit, UINT message) {
    const int answer = CWnd::OnMouseActivate(desktop, hit, message);
    CFrameWnd* const frame = GetParentFrame();
    if (frame && answer != MA_NOACTIVATE) {
        frame->SetActiveView(this);
        if (const CWnd* const focus = GetFocus(); focus != this && !IsChild(focus)) {
            SetFocus();
        }
    }
    return answer;
}

void CView::OnUpdate(CView*, LPARAM, CObject*) {
    Invalidate();
}

void CView::OnActivateView(bool activate, CView*, CView*) {
    if (activate && GetTopLevelParent() == GetActiveWindow()) {
        SetFocus();
    }
}

bool CView::OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* info) {
    return CWnd::OnCmdMsg(id, code, extra, info) || (m_pDocument && m_pDocument->OnCmdMsg(id, code, extra, info));
}
