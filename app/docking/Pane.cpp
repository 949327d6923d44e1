#include "app/docking/Pane.h"

#include "app/docking/PaneManager.h"
#include "platform/uikit/MemoryDC.h"
#include "platform/uikit/Util.h"
#include "platform/windows/FrameWnd.h"
#include "platform/windows/Input.h"
#include "platform/windows/Look.h"
#include "platform/windows/Picture.h"
#include "ui/controls/PaneColours.h"
#include "ui/program/Program.h"

// --- Pane ------------------------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(Pane, CWnd)
ON_MESSAGE(WM_ERASEBKGND, OnEraseBkgnd)
ON_MESSAGE(WM_CTLCOLORBTN, OnCtlColor)
ON_MESSAGE(WM_CTLCOLORSTATIC, OnCtlColor)
END_MESSAGE_MAP()

Pane::Pane(CFrameWnd* frame, int id, UINT titleId)
    : CHintObjectNotify(frame), m_id(id), m_title(LoadResourceString(titleId)) {}

bool Pane::CreatePaneWindow(CWnd* parent) {
    const CString windowClass = AfxRegisterWndClass(CS_HREDRAW | CS_VREDRAW | CS_DBLCLKS);
    const DWORD style = WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | WS_CLIPCHILDREN;
    return Create(windowClass, m_title, style, CRect(), parent, static_cast<UINT>(m_id));
}

HBRUSH Pane::OnCtlColor(CDC* dc, CWnd* control, UINT type) {
    const HBRUSH brush = PaneCtlColor(dc, type);
    return brush ? brush : CWnd::OnCtlColor(dc, control, type);
}

// --- The frame -------------------------------------------------------------------------------------------------------
namespace {

constexpr UINT FramePicture = 1100;
constexpr UINT CaptionPicture = 1101;
constexpr Resources::Picture Pictures[] = {
    {Resources::Picture::Png, FramePicture, "app/docking/frame.png"},
    {Resources::Picture::Png, CaptionPicture, "app/docking/caption.png"},
};
const Resources::Add addPictures(Pictures);

// What the frame takes on each side; with a title, more at the top.
constexpr CRect FrameWidths(7, 7, 12, 12);
constexpr int GapWidth = 9; // of that, at the right and below: the shadow, by which an edge is dragged
constexpr CRect CaptionPlace(4, 4, GapWidth, 21); // from the left, top and right edges; the last is its bottom

void DrawFrame(CDC& dc, UINT picture, const CRect& rect) {
    constexpr int Corner = 14;
    OUIUtil::DrawStretched(dc, LoadPicture(Resources::Picture::Png, picture)->GetPixels(), rect, Corner);
}

} // namespace

BEGIN_MESSAGE_MAP(TopLevelPane, Pane)
ON_MESSAGE(WM_NCCALCSIZE, OnNcCalcSize)
ON_MESSAGE(WM_NCPAINT, OnNcPaint)
ON_MESSAGE(WM_NCHITTEST, OnNcHitTest)
ON_MESSAGE(WM_NCLBUTTONDOWN, OnNcLButtonDown)
ON_MESSAGE(WM_NCLBUTTONDBLCLK, OnNcLButtonDblClk)
ON_MESSAGE(WM_NCRBUTTONUP, OnNcRButtonUp)
ON_MESSAGE(WM_SETCURSOR, OnSetCursor)
END_MESSAGE_MAP()

bool TopLevelPane::HasOwnFrame() const {
    return GetPaneId() == Pane_View || GetParent() == GetFrame();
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
        PaintCaption(dc);
    }
}

void TopLevelPane::PaintCaption(CDC& dc) const {
    CRect caption = GetCaptionRect();
    DrawFrame(dc, CaptionPicture, caption);
    dc.SelectStockObject(DEFAULT_GUI_FONT);
    dc.SetTextColor(RGB(255, 255, 255));
    dc.SetBkMode(TRANSPARENT);
    dc.DrawText(GetTitle(), &caption, DT_SINGLELINE | DT_CENTER | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
    if (GetPaneManager().GetFocusedPane() == this) { // the keys go here
        dc.FillSolidRect(caption.left + 8, caption.bottom - 3, caption.Width() - 16, 3, GetSysColor(COLOR_HIGHLIGHT));
    }
    if (GetPaneManager().IsCollapsed(*this)) { // there is more behind it
        const CPoint tip(caption.left + 13, caption.CenterPoint().y);
        const POINT arrow[] = {{tip.x - 4, tip.y - 4}, tip, {tip.x - 4, tip.y + 4}};
        dc.SelectStockObject(WHITE_BRUSH);
        dc.SelectStockObject(NULL_PEN);
        dc.Polygon(arrow, 3);
    }
}

LRESULT TopLevelPane::OnNcHitTest(CPoint screen) {
    if (!HasOwnFrame()) {
        return Pane::OnNcHitTest(screen);
    }
    CRect window;
    GetWindowRect(&window);
    const PaneManager& manager = GetPaneManager();
    if (GetCaptionRect().PtInRect(screen + -window.TopLeft())) {
        return HTCAPTION;
    }
    if (screen.x >= window.right - GapWidth && manager.HasSplitter(*this, false)) {
        return HTRIGHT;
    }
    if (screen.y >= window.bottom - GapWidth && manager.HasSplitter(*this, true)) {
        return HTBOTTOM;
    }
    return Pane::OnNcHitTest(screen);
}

void TopLevelPane::OnNcLButtonDown(UINT hit, CPoint screen) {
    PaneManager& manager = GetPaneManager();
    if (hit == HTCAPTION) {
        m_openedByClick = manager.IsCollapsed(*this);
        manager.ShowPane(GetPaneId());
    } else if (hit == HTBOTTOM || hit == HTRIGHT) {
        manager.BeginSplitterDrag(*this, hit == HTBOTTOM, screen);
    }
}

void TopLevelPane::OnNcLButtonDblClk(UINT hit, CPoint) {
    PaneManager& manager = GetPaneManager();
    if (hit == HTCAPTION && !manager.IsCollapsed(*this) && !m_openedByClick) {
        manager.SetFloating(*this, true);
    }
}

void TopLevelPane::OnNcRButtonUp(UINT hit, CPoint screen) {
    if (hit == HTCAPTION) {
        GetPaneManager().ShowPaneMenu(*this, screen);
    }
}

bool TopLevelPane::OnSetCursor(CWnd* window, UINT hit, UINT message) {
    if (window == this && hit == HTCAPTION) {
        SetCursor(LoadCursorW(IDC_HAND));
        return true;
    }
    return Pane::OnSetCursor(window, hit, message);
}
