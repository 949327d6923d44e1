#include "ui/fills/FillPreview.h"

#include "platform/uikit/DlgUtils.h"
#include "platform/uikit/MemoryDC.h"
#include "platform/windows/Input.h"
#include "platform/windows/Look.h"
#include "ui/controls/FillButton.h"

using OrvanGDI::CFill;

namespace {

constexpr int HandleMargin = 5;

CPoint Clamp(const CPoint& point, const CRect& rect) {
    return {std::clamp(point.x, rect.left, rect.right), std::clamp(point.y, rect.top, rect.bottom)};
}

} // namespace

BEGIN_MESSAGE_MAP(FillPreview, CWnd)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_ERASEBKGND, OnEraseBkgnd)
ON_MESSAGE(WM_LBUTTONDOWN, OnLButtonDown)
ON_MESSAGE(WM_MOUSEMOVE, OnMouseMove)
ON_MESSAGE(WM_LBUTTONUP, OnLButtonUp)
ON_MESSAGE(WM_CAPTURECHANGED, OnCaptureChanged)
END_MESSAGE_MAP()

void FillPreview::Init(CWnd& dialog, UINT id) {
    Create(AfxRegisterWndClass(0), u"", WS_CHILD | WS_VISIBLE, CRect(), &dialog, id);
    PutInPlaceOf(*this, id);
}

void FillPreview::SetFill(const CFill& fill) {
    m_fill = Cloned(fill);
    m_tool = m_mode == WithTool ? CFillTool::Create(*m_fill) : nullptr;
    Invalidate(false);
}

void FillPreview::SetZoom(double factor) {
    m_zoom = factor;
    Invalidate(false);
}

CRect FillPreview::GetArea() const {
    CRect area;
    GetClientRect(&area);
    const int margin = m_mode == WithTool ? HandleMargin : 1;
    area.DeflateRect(margin, margin);
    return area;
}

CRect FillPreview::GetPictureRect() const {
    CRect picture = GetArea();
    picture.DeflateRect(RoundToInt(picture.Width() * (1 - m_zoom) / 2),
                        RoundToInt(picture.Height() * (1 - m_zoom) / 2));
    return picture;
}

O2DLtGeneral FillPreview::GetTransform() const {
    return O2DLtGeneral::FromTo(CFill::GetDefaultControlRect(), GetPictureRect());
}

void FillPreview::OnPaint() {
    CPaintDC window(this);
    CRect client, picture = GetPictureRect();
    GetClientRect(&client);
    OUIMemoryDC dc(window, client);
    dc.FillSolidRect(&client, GetSysColor(COLOR_3DFACE));
    DrawFillSample(dc, picture, *m_fill);
    picture.InflateRect(1, 1);
    dc.FrameRect(&picture, GetSysColorBrush(COLOR_3DSHADOW));
    DrawHandles(dc);
}

void FillPreview::DrawHandles(CDC& dc) const {
    if (m_tool) {
        m_tool->Draw(dc, GetTransform());
    }
}

void FillPreview::OnLButtonDown(UINT keys, CPoint point) {
    OnMouseMove(keys, point);
    if (m_tool && m_tool->OnButtonDown(Clamp(point, GetArea()))) {
        SetCapture();
    }
}

void FillPreview::OnMouseMove(UINT, CPoint point) {
    if (!m_tool) {
        return;
    }
    m_tool->OnMouseMove(Clamp(point, GetArea()), GetTransform());
    SetCursor(LoadCursorW(m_tool->IsHot() ? IDC_SIZEALL : IDC_ARROW));
    if (m_tool->IsDragging()) {
        Invalidate(false);
    }
}

void FillPreview::OnLButtonUp(UINT, CPoint) {
    if (m_tool && m_tool->EndDrag()) {
        ReleaseCapture();
        GetParent()->SendMessage(WM_COMMAND, static_cast<WPARAM>(GetDlgCtrlID()));
    }
}

void FillPreview::OnCaptureChanged(CWnd*) {
    if (m_tool) {
        m_tool->Cancel();
        Invalidate(false);
    }
}
