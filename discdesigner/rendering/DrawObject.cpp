#include "discdesigner/rendering/DrawObject.h"

#include "discdesigner/rendering/BitmapTools.h"
#include "engine/foundation/BitmapAllocator.h"

bool DrawObject::IsShown(const RendererInfo& info) const {
    const auto* const button = dynamic_cast<const XmlButton*>(this);
    return m_visible && (!m_emptyPlace || info.emptyPlaces) &&
           (!button || std::ranges::count(info.hiddenButtons, button->GetAction()) == 0);
}

O2DDblRect OutlineDrawObject::Shape::GetBBox() const {
    O2DOutline all = outline;
    all.Append(underline);
    for (const PlacedGlyph& glyph : emoji) {
        O2DArrayDblPoint corners;
        corners.AppendRect(glyph.GetTransform().ApplyTo(glyph.box));
        all.AppendPolygon(corners);
    }
    return all.GetBBox();
}

OutlineDrawObject::Shape OutlineDrawObject::GetShape() const {
    Shape shape{GetItem().GetDim(), {}};
    O2DArrayDblPoint corners;
    corners.AppendRect(CRect(CPoint(), shape.frame));
    shape.outline.AppendPolygon(corners);
    return shape;
}

DrawObject::Quads OutlineDrawObject::GetLogicalQuads() const {
    return GetLogicalQuads(GetShape());
}

// First everything lies around the middle of its frame; then the corner, edge or middle that the item is held by comes
// to its place.
DrawObject::Quads OutlineDrawObject::GetLogicalQuads(const Shape& shape) const {
    const XmlItem& item = GetItem();
    const O2DDblRect frame = CRect(CPoint(), shape.frame);
    const O2DLtGeneral scaled = O2DLtTranslate(frame.CenterPoint() * -1) + item.GetScale();
    Quads quads{frame, shape.GetBBox()};
    quads.frame.Transform(scaled);
    quads.outline.Transform(scaled);
    O2DDblRect border = quads.outline.GetBBox();
    border.Inflate(GetBorderWidth() / 2, GetBorderWidth() / 2);
    quads.border = border;

    const O2DDblRect box = quads.frame.GetBBox();
    const O2DDblRect both(std::min(box.left, border.left), std::min(box.top, border.top),
                          std::max(box.right, border.right), std::max(box.bottom, border.bottom));
    O2DDblQuad held = both;
    held.Transform(item.GetRotate());
    const O2DLtGeneral toPage =
        item.GetRotate() + O2DLtTranslate(held.GetAlignPoint(item.GetTranslateAlign()) * -1) + item.GetTranslate();
    for (O2DDblQuad* const quad : {&quads.frame, &quads.outline, &quads.border}) {
        quad->Transform(toPage);
    }
    quads.transform = scaled + toPage;
    // Effects are measured in pixels.
    O2DDblQuad pixels = quads.border;
    pixels.Transform(MenuUnits::ToPixels);
    quads.effects = O2DDblRect(GetLayerEffects().GetVisibleArea(pixels.GetBBox().RoundOut()));
    quads.effects.Transform(MenuUnits::FromPixels);
    return quads;
}

void OutlineDrawObject::Draw(OrvanGDI::CLtBitmap& page, const RendererInfo& info) const {
    const Shape shape = GetShape();
    Quads quads = GetLogicalQuads(shape);
    const O2DLtGeneral toDevice = info.GetLogicalToDevice();
    quads.border.Transform(toDevice);
    CLayerEffects effects = GetLayerEffects();
    effects.SetScale(effects.GetScale() * info.GetEffectScale());
    // What lies far beside the page takes no memory.
    const CRect area = quads.border.GetBBox().RoundOut() & effects.GetInputRect({}, CRect(CPoint(), page.Size()));
    Kernel::CPtr<OrvanAV::CBitmap> layer;
    if (area.IsRectEmpty() ||
        !OrvanAV::CBitmapAllocator().CreateBitmap(layer, area.Width(), area.Height(), PixelFormat::Bgra32, true, 1)) {
        return;
    }
    DrawLayer(*layer, shape, quads.transform + toDevice + O2DLtTranslate(-area.left, -area.top), info);
    effects.Open(layer, nullptr, area.TopLeft());
    effects.PreProcess(*layer);
    effects.Draw(page);
    effects.Close();
}

Kernel::CPtr<OrvanGDI::CLtBitmap> OutlineDrawObject::GetPoster(const RendererInfo& info) const {
    if (!info.posterFrames || !GetPosterFrame()) {
        return nullptr;
    }
    const O2DDblQuad frame = GetLogicalQuads().frame;
    const auto toPixels = [](double length) { return static_cast<int>(std::ceil(length / MenuUnits::PerPixel)); };
    const CSize size(toPixels(frame.GetWidth()), toPixels(frame.GetHeight()));
    if (const auto playing = GetPlaying()
                                 ? info.posterFrames->GetPlayingFrame(GetPlaying()->begin, GetPlaying()->played, size)
                                 : nullptr) {
        return playing;
    }
    bool pending = false;
    const Kernel::CPtr<OrvanGDI::CLtBitmap> picture =
        info.posterFrames->GetPosterFrame(*GetPosterFrame(), size, pending);
    return picture && pending ? PutInMiddle(*picture, size) : picture;
}
