#include "ui/controls/FillPenButtons.h"

#include "platform/uikit/BitmapManager.h"
#include "platform/windows/DC.h"
#include "ui/controls/FillButton.h"

using OrvanGDI::CFill;

IMPLEMENT_DYNCREATE(FillToolbarButton, OUIToolBarButton)
IMPLEMENT_DYNCREATE(PenToolbarButton, OUIToolBarButton)

namespace {

CRect GetSampleRect(const OUIToolBarButton& button, int x, int y) {
    return {CPoint(x, y), button.GetToolBar()->GetBitmapManager().GetSize()};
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
    const CRect rect = GetSampleRect(*this, x, y);
    if (m_fill) {
        DrawFillSample(dc, rect, *m_fill);
    }
    dc.Draw3dRect(&rect, RGB(0, 0, 0), RGB(0, 0, 0));
}

void PenToolbarButton::SetPen(const OrvanAV::CPen& pen) {
    m_pen = pen;
    Repaint(*this);
}

void PenToolbarButton::DrawImage(CDC& dc, int x, int y) const {
    const CRect rect = GetSampleRect(*this, x, y);
    if (m_pen) {
        DrawPenSample(dc, rect, *m_pen);
    }
    dc.Draw3dRect(&rect, RGB(0, 0, 0), RGB(0, 0, 0));
}
