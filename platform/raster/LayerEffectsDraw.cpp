// How layer effects are made. All of them begin with the layer's alpha as a mask: blurred and moved it is a shadow or a
// glow, and as a landscape with light on it a bevel.

#include "platform/raster/Blend.h"
#include "platform/raster/Convolver.h"
#include "platform/raster/LayerEffects.h"
#include "platform/raster/MemoryBitmap.h"
#include "platform/raster/PixelRows.h"

#include <numbers>

namespace {

// A blur's strength by the radius that people set.
double GetStrength(double radius) {
    return std::max(radius, 0.0) / 2;
}

// --- Masks: one number for each pixel of a rectangle, 0 to 255 ------------------------------------------------------
class Mask {
public:
    explicit Mask(const CSize& size)
        : m_size(size), m_values(static_cast<std::size_t>(size.cx) * static_cast<std::size_t>(size.cy)) {}

    BYTE* GetRow(int y) { return m_values.data() + std::ptrdiff_t{y} * Width(); }
    const BYTE* GetRow(int y) const { return m_values.data() + std::ptrdiff_t{y} * Width(); }
    int Width() const { return m_size.cx; }
    int Height() const { return m_size.cy; }

    template<class Function>
    void Change(Function&& function) { // function(value, x, y) answers the new one
        for (int y = 0; y < Height(); ++y) {
            BYTE* const row = GetRow(y);
            for (int x = 0; x < Width(); ++x) {
                row[x] = static_cast<BYTE>(std::clamp(function(int{row[x]}, x, y), 0, 255));
            }
        }
    }

