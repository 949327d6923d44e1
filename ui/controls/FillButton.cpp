#include "ui/controls/FillButton.h"

#include "engine/text/GDIContext.h"
#include "platform/windows/DC.h"
#include "platform/windows/Look.h"

using namespace OrvanGDI;
using OrvanAV::CScreenContext;

namespace {

int GetSquareSize(const CRect& rect) {
    return std::clamp(rect.Height() / 4, 2, 8);
}

void DrawFrame(CDC& dc, const CRect& rect) {
    dc.FrameRect(&rect, GetSysColorBrush(COLOR_3DDKSHADOW));
}

// The fill covers a part of the squares.
void DrawSample(CDC& dc, const CRect& rect, const CRect& part, const CFill& fill) {
    OrvanAV::CBrush brush =
        fill.IsTransparency() ? OrvanAV::CBrush(CFillSolid(RGB(0, 0, 0)), fill) : OrvanAV::CBrush(fill);
    brush.Transform(part, CFill::GetDefaultControlRect());
    CScreenContext context(rect);
    context.ClearChequerboard(GetSquareSize(rect));
    context.PushBrush(&brush);
    context.Rectangle(part);
    context.PaintToDevice(dc);
}

} // namespace

void DrawFillSample(CDC& dc, const CRect& rect, const CFill& fill) {
    DrawSample(dc, rect, rect, fill);
}

void DrawPenSample(CDC& dc, const CRect& rect, const OrvanAV::CPen& pen) {
    OrvanAV::CPen placed = pen;
    placed.Transform(rect, CFill::GetDefaultControlRect());
    CScreenContext context(rect);
    context.ClearChequerboard(GetSquareSize(rect));
    context.PushPen(&placed);
    context.MoveTo(CPoint(rect.left, rect.CenterPoint().y));
    context.LineTo(CPoint(rect.right, rect.CenterPoint().y));
    context.PaintToDevice(dc);
}

// --- FillButton ------------------------------------------------------------------------------------------------------
FillButton::FillButton(const CSize& sample) : m_sample(sample) {
    SetImageSize(sample);
}
FillButton::~FillButton() = default;

void FillButton::SetFill(const CFill* fill) {
    if (fill && m_fill ? *fill != *m_fill : fill || m_fill) {
        m_fill.reset(fill ? fill->Clone() : nullptr);
        Invalidate();
    }
}

void FillButton::DrawBackground(CDC& dc) {
    dc.FillSolidRect(&GetRect(), GetSysColor(COLOR_3DFACE));
}

void FillButton::DrawImage(CDC& dc, int x, int y) {
    const CRect rect(CPoint(x, y), m_sample);
    if (m_fill) {
        CRect part = rect;
        if (m_fill->IsTransparency()) { // or an opaque one would be taken for the colour black
            part.DeflateRect(m_sample.cx / 4, m_sample.cy / 4, 0, 0);
        }
        DrawSample(dc, rect, part, *m_fill);
    }
    DrawFrame(dc, rect);
}

// --- PenButton -------------------------------------------------------------------------------------------------------
void PenButton::SetPen(const OrvanAV::CPen* pen) {
    SetFill(pen && !pen->IsNull() ? pen->GetFill() : nullptr);
}

void PenButton::DrawImage(CDC& dc, int x, int y) {
    FillButton::DrawImage(dc, x, y);
    CRect hole(CPoint(x, y), m_sample);
    hole.DeflateRect(m_sample.cx / 4 + 1, m_sample.cy / 4 + 1);
    dc.FillSolidRect(&hole, GetSysColor(COLOR_3DFACE));
    DrawFrame(dc, hole);
}
