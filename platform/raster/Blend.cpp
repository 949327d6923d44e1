#include "platform/raster/Blend.h"

#include "platform/raster/Coverage.h"
#include "platform/raster/MemoryBitmap.h"
#include "platform/raster/PixelLoops.h"
#include "platform/raster/PixelRows.h"
#include "platform/raster/Sampler.h"

namespace {

// A row of the destination as pixels with alpha: in place where there is room for it, else a copy that is stored at the
// end.
class DestinationRow {
public:
    DestinationRow(const PixelSurface& surface, int x, int y, int count, bool isReplaced)
        : m_at(surface.At(x, y)), m_bytes(surface.bytesPerPixel), m_count(count), m_hasAlpha(surface.hasAlpha) {
        if (m_bytes == 4) {
            m_pixels = reinterpret_cast<DWORD*>(m_at);
        } else {
            thread_local std::vector<DWORD> copy; // each thread works on one row at a time
            copy.resize(static_cast<std::size_t>(count));
            m_pixels = copy.data();
        }
        if (isReplaced) {
            return;
        }
        if (m_bytes != 4) {
            ConvertRow(reinterpret_cast<BYTE*>(m_pixels), 4, m_at, m_bytes, count);
        }
        if (!m_hasAlpha) {
            MakeOpaque(m_pixels, count);
        }
    }
    ~DestinationRow() {
        if (!m_hasAlpha) {
            ShowBeforeBlack(m_pixels, m_count);
        }
        if (m_bytes != 4) {
            ConvertRow(m_at, m_bytes, reinterpret_cast<const BYTE*>(m_pixels), 4, m_count);
        }
    }
    DWORD* GetPixels() { return m_pixels; }

private:
    BYTE* const m_at;
    const int m_bytes, m_count;
    const bool m_hasAlpha;
    DWORD* m_pixels;
};

struct Layer {
    PixelView picture;
    O2DLtPlanar toPicture;
    BlendWay way;
    int opacity; // 0 to 255
    ResampleOption::Type option = ResampleOption::Linear;
    bool smoothEdges = true;
    const O2DPolyDblPolygon* clip = nullptr;
    const Kernel::CBaseBitmap* mask = nullptr; // of the area
};

// Where the picture lies on the destination, within the clip.
O2DPolyDblPolygon GetOutline(const Layer& layer, const O2DLtPlanar& fromPicture) {
    O2DPolyDblPolygon outline{O2DDblRect(layer.picture.Bounds())};
    outline.Transform(fromPicture);
    if (layer.clip) {
        outline &= *layer.clip;
    }
    return outline;
}

// Is every pixel of the rectangle around the outline wholly inside it?
bool FillsItsPixels(const O2DPolyDblPolygon& outline, const Layer& layer) {
    const O2DDblRect box = outline.GetBBox();
    const auto whole = [](double edge) { return IsWhole(edge, 1e-3); };
    return !layer.clip && layer.toPicture.IsScaleOrTranslate() &&
           (!layer.smoothEdges || (whole(box.left) && whole(box.top) && whole(box.right) && whole(box.bottom)));
}

// The rest of the area meets a layer that is empty there.
void BlendEmpty(const PixelSurface& to, const CRect& area, const CRect& inside, const Layer& layer) {
    const std::vector<DWORD> empty(static_cast<std::size_t>(area.Width()));
    for (int y = area.top; y < area.bottom; ++y) {
        const bool beside = y >= inside.top && y < inside.bottom;
        const int parts[][2] = {{area.left, beside ? inside.left : area.right},
                                {beside ? inside.right : area.right, area.right}};
        for (const auto& [left, right] : parts) {
            if (left < right) {
                DestinationRow row(to, left, y, right - left, layer.way.replaces);
                layer.way.blend(row.GetPixels(), empty.data(), right - left, layer.opacity);
            }
        }
    }
}

bool Blend(const PixelSurface& to, CRect area, const Layer& layer) {
    O2DLtPlanar inverse;
    if (!layer.toPicture.GetInverse(inverse)) {
        return false;
    }
    const CPoint maskOrigin = area.TopLeft();
    area &= to.Bounds();
    const O2DPolyDblPolygon outline = GetOutline(layer, inverse);
    const bool simple = FillsItsPixels(outline, layer);
    const CRect box = simple ? outline.GetBBox().Round() : outline.GetBBox().RoundOut();
    const CRect inside = layer.picture.bits ? area & box : CRect();
    if (!layer.way.opacityInAlpha) {
        BlendEmpty(to, area, inside.IsRectEmpty() ? CRect(area.TopLeft(), CSize(0, 0)) : inside, layer);
    }
    if (inside.IsRectEmpty()) {
        return true;
    }
    CRasterMemoryBitmap coverage;
    if (!simple) {
        O2DPolyDblPolygon moved = outline;
        moved.Transform(O2DLtTranslate(-inside.left, -inside.top));
        coverage.Create(inside.Width(), inside.Height(), 8);
        DrawCoverage(coverage, moved);
    }
    const PictureSampler sampler(layer.picture, layer.toPicture, inside, layer.option);
#pragma omp parallel for if (inside.Width() * inside.Height() > 250000)
    for (int y = inside.top; y < inside.bottom; ++y) {
        const BYTE* const cover = simple ? nullptr : coverage.GetBits(CPoint(0, y - inside.top));
        int left = inside.left, right = inside.right;
        if (cover && layer.way.opacityInAlpha) { // nothing happens beside a turned picture
            while (left < right && !cover[left - inside.left]) {
                ++left;
            }
            while (right > left && !cover[right - 1 - inside.left]) {
                --right;
            }
        }
        if (left == right) {
            continue;
        }
        thread_local std::vector<DWORD> pixels;
        pixels.resize(static_cast<std::size_t>(right - left + 16));
        PixelLoops::Weaken(pixels.data(), sampler.FindRow(y, left, right, pixels.data()), right - left,
                           layer.way.opacityInAlpha ? layer.opacity : 255,
                           cover ? cover + (left - inside.left) : nullptr);
        if (layer.mask) {
            PixelLoops::Weaken(pixels.data(), right - left, 255,
                               layer.mask->GetBits(CPoint(left, y) - CSize(maskOrigin.x, maskOrigin.y)));
        }
        DestinationRow row(to, left, y, right - left, layer.way.replaces);
        layer.way.blend(row.GetPixels(), pixels.data(), right - left, layer.opacity);
    }
    return true;
}

// The part of a picture inside the clip, and a transform into that part.
PixelView Cut(const Kernel::CBaseBitmap& source, const CRect& clip, O2DLtPlanar& toSource) {
    const PixelView pixels = source.GetPixels();
    const CRect inside = clip & pixels.Bounds();
    toSource += O2DLtTranslate(-inside.left, -inside.top);
    return pixels.Part(inside);
}

PixelFormat GetFormat(const Kernel::CBaseBitmap& bitmap) {
    return bitmap.GetBitsPerPixel() == 24 ? PixelFormat::Bgr24 : PixelFormat::Bgra32;
}

BlendMode::Type GetMode(Texture::Blender blender) {
    constexpr BlendMode::Type Modes[] = {BlendMode::Copy, BlendMode::Normal, BlendMode::Crossfade, BlendMode::Mask,
                                         BlendMode::Clear};
    return blender >= Texture::Copy && blender <= Texture::Unmask ? Modes[blender] : BlendMode::Normal;
}

int ToByte(float opacity) {
    return static_cast<int>(std::clamp(opacity, 0.0f, 1.0f) * 255 + 0.5f);
}

} // namespace