    Mask GetBlurred(double strength, const O2DDblPoint& move = {}) const {
        Mask result(m_size);
        CRasterMemoryBitmap blurred;
        const PixelView pixels{m_values.data(), Width(), Height(), Width(), 1, false};
        BlurPicture(blurred, pixels, pixels.Bounds(), std::max(strength, 0.01), true, move);
        for (int y = 0; y < Height() && blurred.GetBits(); ++y) {
            const BYTE* pixel = blurred.GetBits(CPoint(0, y));
            std::generate_n(result.GetRow(y), Width(), [&] {
                const DWORD value = DWORD{pixel[0]} * pixel[3];
                pixel += 4;
                return static_cast<BYTE>(Div255(value));
            });
        }
        return result;
    }

private:
    CSize m_size;
    std::vector<BYTE> m_values;
};

// A colour as strong as the mask.
CRasterMemoryBitmap GetPicture(const Mask& mask, COLORREF colour, int opacity, double intensity = 1) {
    CRasterMemoryBitmap picture(mask.Width(), mask.Height(), 32);
    const DWORD pixel = RGB(GetBValue(colour), GetGValue(colour), GetRValue(colour));
    DWORD pixels[256];
    for (int i = 0; i < 256; ++i) {
        pixels[i] = pixel | static_cast<DWORD>(std::clamp(i * intensity, 0.0, 255.0) * opacity / 255 + 0.5) << 24;
    }
    for (int y = 0; y < mask.Height() && picture.GetBits(); ++y) {
        auto* const row = reinterpret_cast<DWORD*>(picture.GetBits(CPoint(0, y)));
        std::transform(mask.GetRow(y), mask.GetRow(y) + mask.Width(), row, [&](BYTE value) { return pixels[value]; });
    }
    return picture;
}

Mask GetAlpha(const Kernel::CBaseBitmap& picture) {
    Mask alpha(picture.Size());
    for (int y = 0; y < picture.Height(); ++y) {
        const BYTE* const row = picture.GetBits(CPoint(0, y));
        for (int x = 0; x < picture.Width(); ++x) {
            alpha.GetRow(y)[x] = row[x * 4 + 3];
        }
    }
    return alpha;
}

void SetAlpha(Kernel::CBaseBitmap& picture, const Mask& alpha) {
    for (int y = 0; y < picture.Height(); ++y) {
        BYTE* const row = picture.GetBits(CPoint(0, y));
        for (int x = 0; x < picture.Width(); ++x) {
            row[x * 4 + 3] = alpha.GetRow(y)[x];
        }
    }
}

// What is left of a layer's alpha when its edges are made soft towards the inside.
Mask GetFeathered(const Mask& alpha, double strength) {
    const Mask blurred = alpha.GetBlurred(strength);
    Mask result = alpha;
    result.Change([&](int value, int x, int y) { return value * std::max(2 * blurred.GetRow(y)[x] - 255, 0) / 255; });
    return result;
}

// --- Bevels --------------------------------------------------------------------------------------------------------
struct Light {
    Mask bright, dark;
};

Light GetLight(const Mask& alpha, const CBevelEmbossEffect& bevel, double scale) {
    const double strength =
        std::hypot(GetStrength(bevel.GetGradRadius() * scale), GetStrength(bevel.GetHeightRadius() * scale));
    const Mask height = alpha.GetBlurred(strength);
    const int reach = std::max(RoundToInt(strength / 2), 1); // differences of neighbours would show steps
    const double steepness = bevel.GetDepth() * scale / 255 / (2 * reach) * (bevel.GetInvert() ? -1 : 1);
    const double elevation = std::clamp(bevel.GetElevation(), 5.0, 85.0) * std::numbers::pi / 180;
    const double flat = std::sin(elevation);
    const double toLightX = -std::cos(bevel.GetAngle()) * std::cos(elevation);
    const double toLightY = -std::sin(bevel.GetAngle()) * std::cos(elevation);

    Light light{alpha, alpha};
    for (int y = 0; y < alpha.Height(); ++y) {
        const BYTE* const above = height.GetRow(std::max(y - reach, 0));
        const BYTE* const below = height.GetRow(std::min(y + reach, alpha.Height() - 1));
        const BYTE* const row = height.GetRow(y);
        for (int x = 0; x < alpha.Width(); ++x) {
            const double slopeX =
                (row[std::min(x + reach, alpha.Width() - 1)] - row[std::max(x - reach, 0)]) * steepness;
            const double slopeY = (below[x] - above[x]) * steepness;
            const double facing = flat - slopeX * toLightX - slopeY * toLightY;
            const double lit = facing / std::sqrt(slopeX * slopeX + slopeY * slopeY + 1) - flat;
            light.bright.GetRow(y)[x] = static_cast<BYTE>(std::clamp(lit / (1 - flat), 0.0, 1.0) * 255);
            light.dark.GetRow(y)[x] = static_cast<BYTE>(std::clamp(-lit / flat, 0.0, 1.0) * 255);
        }
    }
    if (bevel.GetLightingBlur() > 0) {
        light.bright = light.bright.GetBlurred(GetStrength(bevel.GetLightingBlur() * scale));
        light.dark = light.dark.GetBlurred(GetStrength(bevel.GetLightingBlur() * scale));
    }
    return light;
}

// --- A layer and what is drawn with it
// -------------------------------------------------------------------------------- All pictures here cover the same
// rectangle: what the effects can reach.
class Composition {
public:
    Composition(const CLayerEffects& effects, const Kernel::CBaseBitmap& layer, const CRect& part, const CPoint& place,
                const CSize& size)
        : m_effects(effects), m_scale(effects.GetScale()), m_body(size.cx, size.cy, 32), m_alpha(CSize()) {
        m_body.BitBlt(place.x, place.y, part.Width(), part.Height(), layer, part.left, part.top);
        if (const auto* blur = Get<CBlurredAlphaEffect>(Effect::Blur)) {
            CRasterMemoryBitmap blurred;
            BlurPicture(blurred, m_body.GetPixels(), m_body.GetPixels().Bounds(),
                        std::max(GetStrength(blur->GetRadius() * m_scale), 0.01), true, {});
            m_body.BitBlt(0, 0, size.cx, size.cy, blurred, 0, 0);
        }
        m_alpha = GetAlpha(m_body);
    }

