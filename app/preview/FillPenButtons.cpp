#include "app/preview/FillPenButtons.h"

#include "engine/text/GDIContext.h"
#include "platform/uikit/BitmapManager.h"
#include "platform/windows/DC.h"

using OrvanAV::CScreenContext;
using OrvanGDI::CFill;

IMPLEMENT_DYNCREATE(FillToolbarButton, OUIToolBarButton)
IMPLEMENT_DYNCREATE(PenToolbarButton, OUIToolBarButton)

namespace {

// Over squares that stand for nothing, and in a frame. Without a sample there is only the frame.
template<class Draw>
void DrawSample(CDC& dc, const OUIToolBar& bar, CPoint corner, bool hasSample, const Draw& draw) {
    const CRect rect(corner, bar.GetBitmapManager().GetSize());
    if (hasSample) {
        CScreenContext context(rect);
        context.ClearChequerboard(2);
        draw(context, rect);
        context.PaintToDevice(dc);
    }
    dc.Draw3dRect(&rect, RGB(0, 0, 0), RGB(0, 0, 0));
}

void Repaint(const OUIToolBarButton& button) {
    if (OUIToolBar* const bar = button.GetToolBar()) {
        bar->InvalidateRect(&button.GetItemRect());
    }
}

} // namespace

void FillToolbarButton::SetFill(const CFill& fill) {
    m_fill = Cloned(fill);
    Repaint(*this);
}

void FillToolbarButton::DrawImage(CDC& dc, int x, int y) const {
    DrawSample(dc, *GetToolBar(), {x, y}, m_fill.Get(), [&](CScreenContext& context, const CRect& rect) {
        OrvanAV::CBrush brush = m_fill->IsTransparency() ? OrvanAV::CBrush(OrvanGDI::CFillSolid(RGB(0, 0, 0)), *m_fill)
                                                         : OrvanAV::CBrush(*m_fill);
        brush.Transform(rect, CFill::GetDefaultControlRect());
        context.PushBrush(&brush);
        context.Rectangle(rect);
        context.PopBrush();
    });
}

void PenToolbarButton::SetPen(const OrvanAV::CPen& pen) {
    m_pen = pen;
    Repaint(*this);
}

void PenToolbarButton::DrawImage(CDC& dc, int x, int y) const {
    DrawSample(dc, *GetToolBar(), {x, y}, m_pen.has_value(), [&](CScreenContext& context, const CRect& rect) {
        OrvanAV::CPen pen = *m_pen;
        pen.Transform(rect, CFill::GetDefaultControlRect());
        context.PushPen(&pen);
        context.MoveTo(CPoint(rect.left, rect.CenterPoint().y));
        context.LineTo(CPoint(rect.right, rect.CenterPoint().y));
        context.PopPen();
    });
}