PixelFormat Texture::Blend(Kernel::CBaseBitmap& destination, const Kernel::CBaseBitmap& source, const CRect& area,
                           const CPoint& sourcePoint, const CRect& sourceClip, Blender blender, float opacity) {
    const O2DLtTranslate toSource(sourcePoint.x - area.left, sourcePoint.y - area.top);
    return XfBlend(destination, source, toSource, area, sourceClip, nullptr, blender, opacity, false, 0);
}

PixelFormat Texture::XfBlend(Kernel::CBaseBitmap& destination, const Kernel::CBaseBitmap& source,
                             const O2DLtPlanar& toSource, const CRect& area, const CRect& sourceClip,
                             const O2DPolyDblPolygon* clip, Blender blender, float opacity, bool smoothEdges,
                             int sampler) {
    Layer layer{{}, toSource, GetBlendWay(GetMode(blender)), ToByte(opacity)};
    layer.picture = Cut(source, sourceClip, layer.toPicture);
    layer.option = sampler > 0   ? ResampleOption::CubicTaylor
                   : smoothEdges ? ResampleOption::Linear
                                 : ResampleOption::Nearest;
    layer.smoothEdges = smoothEdges;
    layer.clip = clip && !clip->IsEmpty() ? clip : nullptr;
    ::Blend(destination.GetSurface(), area, layer);
    return GetFormat(destination);
}