    // Gives everything to a function, from the lowest to the highest: draw(picture, mode).
    template<class Draw>
    void Compose(Draw&& draw, BlendMode::Type mode) {
        if (const auto* shadow = Get<CShadowEffect>(Effect::OuterShadow)) {
            draw(GetSoft(*shadow, GetDistance(*shadow)), shadow->GetPrimaryBlendMode());
        }
        if (const auto* glow = Get<CGlowEffect>(Effect::OuterGlow)) {
            draw(GetSoft(*glow, {}), glow->GetPrimaryBlendMode());
        }
        std::vector<std::pair<const CBevelEmbossEffect*, Light>> bevels;
        for (const Effect::Type type : {Effect::BevelEmboss, Effect::PhongBevel}) {
            if (const auto* bevel = Get<CBevelEmbossEffect>(type)) {
                bevels.emplace_back(bevel, GetLight(m_alpha, *bevel, m_scale));
                if (bevel->GetBevelType() != Bevel::Inner) {
                    DrawLight(*bevel, bevels.back().second, bevel->GetBevelType() == Bevel::Pillow, draw);
                }
            }
        }
        ChangeBody(bevels);
        draw(m_body, mode);
    }

private:
    template<class T>
    const T* Get(Effect::Type type) const { // null when it is off
        const auto* const effect = dynamic_cast<const T*>(m_effects.GetEffect(type));
        return effect && effect->IsOn() ? effect : nullptr;
    }

    O2DDblPoint GetDistance(const CShadowEffect& shadow) const {
        return O2DDblPoint(std::cos(shadow.GetAngle()), std::sin(shadow.GetAngle())) * (shadow.GetDistance() * m_scale);
    }

    CRasterMemoryBitmap GetSoft(const CBlurredAlphaEffect& effect, const O2DDblPoint& move) const {
        return GetPicture(m_alpha.GetBlurred(GetStrength(effect.GetRadius() * m_scale), move),
                          effect.GetPrimaryColour(), effect.GetPrimaryOpacity(), effect.GetIntensity());
    }

    // The same within the layer: what the blurred outline leaves free.
    CRasterMemoryBitmap GetInnerSoft(const CBlurredAlphaEffect& effect, const O2DDblPoint& move, bool fromEdge) const {
        Mask mask = m_alpha.GetBlurred(GetStrength(effect.GetRadius() * m_scale), move);
        if (fromEdge) {
            mask.Change([](int value, int, int) { return 255 - value; });
        }
        return GetPicture(mask, effect.GetPrimaryColour(), effect.GetPrimaryOpacity(), effect.GetIntensity());
    }

    template<class Draw>
    static void DrawLight(const CBevelEmbossEffect& bevel, const Light& light, bool inverted, Draw&& draw) {
        draw(GetPicture(inverted ? light.bright : light.dark, bevel.GetPrimaryColour(), bevel.GetPrimaryOpacity()),
             bevel.GetPrimaryBlendMode());
        draw(GetPicture(inverted ? light.dark : light.bright, bevel.GetSecondaryColour(), bevel.GetSecondaryOpacity()),
             bevel.GetSecondaryBlendMode());
    }

    // What happens within the layer changes its colours only.
    void ChangeBody(const std::vector<std::pair<const CBevelEmbossEffect*, Light>>& bevels) {
        const auto draw = [&](const CRasterMemoryBitmap& picture, BlendMode::Type mode) {
            BlendLayer(m_body, picture, 255, mode);
        };
        Mask all = m_alpha;
        all.Change([](int, int, int) { return 255; });
        SetAlpha(m_body, all);
        if (const auto* fill = Get<CLayerEffect>(Effect::ColourFill)) {
            draw(GetPicture(all, fill->GetPrimaryColour(), fill->GetPrimaryOpacity()), fill->GetPrimaryBlendMode());
        }
        if (const auto* glow = Get<CInnerGlowEffect>(Effect::InnerGlow)) {
            draw(GetInnerSoft(*glow, {}, glow->GetEdge()), glow->GetPrimaryBlendMode());
        }
        if (const auto* shadow = Get<CShadowEffect>(Effect::InnerShadow)) {
            draw(GetInnerSoft(*shadow, GetDistance(*shadow), true), shadow->GetPrimaryBlendMode());
        }
        for (const auto& [bevel, light] : bevels) {
            if (bevel->GetBevelType() != Bevel::Outer) {
                DrawLight(*bevel, light, false, draw);
            }
            const auto* const phong = dynamic_cast<const CPhongBevelEffect*>(bevel);
            if (phong && phong->ChangesOpacity()) {
                m_alpha = GetFeathered(m_alpha, GetStrength(phong->GetGradRadius() * m_scale));
            }
        }
        SetAlpha(m_body, m_alpha);
    }

