#include "app/panes/Pane.h"

#include "app/panes/PaneManager.h"
#include "app/shell/MainFrame.h"
#include "app/shell/Shell.h"
#include "platform/uikit/MemoryDC.h"
#include "platform/uikit/Util.h"
#include "platform/windows/Input.h"
#include "platform/windows/Look.h"
#include "platform/windows/Picture.h"

// --- Pane ------------------------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(Pane, CWnd)
ON_MESSAGE(WM_ERASEBKGND, OnEraseBkgnd)
ON_MESSAGE(WM_CTLCOLORBTN, OnCtlColor)
ON_MESSAGE(WM_CTLCOLORSTATIC, OnCtlColor)
END_MESSAGE_MAP()

Pane::Pane(CMainFrame* frame, int id, UINT titleId)
    : CHintObjectNotify(frame), m_id(id), m_title(LoadResourceString(titleId)) {}

bool Pane::CreatePaneWindow(CWnd* parent) {
    const CString windowClass = AfxRegisterWndClass(CS_HREDRAW | CS_VREDRAW | CS_DBLCLKS);
    const DWORD style = WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | WS_CLIPCHILDREN;
    return Create(windowClass, m_title, style, CRect(), parent, static_cast<UINT>(m_id));
}

CMainFrame& Pane::GetMainWindow() const {
    return static_cast<CMainFrame&>(*GetFrame());
}

HBRUSH Pane::OnCtlColor(CDC* dc, CWnd* control, UINT type) {
    const HBRUSH brush = PaneCtlColor(dc, type);
    return brush ? brush : CWnd::OnCtlColor(dc, control, type);
}

HBRUSH PaneCtlColor(CDC* dc, UINT type) {
    if (type == CTLCOLOR_EDIT || type == CTLCOLOR_LISTBOX || type == CTLCOLOR_SCROLLBAR) {
        return nullptr;
    }
    dc->SetBkColor(GetSysColor(COLOR_3DFACE));
    return *GetSysColorBrush(COLOR_3DFACE);
}

// --- The frame -------------------------------------------------------------------------------------------------------
namespace {

constexpr UINT FramePicture = 1100;
constexpr UINT CaptionPicture = 1101;
constexpr Resources::Picture pictures[] = {
    {Resources::Picture::Png, FramePicture, "app/panes/frame.png"},
    {Resources::Picture::Png, CaptionPicture, "app/panes/caption.png"},
};
const Resources::Add addPictures(pictures);

// What the frame takes on each side; with a title, more at the top.
constexpr CRect FrameWidths(7, 7, 12, 12);
constexpr CRect CaptionPlace(4, 4, 9, 21); // from the left, top and right edges; the last is its bottom

void DrawFrame(CDC& dc, UINT picture, const CRect& rect) {
    constexpr int corner = 14;
    OUIUtil::DrawStretched(dc, LoadPicture(Resources::Picture::Png, picture)->GetPixels(), rect, corner);
}

} // namespace

BEGIN_MESSAGE_MAP(TopLevelPane, Pane)
ON_MESSAGE(WM_NCCALCSIZE, OnNcCalcSize)
ON_MESSAGE(WM_NCPAINT, OnNcPaint)
ON_MESSAGE(WM_NCHITTEST, OnNcHitTest)
ON_MESSAGE(WM_NCLBUTTONDOWN, OnNcLButtonDown)
ON_MESSAGE(WM_SETCURSOR, OnSetCursor)
END_MESSAGE_MAP()

bool TopLevelPane::HasOwnFrame() const {
    return GetPaneId() != Pane_Preview || !GetMainWindow().GetPaneManager().IsFullScreenPreview();
}

CRect TopLevelPane::GetCaptionRect() const {
    CRect window;
    GetWindowRect(&window);
    return {CaptionPlace.left, CaptionPlace.top, window.Width() - CaptionPlace.right,
            GetTitle().IsEmpty() ? CaptionPlace.top : CaptionPlace.bottom};
}

void TopLevelPane::OnNcCalcSize(bool validRects, NCCALCSIZE_PARAMS* parameters) {
    Pane::OnNcCalcSize(validRects, parameters);
    RECT& client = parameters->rgrc[0];
    if (HasOwnFrame() && !CRect(client).IsRectEmpty()) {
        client.left += FrameWidths.left;
        client.top += GetTitle().IsEmpty() ? FrameWidths.top : CaptionPlace.bottom;
        client.right = std::max(client.left, client.right - FrameWidths.right);
        client.bottom = std::max(client.top, client.bottom - FrameWidths.bottom);
    }
}

void TopLevelPane::OnNcPaint() {
    if (!HasOwnFrame()) {
        return;
    }
    CRect window, client;
    GetWindowRect(&window);
    GetClientRect(&client);
    ClientToScreen(&client);
    client.OffsetRect(-window.left, -window.top);
    window.MoveToXY(0, 0);

    CWindowDC target(this);
    target.ExcludeClipRect(client);
    OUIMemoryDC dc(target, window);
    DrawFrame(dc, FramePicture, window);
    if (!GetTitle().IsEmpty()) {
        CRect caption = GetCaptionRect();
        DrawFrame(dc, CaptionPicture, caption);
        dc.SelectStockObject(DEFAULT_GUI_FONT);
        dc.SetTextColor(RGB(255, 255, 255));
        dc.SetBkMode(TRANSPARENT);
        dc.DrawText(GetTitle(), &caption, DT_SINGLELINE | DT_CENTER | DT_VCENTER | DT_NOPREFIX);
    }
}

LRESULT TopLevelPane::OnNcHitTest(CPoint point) {
    CRect window;
    GetWindowRect(&window);
    const CPoint place(point.x - window.left, point.y - window.top);
    if (!HasOwnFrame()) {
        return Pane::OnNcHitTest(point);
    }
    const PaneManager& manager = GetMainWindow().GetPaneManager();
    if (GetCaptionRect().PtInRect(place)) {
        return HTCAPTION;
    }
    if (place.y >= window.Height() - FrameWidths.bottom + 3 && manager.HasSplitter(*this, true)) {
        return HTBOTTOM;
    }
    if (place.x >= window.Width() - FrameWidths.right + 3 && manager.HasSplitter(*this, false)) {
        return HTRIGHT;
    }
    return Pane::OnNcHitTest(point);
}

void TopLevelPane::OnNcLButtonDown(UINT hit, CPoint point) {
    PaneManager& manager = GetMainWindow().GetPaneManager();
    switch (static_cast<int>(hit)) {
    case HTCAPTION:
        return manager.ShowPane(GetPaneId());
    case HTBOTTOM:
        return manager.BeginSplitterDrag(*this, true);
    case HTRIGHT:
        return manager.BeginSplitterDrag(*this, false);
    default:
        Pane::OnNcLButtonDown(hit, point);
    }
}

bool TopLevelPane::OnSetCursor(CWnd* window, UINT hit, UINT message) {
    if (const int edge = static_cast<int>(hit); window == this && (edge == HTBOTTOM || edge == HTRIGHT)) {
        SetCursor(LoadCursorW(edge == HTBOTTOM ? IDC_SIZENS : IDC_SIZEWE));
        return true;
    }
    return Pane::OnSetCursor(window, hit, message);
}
