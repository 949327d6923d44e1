#include "engine/text/GDIContext.h"

#include "engine/foundation/FillPixels.h"
#include "platform/drawing/Stroker.h"
#include "platform/raster/LayerEffects.h"
#include "platform/windows/DC.h"

namespace OrvanAV {

namespace {

constexpr int TopDown = 1;

LOGFONTW MakeFont(const CString& face, int size) {
    LOGFONTW font;
    font.lfHeight = -size;
    font.lfWeight = 400;
    font.lfCharSet = 1; // any
    std::copy_n(face.GetString(), std::min<int>(face.GetLength(), std::size(font.lfFaceName) - 1), font.lfFaceName);
    return font;
}

// How much longer lengths across and down become.
O2DLtScale GetStretch(O2DLtPlanar transform) {
    transform.Normalize();
    const Kernel::CMatrix m = transform.GetMatrix();
    return {std::hypot(m.M11, m.M21), std::hypot(m.M12, m.M22)};
}
double GetLargestStretch(const O2DLtPlanar& transform) {
    const O2DLtScale stretch = GetStretch(transform);
    return std::max({stretch.GetRx(), stretch.GetRy(), 1e-12});
}

// Whether shadows can be made right in the pixels that it leads to. Those of television are a tenth wider than high.
bool KeepsEffects(const O2DLtPlanar& transform) {
    const O2DLtScale stretch = GetStretch(transform);
    const double ratio = stretch.GetRx() / stretch.GetRy();
    const Kernel::CMatrix m = transform.GetMatrix();
    const double slant = (std::abs(m.M12) + std::abs(m.M21)) / (std::abs(m.M11) + std::abs(m.M22));
    return transform.IsAffine() && m.M11 * m.M33 > 0 && m.M22 * m.M33 > 0 && slant < 1e-6 && ratio > 0.9 &&
           ratio < 1 / 0.9;
}

CRect GetPixels(const O2DDblRect& rect, const O2DLtPlanar& transform) {
    O2DPolyDblPolygon corners(rect);
    corners.Transform(transform);
    return corners.GetBBox().RoundOut();
}

} // namespace

// --- How things are drawn ------------------------------------------------------------------------------------------
CGDIContext::CGDIContext(CBitmapAllocator* allocator)
    : m_allocator(allocator ? allocator : &m_ownAllocator), m_fonts(MakeFont(u"Arial", 16)) {}

void CGDIContext::SetDevice(CBitmap* bitmap, const CRect* clip) {
    m_device = bitmap;
    m_deviceRect = bitmap && bitmap->GetBitsPerPixel() == 32 ? CRect(CPoint(), bitmap->Size()) : CRect();
    if (clip) {
        m_deviceRect &= *clip;
    }
}

void CGDIContext::PushWorldTransform(const O2DLtBase& transform) {
    m_transforms.Push(O2DLtPlanar(transform) + GetWorldTransform());
}

void CGDIContext::PushFont(const CString& face, int size) {
    PushFont(MakeFont(face, size));
}

// --- Layers with effects -------------------------------------------------------------------------------------------
void CGDIContext::PushEffects(const CLayerEffects* effects) {
    CommitOverlays();
    Layer layer;
    const O2DLtPlanar& world = GetWorldTransform();
    if (O2DLtPlanar back; effects && effects->IsAnyEnabled() && world.GetInverse(back)) {
        const double stretch = GetLargestStretch(world);
        layer.effects = effects;
        layer.scale = stretch * m_unitsPerInch / 96;
        if (!KeepsEffects(world)) {
            layer.fromDevice = back + O2DLtScale(stretch, stretch);
            layer.toDevice = O2DLtScale(1 / stretch, 1 / stretch) + world;
        }
    }
    m_layers.Push(layer);
}

void CGDIContext::PopEffects() {
    CommitOverlays();
    m_layers.Pop();
}

CRect CGDIContext::GetOutputRect(const CRect& drawn) const {
    return GetEffects() ? GetEffects()->GetOutputRect(drawn, nullptr, GetLayer().scale) : drawn;
}

CRect CGDIContext::GetLayerClip() const {
    const CRect shown =
        m_deviceRect.IsRectEmpty() ? CRect() : GetPixels(m_deviceRect + m_origin, GetLayer().fromDevice);
    return GetEffects() ? GetEffects()->GetInputRect({}, shown, nullptr, GetLayer().scale) : shown;
}

void CGDIContext::CommitOverlays() {
    const std::vector<Shape> shapes = std::exchange(m_overlay, {});
    CRect area;
    for (const Shape& shape : shapes) {
        area |= shape.pixels.GetBBox().RoundOut();
    }
    const CRect whole = area;
    area &= GetLayerClip();
    Kernel::CPtr<CBitmap> overlay;
    if (area.IsRectEmpty() ||
        !m_allocator->CreateBitmap(overlay, area.Width(), area.Height(), PixelFormat::Bgra32, true, TopDown)) {
        return;
    }
    for (const Shape& shape : shapes) {
        Paint(shape, *overlay, area.TopLeft(), area);
    }
    CLayerEffects effects = *GetEffects();
    effects.SetScale(effects.GetScale() * GetLayer().scale);
    effects.Open(overlay, nullptr, area.TopLeft(), &whole);
    effects.PreProcess(*overlay);
    const O2DLtPlanar toBitmap = GetLayer().toDevice + O2DLtTranslate(-m_origin.x, -m_origin.y);
    const CRect clip = m_device->SetClipRect(m_deviceRect);
    effects.Draw(*m_device, &toBitmap, 255, BlendMode::Normal, m_resampling);
    m_device->SetClipRect(clip);
    effects.Close();
}

// --- Drawing -------------------------------------------------------------------------------------------------------
void CGDIContext::PolyCurve(const O2DPolyCurve& outline) {
    if (!outline.IsEmpty() && Begins(outline.GetBBox())) {
        Draw(outline, m_fillModes.Top());
    }
}

void CGDIContext::Rectangle(const O2DDblRect& rect) {
    O2DArrayDblPoint corners;
    corners.AppendRect(rect);
    O2DPolyCurve outline;
    outline.AppendPolygon(corners);
    PolyCurve(outline);
}

void CGDIContext::LineTo(const O2DDblPoint& to) {
    O2DPolyCurve line;
    line.MoveTo(std::exchange(m_place, to));
    line.LineTo(to);
    PolyCurve(line);
}

void CGDIContext::TextOutW(const O2DDblPoint& place, const CString& text) {
    std::vector<PlacedGlyph> glyphs = ShapeLine(text, GetFont());
    double width = 0;
    for (const PlacedGlyph& glyph : glyphs) {
        width += glyph.advance;
    }
    const FontMetrics metrics = GetFontMetrics(GetFont());
    const auto is = [alignment = m_alignments.Top()](int wanted) { return (alignment & wanted) == wanted; };
    const O2DDblPoint start(is(TextAlign_Centre)  ? -width / 2
                            : is(TextAlign_Right) ? -width
                                                  : 0,
                            is(TextAlign_Middle)     ? (metrics.ascent - metrics.descent) / 2
                            : is(TextAlign_Baseline) ? 0
                            : is(TextAlign_Bottom)   ? -metrics.descent
                                                     : metrics.ascent);
    for (PlacedGlyph& glyph : glyphs) {
        glyph.place = glyph.place + place + start;
    }
    DrawGlyphs(glyphs);
}

void CGDIContext::DrawGlyphs(std::span<const PlacedGlyph> glyphs) {
    if (const O2DDblRect box = GetBBox(glyphs); !box.IsRectEmpty() && Begins(box)) {
        Draw(GetOutline(glyphs), Winding); // as one shape: where letters overlap, nothing is drawn twice
        for (const PlacedGlyph& glyph : glyphs) {
            if (glyph.picture && GetBrush()) {
                DrawPicture(glyph);
            }
        }
    }
}

// An emoji has its own colours, whatever the brush.
void CGDIContext::DrawPicture(const PlacedGlyph& glyph) {
    const O2DDblRect place = glyph.GetTransform().ApplyTo(glyph.box);
    const auto fill = [&](const Kernel::CPtr<OrvanGDI::CLtBitmap>& picture) {
        OrvanGDI::CFillBitmap result;
        result.SetBitmapForFill(picture);
        result.SetControls({{place.left, place.top}, {place.right, place.top}, {place.left, place.bottom}});
        return result;
    };
    Add(O2DPolyDblPolygon(place), Winding, CBrush(fill(glyph.picture->colours), fill(glyph.picture->opacities)));
}

bool CGDIContext::Begins(O2DDblRect box) {
    if (HasPen()) {
        box.Inflate(GetPen()->GetWidth() / 2, GetPen()->GetWidth() / 2);
    }
    return (HasBrush() || HasPen()) && GetOpacity() > 0 && WillDraw(box);
}

bool CGDIContext::RectVisible(const O2DDblRect& rect) const {
    return !(GetPixels(rect, GetWorldTransform() + GetLayer().fromDevice) & GetLayerClip()).IsRectEmpty();
}

void CGDIContext::Draw(const O2DPolyCurve& outline, FillMode mode) {
    const double tolerance = m_accuracies.Top() / GetLargestStretch(GetWorldTransform());
    const bool behind = HasPen() && GetPen()->GetLineStyle()->IsBehindFill();
    if (behind) {
        Add(GetStroke(outline, GetPen()->GetWidth(), tolerance), Winding, *GetPen());
    }
    if (HasBrush()) {
        Add(outline.Flatten(tolerance), mode, *GetBrush());
    }
    if (HasPen() && !behind) {
        Add(GetStroke(outline, GetPen()->GetWidth(), tolerance), Winding, *GetPen());
    }
}

void CGDIContext::Add(O2DPolyDblPolygon polygons, FillMode mode, const CBrush& brush) {
    O2DLtPlanar toPixels = GetWorldTransform() + GetLayer().fromDevice;
    toPixels.Normalize();
    polygons.Transform(toPixels);
    Shape shape{std::move(polygons), mode == Winding, brush, toPixels, GetOpacity()};
    if (GetEffects()) {
        m_overlay.push_back(std::move(shape));
    } else {
        Paint(shape, *m_device, m_origin, m_deviceRect + m_origin);
    }
}

// The bitmap begins at the origin of the shape's pixels; the clip is in those too.
void CGDIContext::Paint(const Shape& shape, CBitmap& bitmap, const CPoint& origin, const CRect& clip) {
    const CRect area = shape.pixels.GetBBox().RoundOut() & clip;
    Kernel::CPtr<CBitmap> mask;
    if (area.IsRectEmpty() ||
        !m_allocator->CreateBitmap(mask, area.Width(), area.Height(), PixelFormat::Grey8, true, TopDown)) {
        return;
    }
    const O2DLtTranslate toMask(-area.left, -area.top);
    OrvanGDI::CIntensityGenerator::IPolyDblPolygon(*mask, shape.pixels, toMask, m_qualities.Top(), shape.winding);
    const OrvanGDI::CTransparencyNone opaque;
    const OrvanGDI::CFill* const transparency = shape.brush.GetTrans();
    const CFillPixels colour(shape.brush.GetFill(), area.Size(), shape.brushToPixels + toMask, m_allocator);
    const CFillPixels alpha(transparency ? transparency : &opaque, area.Size(), shape.brushToPixels + toMask,
                            m_allocator);
    BlendNormalMasked(bitmap, bitmap, *mask, area - origin, area - origin, CRect(CPoint(), area.Size()), colour, alpha,
                      shape.opacity, false);
}

void CGDIContext::Clear(COLORREF colour) {
    if (m_device) {
        m_device->Clear(OrvanGDI::CRGBColour(colour).GetBGR() | 0xFF000000);
    }
}

void CGDIContext::ClearChequerboard(int squareSize) {
    if (!m_deviceRect.IsRectEmpty()) {
        FillChequerboard(*m_device, RGB(255, 255, 255), RGB(204, 204, 204), squareSize);
    }
}

// --- For a window --------------------------------------------------------------------------------------------------
CScreenContext::CScreenContext(CDC& dc) {
    CRect box;
    dc.GetClipBox(&box);
    SetRect(box);
}

bool CScreenContext::SetRect(const CRect& rect) {
    const bool isNew = rect.Size() != m_rect.Size();
    m_rect = rect;
    SetOrigin(rect.TopLeft());
    if (isNew) {
        Kernel::CPtr<CBitmap> bitmap;
        const bool made = !rect.IsRectEmpty() && CBitmapAllocator().CreateBitmap(bitmap, rect.Width(), rect.Height(),
                                                                                 PixelFormat::Bgra32, true, TopDown);
        SetDevice(made ? bitmap.Get() : nullptr);
    }
    return isNew && GetBitmap();
}

void CScreenContext::PaintToDevice(CDC& dc, const CPoint& offset) {
    CommitOverlays();
    if (GetBitmap()) {
        GetBitmap()->PaintToDevice(dc, m_rect + offset, CRect(CPoint(), m_rect.Size()));
    }
}

void CScreenContext::BlendToDevice(CDC& dc, const CPoint& offset) {
    CommitOverlays();
    if (GetBitmap()) {
        GetBitmap()->BlendToDevice(dc, m_rect + offset, CRect(CPoint(), m_rect.Size()));
    }
}

// --- For measuring -------------------------------------------------------------------------------------------------
bool CBBoxContext::WillDraw(const O2DDblRect& box) {
    if (m_withEffects && GetEffects()) {
        m_layerBox |= GetPixels(box, GetWorldTransform() + GetLayer().fromDevice);
    } else {
        m_box |= GetPixels(box, GetWorldTransform());
    }
    return false;
}

void CBBoxContext::CommitOverlays() {
    if (!m_layerBox.IsRectEmpty()) {
        m_box |= GetPixels(GetOutputRect(std::exchange(m_layerBox, {})), GetLayer().toDevice);
    }
}

CRect CBBoxContext::GetBBox() {
    CommitOverlays();
    return m_box;
}

} // namespace OrvanAV