void Texture::BlendToBlack(Kernel::CBaseBitmap& destination, const Kernel::CBaseBitmap& source, const CRect& area,
                           const CPoint& sourcePoint) {
    PixelSurface to = destination.GetSurface();
    to.hasAlpha = false; // so that it becomes opaque
    const PixelView from = source.GetPixels();
    const CSize shift(sourcePoint.x - area.left, sourcePoint.y - area.top);
    const CRect inside = area & to.Bounds() & (from.Bounds() - CPoint(shift.cx, shift.cy));
    for (int y = inside.top; y < inside.bottom; ++y) {
        DestinationRow row(to, inside.left, y, inside.Width(), true);
        std::memcpy(row.GetPixels(), from.At(inside.left + shift.cx, y + shift.cy),
                    static_cast<std::size_t>(inside.Width()) * 4);
    }
}

void BlendLayer(Kernel::CBaseBitmap& destination, const Kernel::CBaseBitmap& source, int opacity, BlendMode::Type mode,
                const Kernel::CBaseBitmap* mask) {
    const CRect from = source.GetClipRect(), to = destination.GetClipRect();
    Layer layer{{}, O2DLtTranslate(from.left - to.left, from.top - to.top), GetBlendWay(mode), opacity};
    layer.picture = Cut(source, from, layer.toPicture);
    layer.mask = mask;
    Blend(destination.GetSurface(), to, layer);
}

void BlendLayerLT(Kernel::CBaseBitmap& destination, const Kernel::CBaseBitmap& source, const O2DLtPlanar& toSource,
                  int opacity, BlendMode::Type mode, const Kernel::CBaseBitmap* mask) {
    Layer layer{{}, toSource, GetBlendWay(mode), opacity, ResampleOption::CubicTaylor};
    layer.picture = Cut(source, source.GetClipRect(), layer.toPicture);
    layer.mask = mask;
    Blend(destination.GetSurface(), destination.GetClipRect(), layer);
}

bool BlendPicture(Kernel::CBaseBitmap& destination, const CRect& area, const Kernel::CBaseBitmap& source,
                  const CRect& sourceRect, const O2DLtPlanar& toSource, ResampleOption::Type option,
                  BlendMode::Type mode, int opacity, const O2DPolyDblPolygon* clip, bool smoothEdges) {
    Layer layer{{}, toSource, GetBlendWay(mode), opacity, option, smoothEdges && option != ResampleOption::Nearest};
    layer.clip = clip && !clip->IsEmpty() ? clip : nullptr;
    layer.picture = Cut(source, sourceRect, layer.toPicture);
    return Blend(destination.GetSurface(), area, layer);
}

DWORD BlendColours(DWORD destination, DWORD source, int opacity, BlendMode::Type mode) {
    const BlendWay way = GetBlendWay(mode);
    if (way.opacityInAlpha) {
        PixelLoops::Weaken(&source, 1, opacity, nullptr);
    }
    way.blend(&destination, &source, 1, opacity);
    return destination;
}