    const CLayerEffects& m_effects;
    const double m_scale;
    CRasterMemoryBitmap m_body;
    Mask m_alpha;
};

// How far an effect reaches beyond the layer, to all sides.
int GetReach(const CLayerEffect& effect, double scale) {
    const auto blur = [&](double radius) { return CConvolver::GetGaussianRadius(GetStrength(radius * scale)) + 1; };
    if (!effect.IsOn() || effect.GetType() == Effect::InnerShadow || effect.GetType() == Effect::InnerGlow ||
        effect.GetType() == Effect::Source) {
        return 0;
    }
    if (const auto* shadow = dynamic_cast<const CShadowEffect*>(&effect)) {
        return blur(shadow->GetRadius()) + static_cast<int>(std::ceil(std::abs(shadow->GetDistance() * scale)));
    }
    if (const auto* soft = dynamic_cast<const CBlurredAlphaEffect*>(&effect)) {
        return blur(soft->GetRadius());
    }
    const auto* const bevel = dynamic_cast<const CBevelEmbossEffect*>(&effect);
    return bevel && bevel->GetBevelType() != Bevel::Inner
               ? 2 * blur(bevel->GetGradRadius()) + blur(bevel->GetHeightRadius()) + blur(bevel->GetLightingBlur())
               : 0;
}

} // namespace

CRect CLayerEffects::GetOutputRect(const CRect& layer, const CRect* clip, double scale) const {
    int farthest = 0;
    for (const auto& effect : m_effects) {
        if (effect->GetType() != Effect::Blur) {
            farthest = std::max(farthest, GetReach(*effect, m_scale * scale));
        }
    }
    const int reach = farthest + GetReach(*GetEffect(Effect::Blur), m_scale * scale); // shadows of blurred layers
    CRect result = layer;
    if (!layer.IsRectEmpty()) {
        result.InflateRect(reach, reach);
    }
    return clip ? result & *clip : result;
}

CRect CLayerEffects::GetInputRect(const CRect& layer, const CRect& output, const CRect* clip) const {
    const CRect needed = GetOutputRect(output, clip); // what reaches out reaches as far back
    return layer.IsRectEmpty() ? needed : needed & layer;
}

void CLayerEffects::Open(Kernel::CBaseBitmap* bitmap, const CRect* layer, const CPoint& origin) {
    m_layer = bitmap;
    m_origin = origin;
    m_layerRect = layer ? *layer : CRect(origin, bitmap->Size());
}
void CLayerEffects::Close() {
    m_layer = nullptr;
}

void CLayerEffects::PreProcess(Kernel::CBaseBitmap& bitmap) const {
    const auto* const soft = static_cast<const CBlurredAlphaEffect*>(GetEffect(Effect::Source));
    if (soft->IsOn() && bitmap.GetBitsPerPixel() == 32 && bitmap.GetBits()) {
        SetAlpha(bitmap, GetFeathered(GetAlpha(bitmap), GetStrength(soft->GetRadius() * m_scale)));
    }
}

void CLayerEffects::Draw(Kernel::CBaseBitmap& destination, const O2DLtBase* transform, int opacity,
                         BlendMode::Type mode, ResampleOption::Type option) const {
    const CRect all = GetOutputRect(m_layerRect);
    O2DLtPlanar toLayer;
    if (!m_layer || all.IsRectEmpty() || (transform && !O2DLtPlanar(*transform).GetInverse(toLayer))) {
        return;
    }
    toLayer += O2DLtTranslate(-all.left, -all.top);
    const CRect part = m_layerRect - m_origin;
    Composition composition(*this, *m_layer, part, m_layerRect.TopLeft() - CSize(all.left, all.top), all.Size());
    composition.Compose(
        [&](const CRasterMemoryBitmap& picture, BlendMode::Type way) {
            BlendPicture(destination, destination.GetClipRect(), picture, picture.GetPixels().Bounds(), toLayer, option,
                         way, opacity);
        },
        mode);
}
