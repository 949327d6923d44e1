#include "engine/playback/VideoPreviewWindow.h"

#include "engine/playback/VideoDevice.h"
#include "platform/windows/DC.h"

namespace OrvanAV {

BEGIN_MESSAGE_MAP(CVideoPreviewWindow, CWnd)
ON_MESSAGE(WM_CREATE, OnCreate)
ON_MESSAGE(WM_SHOWWINDOW, OnShowWindow)
ON_MESSAGE(WM_DESTROY, OnDestroy)
ON_MESSAGE(WM_ERASEBKGND, OnEraseBkgnd)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(CVideoWindowHandler::NewFrame, OnNewFrame)
END_MESSAGE_MAP()

void CVideoPreviewWindow::Init(CRenderEngine* engine, const CPreviewOptions& options) {
    CVideoPreviewHolder::Init(engine, options);
    SetUseBackBuffer(m_usesBackBuffer);
}

void CVideoPreviewWindow::SetUseBackBuffer(bool use) {
    m_usesBackBuffer = use;
    if (CVideoWindowHandler* const video = GetVideoWindowHandler()) {
        video->LeavePaintingTo(use || m_isDark ? m_hWnd : nullptr);
    }
}

void CVideoPreviewWindow::SetDark(bool isDark) {
    m_isDark = isDark;
    SetUseBackBuffer(m_usesBackBuffer);
    Invalidate();
}

LRESULT CVideoPreviewWindow::OnNewFrame(WPARAM, LPARAM) {
    if (!m_isDark) {
        RedrawWindow();
    }
    return 0;
}

void CVideoPreviewWindow::OnParentCreate(CWnd* parent, UINT id) {
    Create(AfxRegisterWndClass(CS_DBLCLKS), u"", WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | WS_CLIPCHILDREN, CRect(),
           parent, id);
}

CRect CVideoPreviewWindow::GetRect() const {
    CRect rect;
    GetWindowRect(&rect);
    if (const CWnd* const parent = GetParent()) {
        parent->ScreenToClient(&rect);
    }
    return rect;
}

int CVideoPreviewWindow::OnCreate(CREATESTRUCTW* create) {
    const int result = CWnd::OnCreate(create);
    if (result != -1) {
        SetDisplayWindow(m_hWnd);
    }
    return result;
}

void CVideoPreviewWindow::OnShowWindow(bool shown, UINT) {
    SetDisplayWindow(shown ? m_hWnd : nullptr);
}

void CVideoPreviewWindow::OnDestroy() {
    SetDisplayWindow(nullptr);
    CWnd::OnDestroy();
}

// While a new frame is being drawn nothing is painted here: the window stays invalid, and is asked again.
void CVideoPreviewWindow::OnPaint() {
    CVideoWindowHandler* const video = GetVideoWindowHandler();
    if (video && !TryEnterCriticalSection(video->GetDrawCS())) {
        return;
    }
    {
        CPaintDC dc(this);
        const CRect box = dc.m_ps.rcPaint;
        const CRect picture = video ? video->GetDrawRect() : CRect();
        if (m_isDark) {
            dc.FillSolidRect(&picture, RGB(0, 0, 0));
        } else if (video) {
            video->RepaintFrame(m_hWnd, &dc);
        }
        CWnd* const parent = GetParent();
        const auto* const brush = CBrush::FromHandle(reinterpret_cast<HBRUSH>(parent->SendMessage(
            WM_CTLCOLORDLG, reinterpret_cast<WPARAM>(dc.GetSafeHdc()), reinterpret_cast<LPARAM>(parent->m_hWnd))));
        for (const CRect& side :
             {CRect(box.left, box.top, box.right, picture.top), CRect(box.left, box.top, picture.left, box.bottom),
              CRect(box.left, picture.bottom, box.right, box.bottom),
              CRect(picture.right, box.top, box.right, box.bottom)}) {
            if (!side.IsRectEmpty()) {
                dc.FillRect(&side, brush);
            }
        }
        OnAddDC(&dc, box);
    }
    if (video) {
        LeaveCriticalSection(video->GetDrawCS());
    }
}

} // namespace OrvanAV
