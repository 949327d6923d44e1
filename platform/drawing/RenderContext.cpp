#include "platform/drawing/RenderContext.h"

#include "platform/drawing/GlyphOutlines.h"
#include "platform/drawing/Stroker.h"
#include "platform/raster/Blend.h"
#include "platform/raster/Coverage.h"

namespace OrvanGDI {

namespace {

constexpr double Tolerance = 0.1; // pixels between a curve and its straight lines

// How much larger a length becomes.
double GetScale(const O2DLtPlanar& transform) {
    const Kernel::CMatrix m = transform.GetMatrix();
    return std::max(std::sqrt(std::abs(m.M11 * m.M22 - m.M12 * m.M21)), 1e-9);
}

// The brush's colours with its transparency, for the pixels of an area.
CRasterMemoryBitmap GetPicture(const CGDIBrush& brush, const O2DLtPlanar& toPixels, const CRect& area) {
    const O2DLtGeneral toArea = O2DLtGeneral(toPixels) + O2DLtTranslate(-area.left, -area.top);
    CRasterMemoryBitmap picture(area.Width(), area.Height(), 32);
    brush.GetFill()->Draw(picture, toArea);
    const CFill* const transparency = brush.GetTransparency();
    if (transparency && !transparency->IsNone()) {
        CRasterMemoryBitmap levels(area.Width(), area.Height(), 8);
        transparency->Draw(levels, toArea);
        for (int y = 0; y < area.Height(); ++y) {
            BYTE* alpha = picture.GetBits(CPoint(0, y)) + 3;
            const BYTE* const level = levels.GetBits(CPoint(0, y));
            for (int x = 0; x < area.Width(); ++x, alpha += 4) {
                *alpha = level[x];
            }
        }
    }
    return picture;
}

} // namespace

void CGDIFont::CreatePointFont(int points, const CString& face) {
    m_font = {};
    m_font.lfHeight = -(points * 96 + 36) / 72;
    m_font.lfWeight = 400;
    std::copy_n(face.GetString(), std::min<int>(face.GetLength(), std::size(m_font.lfFaceName) - 1), m_font.lfFaceName);
}

void CRenderContext::Paint(const O2DPolyDblPolygon& pixels, const CGDIBrush& brush, bool winding) {
    Kernel::CBaseBitmap* const bitmap = GetBitmap();
    if (!bitmap || brush.IsNone() || pixels.IsEmpty()) {
        return;
    }
    const CRect clip = bitmap->GetClipRect(), area = pixels.GetBBox().RoundOut() & clip;
    if (area.IsRectEmpty()) {
        return;
    }
    CRasterMemoryBitmap mask(area.Width(), area.Height(), 8);
    O2DPolyDblPolygon moved = pixels;
    moved.Transform(O2DLtTranslate(-area.left, -area.top));
    DrawCoverage(mask, moved, winding);
    bitmap->SetClipRect(area);
    BlendLayer(*bitmap, GetPicture(brush, m_transforms.back(), area), 255, BlendMode::Normal, &mask);
    bitmap->SetClipRect(clip);
}

void CRenderContext::Paint(const O2DPolyCurve& outline, const CGDIBrush& brush, bool winding) {
    O2DPolyDblPolygon polygons = outline.Flatten(Tolerance / GetScale(m_transforms.back()));
    polygons.Transform(m_transforms.back());
    Paint(polygons, brush, winding);
}

void CRenderContext::DrawOutline(const O2DPolyCurve& outline) {
    const CGDIPen& pen = m_pens.back();
    const auto drawLine = [&] {
        if (!pen.IsNone()) {
            O2DPolyDblPolygon stroke =
                GetStroke(outline, pen.GetLineStyle()->GetWidth(), Tolerance / GetScale(m_transforms.back()));
            stroke.Transform(m_transforms.back());
            Paint(stroke, pen, true);
        }
    };
    const bool behind = !pen.IsNone() && pen.GetLineStyle()->IsBehindFill();
    if (behind) {
        drawLine();
    }
    Paint(outline, m_brushes.back(), false);
    if (!behind) {
        drawLine();
    }
}

void CRenderContext::Polygon(const std::vector<O2DDblPoint>& corners) {
    O2DPolyCurve outline;
    outline.AppendPolygon(corners);
    DrawOutline(outline);
}

void CRenderContext::Rectangle(const O2DDblRect& rect) {
    O2DPolyDblPolygon polygon(rect);
    polygon.Transform(m_transforms.back());
    Paint(polygon, m_brushes.back(), false);
}

void CRenderContext::LineTo(const O2DDblPoint& to) {
    O2DPolyCurve line;
    line.MoveTo(m_place);
    line.LineTo(to);
    m_place = to;
    DrawOutline(line);
}

void CRenderContext::TextOutW(const O2DDblPoint& baseline, const CString& text) {
    O2DPolyCurve outline = GetTextOutline(text, m_fonts.back().GetLogFont());
    outline.Transform(O2DLtTranslate(baseline));
    Paint(outline, m_brushes.back(), true); // letters overlap
}

bool CAlphaBitmapRC::Create(const CSize& size, int bitsPerPixel) {
    m_bitmap = new CLtBitmap(size.cx, size.cy, bitsPerPixel);
    return m_bitmap->GetBits() != nullptr;
}
void CAlphaBitmapRC::Clear() {
    if (m_bitmap) {
        m_bitmap->Clear(0);
    }
}

void CScreenRC::SetRect(const CRect& rect) {
    if (!GetBitmap() || rect.Size() != m_rect.Size()) {
        Create(rect.Size());
    }
    m_rect = rect;
}
void CScreenRC::Update(const std::function<void(CRenderContext&)>& render) {
    if (GetBitmap()) {
        GetBitmap()->Clear(m_eraseColour | 0xFF000000);
        render(*this);
    }
}
void CScreenRC::UpdateDC(CDC& dc) const {
    if (GetBitmap()) {
        GetBitmap()->PaintToDevice(dc, m_rect, CRect(CPoint(), m_rect.Size()));
    }
}

} // namespace OrvanGDI
