#include "engine/video/AlphaBlend.h"

#include "platform/base/Archive.h"
#include "platform/raster/Blend.h"

namespace OrvanAV::Cmd::Video {

IMPLEMENT_DYNCREATE(CAlphaBlend, CVideoCmd)

void CAlphaBlend::CopyFrom(const CCmd& other) {
    if (const auto* const blend = dynamic_cast<const CAlphaBlend*>(&other)) {
        CVideoCmd::CopyFrom(other);
        m_opacity = blend->m_opacity;
        m_mode = blend->m_mode;
        m_placement = blend->m_placement;
    }
}

void CAlphaBlend::Serialize(CArchive& archive) {
    archive << std::int32_t{10};
    CVideoCmd::Serialize(archive);
    archive << m_opacity << static_cast<std::int32_t>(m_mode);
    m_placement.Serialize(archive);
}

CString CAlphaBlend::GetName() const {
    CString name;
    name.Format(u"Alpha Blend, op. %u, mode %u", m_opacity, m_mode);
    return name;
}

// --- Areas ---------------------------------------------------------------------------------------------------------
bool CAlphaBlend::ChangesAll() const {
    return m_mode == LayerBlend_CrossFade || m_mode == LayerBlend_Mask || m_mode == LayerBlend_LuminanceMask;
}

// A full mask leaves only what it covers.
CRect CAlphaBlend::GetOutputArea(const CRect& background, const CRect& layer) const {
    const bool isMask = m_mode == LayerBlend_Mask || m_mode == LayerBlend_LuminanceMask;
    return isMask && m_opacity == 255 ? background & layer : background | layer;
}

std::unique_ptr<CConfig> CAlphaBlend::GetPreConfig(const CPin&) {
    GetInputPin(0)->QueryPreConfig();
    GetInputPin(1)->QueryPreConfig();
    const CRect layer = m_placement.GetPlacedRect(GetPreConfigRect(*GetInputPin(1)));
    return std::make_unique<CVideoPreConfig>(GetPreConfigRect(*GetInputPin(0)) | layer);
}

void CAlphaBlend::DeriveInputRects(std::span<CRect> inputs, std::span<const CRect> outputs) const {
    inputs[0] = outputs[0] & GetPreConfigRect(*GetInputPin(0));
    inputs[1] = m_placement.GetRequiredRect(GetPreConfigRect(*GetInputPin(1)), outputs[0]);
}

// --- Pixels --------------------------------------------------------------------------------------------------------
static BlendMode::Type GetRasterMode(LayerBlend mode) {
    switch (mode) {
    case LayerBlend_Replace:
        return BlendMode::Copy;
    case LayerBlend_CrossFade:
        return BlendMode::Crossfade;
    case LayerBlend_Mask:
        return BlendMode::Mask;
    case LayerBlend_Unmask:
        return BlendMode::Clear;
    case LayerBlend_Multiply:
        return BlendMode::Multiply;
    case LayerBlend_Dodge:
        return BlendMode::Dodge;
    case LayerBlend_Burn:
        return BlendMode::Burn;
    case LayerBlend_Screen:
        return BlendMode::Screen;
    case LayerBlend_Lighten:
        return BlendMode::Lighten;
    case LayerBlend_Darken:
        return BlendMode::Darken;
    case LayerBlend_Hue:
        return BlendMode::Hue;
    case LayerBlend_Saturation:
        return BlendMode::Saturation;
    case LayerBlend_Difference:
        return BlendMode::Difference;
    case LayerBlend_Exclusion:
        return BlendMode::Exclusion;
    case LayerBlend_SoftLight:
        return BlendMode::Softlight;
    case LayerBlend_HardLight:
        return BlendMode::Hardlight;
    case LayerBlend_Overlay:
        return BlendMode::Overlay;
    case LayerBlend_Colour:
        return BlendMode::Colour;
    case LayerBlend_Luminance:
        return BlendMode::Luminance;
    case LayerBlend_LuminanceMask:
        return BlendMode::LuminanceMask;
    default:
        return BlendMode::Normal;
    }
}

// Without alpha where one of the two fills the output.
PixelFormat CAlphaBlend::GetOutputFormat(const CVideoFrame& background, const CVideoFrame& layer,
                                         const CRect& output) const {
    const auto isOpaque = [](const CVideoFrame& frame) {
        return !IsDrawnWithAlpha(frame.GetBitmap()->GetPixelFormat());
    };
    const bool isBackgroundFull = isOpaque(background) && (background.GetLogicalRect() & output) == output;
    const bool isLayerFull = isOpaque(layer) && m_placement.clip.IsEmpty() &&
                             m_placement.transform.IsScaleOrTranslate() &&
                             (m_placement.GetPlacedRect(layer.GetLogicalRect()) & output) == output;
    if (m_mode == LayerBlend_CrossFade ? isBackgroundFull && isLayerFull
                                       : isBackgroundFull && !ChangesAll() && m_mode != LayerBlend_Unmask) {
        return background.GetBitmap()->GetPixelFormat();
    }
    return m_mode == LayerBlend_Normal && m_opacity == 255 && isLayerFull ? layer.GetBitmap()->GetPixelFormat()
                                                                          : PixelFormat::Bgra32;
}

// The background as it is, when nobody else uses it and it has room; else a copy.
Kernel::CPtr<CVideoFrame> CAlphaBlend::MakeOutput(CVideoFrame& background, const CRect& output,
                                                  PixelFormat format) const {
    const CBitmap& pixels = *std::as_const(background).GetBitmap();
    const CRect kept = output & background.GetLogicalRect();
    const CRect area = background.ToBitmap(output), inside = background.ToBitmap(kept);
    if (background.GetUseCount() <= 1 && format == pixels.GetPixelFormat() &&
        (area & CRect(CPoint(), pixels.Size())) == area) {
        CBitmap& written = *background.GetBitmap();
        for (const CRect& beside : {CRect(area.left, area.top, area.right, inside.top),
                                    CRect(area.left, inside.bottom, area.right, area.bottom),
                                    CRect(area.left, inside.top, inside.left, inside.bottom),
                                    CRect(inside.right, inside.top, area.right, inside.bottom)}) {
            if (!beside.IsRectEmpty()) {
                written.Clear(0, beside & area);
            }
        }
        background.SetLogicalRect(output);
        background.SetValidRect(area);
        return &background;
    }
    Kernel::CPtr<CBitmap> bitmap;
    if (!GetBitmapAllocator()->CreateBitmapConstrained(bitmap, output.Width(), output.Height(), format, kept != output,
                                                       1)) {
        return nullptr;
    }
    bitmap->BitBlt(kept.left - output.left, kept.top - output.top, kept.Width(), kept.Height(), pixels, inside.left,
                   inside.top);
    const Kernel::CPtr<CVideoFrame> frame(new CVideoFrame);
    frame->SetBitmap(bitmap);
    frame->SetLogicalRect(output);
    frame->SetValidRect(CRect(CPoint(), output.Size()));
    return frame;
}

void CAlphaBlend::DrawLayer(CVideoFrame& output, const CVideoFrame& layer) const {
    const CRect placed = m_placement.GetPlacedRect(layer.GetLogicalRect());
    const CPoint toBitmap = output.ToBitmap(CRect()).TopLeft();
    const CRect area = ChangesAll() ? output.GetLogicalRect() : output.GetLogicalRect() & placed;
    O2DLtPlanar back;
    CPoint shift;
    if (m_placement.IsWholeShift(shift)) {
        back = O2DLtTranslate(-shift);
    } else {
        m_placement.transform.GetInverse(back); // a flattened layer was found empty before
    }
    const O2DLtPlanar toLayer = O2DLtTranslate(-toBitmap) + back + O2DLtTranslate(layer.ToBitmap(CRect()).TopLeft());
    O2DPolyDblPolygon clip = m_placement.clip;
    clip.Transform(O2DLtTranslate(toBitmap));
    BlendPicture(*output.GetBitmap(), area + toBitmap, *layer.GetBitmap(), layer.GetValidRect(), toLayer,
                 m_placement.quality, GetRasterMode(m_mode), m_opacity, &clip);
}

CmdResult CAlphaBlend::Execute() {
    CVideoFrame* const background = GetInputFrame(0);
    CVideoFrame* const layer = GetInputFrame(1);
    if (!background || !layer) {
        return CmdFailed;
    }
    const CRect placed = m_placement.GetPlacedRect(layer->GetLogicalRect());
    const CRect output = ClipToOutputRect(GetOutputArea(background->GetLogicalRect(), placed), 0);
    if (output.IsRectEmpty()) {
        return Deliver(0, CreateEmptyFrame());
    }
    const Kernel::CPtr<CVideoFrame> frame =
        MakeOutput(*background, output, GetOutputFormat(*background, *layer, output));
    if (!frame) {
        return CmdFailed;
    }
    DrawLayer(*frame, *layer);
    return Deliver(0, frame);
}

} // namespace OrvanAV::Cmd::Video
