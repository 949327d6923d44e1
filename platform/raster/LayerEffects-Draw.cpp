// How layer effects are made. All of them begin with the layer's alpha as a mask: blurred and moved it is a shadow or a
// glow, and as a landscape with light on it a bevel.

#include "platform/kernel/Processor.h"
#include "platform/raster/Blend.h"
#include "platform/raster/Convolver.h"
#include "platform/raster/LayerEffects.h"
#include "platform/raster/MemoryBitmap.h"
#include "platform/raster/PixelRows.h"
#include "platform/raster/Sampler.h"

#include <list>
#include <numbers>

namespace {

// Within what memory and time allow, whatever a film holds and however far it is zoomed.
double Limit(double pixels, double least, double most) {
    return pixels > least ? std::min(pixels, most) : least;
}

// A blur's strength by the radius that people set.
double GetStrength(double radius) {
    return Limit(radius / 2, 0, 250);
}

O2DDblPoint GetMove(const CShadowEffect& shadow, double scale) {
    const double distance = shadow.GetDistance() * scale;
    return {Limit(std::cos(shadow.GetAngle()) * distance, -1000, 1000),
            Limit(std::sin(shadow.GetAngle()) * distance, -1000, 1000)};
}

// Memory that the thread has used before. Each frame needs the same again, and fresh memory takes longer than drawing.
class Scratch : public std::vector<BYTE> {
public:
    Scratch(const CSize& size, int bytesPerPixel, BYTE value) {
        const std::size_t count = static_cast<std::size_t>(size.cx) * static_cast<std::size_t>(size.cy * bytesPerPixel);
        const auto fits = [=](const vector& spare) {
            return spare.capacity() >= count && spare.capacity() < 2 * count;
        };
        if (const auto spare = std::ranges::find_if(s_spares, fits); spare != s_spares.end()) {
            swap(*spare);
            s_spares.erase(spare);
        }
        assign(count, value);
    }
    Scratch(Scratch&&) = default;
    Scratch& operator=(Scratch&& other) { return swap(other), *this; }
    ~Scratch() {
        constexpr std::size_t Most = 32 << 20; // all that a picture in HD needs
        if (!empty()) {
            s_spares.push_front(std::move(*this));
        }
        std::size_t kept = 0;
        std::erase_if(s_spares, [&](const vector& spare) { return (kept += spare.capacity() + 4096) > Most; });
    }

private:
    static inline thread_local std::list<vector> s_spares; // the latest first
};

// --- Masks: one number for each pixel of a rectangle, 0 to 255 ------------------------------------------------------
class Mask {
public:
    explicit Mask(const CSize& size, BYTE value = 0) : m_size(size), m_values(size, 1, value) {}

    BYTE* GetRow(int y) { return m_values.data() + std::ptrdiff_t{y} * Width(); }
    const BYTE* GetRow(int y) const { return m_values.data() + std::ptrdiff_t{y} * Width(); }
    int Width() const { return m_size.cx; }
    int Height() const { return m_size.cy; }

    template<class Function>
    void Change(const Mask& other, Function function) { // new value = function(value, value of `other`)
        BYTE* const values = m_values.data();
        const BYTE* const others = other.m_values.data();
        const std::size_t count = m_values.size();
#pragma omp simd
        for (std::size_t i = 0; i < count; ++i) {
            values[i] = static_cast<BYTE>(function(values[i], others[i]));
        }
    }

    Mask GetBlurred(double strength, const O2DDblPoint& move = {}) const {
        Mask result(m_size);
        const PixelView pixels{m_values.data(), Width(), Height(), Width(), 1, false};
        BlurPicture({result.GetRow(0), Width(), Height(), Width(), 1, false}, pixels, {},
                    {strength, GaussianBlur::InTheVoid(pixels.Bounds()), move});
        return result;
    }

private:
    CSize m_size;
    Scratch m_values;
};

// A colour as strong as a mask.
struct Tint {
    const Mask& mask;
    COLORREF colour;
    int opacity;
    double intensity = 1;
};

// Where the pictures of a composition go. They all begin at the same place.
class Canvas {
public:
    Canvas(Kernel::CBaseBitmap& bitmap, const O2DLtPlanar& toPictures = {}, int opacity = 255,
           ResampleOption::Type option = ResampleOption::Nearest)
        : m_bitmap(bitmap), m_toPictures(toPictures), m_opacity(opacity), m_option(option) {}

    void Draw(const Kernel::CBaseBitmap& picture, const CRect& part, const CPoint& place, BlendMode::Type mode) const {
        BlendPicture(m_bitmap, m_bitmap.GetClipRect(), picture, part,
                     m_toPictures + O2DLtTranslate(part.left - place.x, part.top - place.y), m_option, mode, m_opacity);
    }

    // Where pixels fall on pixels, a few rows at a time: they stay in the processor's cache.
    void Draw(const Tint& tint, BlendMode::Type mode) const {
        const Mask& mask = tint.mask;
        const bool inBands =
            m_toPictures.IsTranslate() && IsWhole(m_toPictures.GetM23(), 1e-6) && GetBlendWay(mode).opacityInAlpha;
        CRasterMemoryBitmap band(mask.Width(), inBands ? 32 : mask.Height(), 32);
        const DWORD pixel = RGB(GetBValue(tint.colour), GetGValue(tint.colour), GetRValue(tint.colour));
        DWORD pixels[256];
        for (int i = 0; i < 256; ++i) {
            const double alpha = Limit(Limit(i * tint.intensity, 0, 255) * tint.opacity / 255, 0, 255);
            pixels[i] = pixel | static_cast<DWORD>(alpha + 0.5) << 24;
        }
        for (int top = 0; top < mask.Height() && band.GetBits(); top += band.Height()) {
            const int rows = std::min(band.Height(), mask.Height() - top);
            std::transform(mask.GetRow(top), mask.GetRow(top + rows), reinterpret_cast<DWORD*>(band.GetBits()),
                           [&](BYTE value) { return pixels[value]; });
            Draw(band, {0, 0, mask.Width(), rows}, {0, top}, mode);
        }
    }

private:
    Kernel::CBaseBitmap& m_bitmap;
    const O2DLtPlanar m_toPictures;
    const int m_opacity;
    const ResampleOption::Type m_option;
};

PIXEL_LOOP void CopyAlpha(BYTE* to, const DWORD* pixels, int count) {
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        to[i] = static_cast<BYTE>(pixels[i] >> 24);
    }
}

PIXEL_LOOP void PutAlpha(DWORD* pixels, const BYTE* alpha, int count) {
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        pixels[i] = (pixels[i] & 0xFFFFFF) | DWORD{alpha[i]} << 24;
    }
}

// Of a part of a picture with 32 bits a pixel, at a place in a mask of this size.
Mask GetAlpha(const Kernel::CBaseBitmap& picture, const CRect& part, const CPoint& place, const CSize& size) {
    Mask alpha(size);
    for (int y = 0; y < part.Height(); ++y) {
        const auto* const row = reinterpret_cast<const DWORD*>(picture.GetBits(CPoint(part.left, part.top + y)));
        CopyAlpha(alpha.GetRow(place.y + y) + place.x, row, part.Width());
    }
    return alpha;
}
Mask GetAlpha(const Kernel::CBaseBitmap& picture) {
    return GetAlpha(picture, CRect(CPoint(), picture.Size()), {}, picture.Size());
}

void SetAlpha(Kernel::CBaseBitmap& picture, const Mask& alpha) {
    for (int y = 0; y < picture.Height(); ++y) {
        PutAlpha(reinterpret_cast<DWORD*>(picture.GetBits(CPoint(0, y))), alpha.GetRow(y), picture.Width());
    }
}

// What is left of a layer's alpha when its edges are made soft towards the inside.
Mask GetFeathered(const Mask& alpha, double strength) {
    Mask result = alpha.GetBlurred(strength);
    result.Change(alpha, [](int soft, int value) { return value * (soft > 127 ? 2 * soft - 255 : 0) / 255; });
    return result;
}

// --- Bevels --------------------------------------------------------------------------------------------------------
struct Light {
    Mask bright, dark;
};

// The layer as a landscape, which rises from its edges.
class Relief {
public:
    Relief(const Mask& alpha, const CBevelEmbossEffect& bevel, double scale)
        : m_strength(
              std::hypot(GetStrength(bevel.GetGradRadius() * scale), GetStrength(bevel.GetHeightRadius() * scale))),
          m_reach(std::max(RoundToInt(m_strength / 2), 1)),
          m_steepness(bevel.GetDepth() * scale / 255 / (2 * m_reach) * (bevel.GetInvert() ? -1 : 1)),
          m_height(alpha.GetBlurred(m_strength)) {}

    void Smooth(double strength) { m_height = m_height.GetBlurred(strength); }

    // Calls function(x, slope to the right, slope downwards) for each pixel of a row.
    template<class Function>
    void ForSlopes(int y, Function function) const {
        const int width = m_height.Width();
        const BYTE* const above = m_height.GetRow(std::max(y - m_reach, 0));
        const BYTE* const below = m_height.GetRow(std::min(y + m_reach, m_height.Height() - 1));
        const BYTE* const row = m_height.GetRow(y);
        for (int x = 0; x < width; ++x) {
            const int across = row[std::min(x + m_reach, width - 1)] - row[std::max(x - m_reach, 0)];
            function(x, across * m_steepness, (below[x] - above[x]) * m_steepness);
        }
    }

private:
    double m_strength;
    int m_reach; // differences of neighbours would show steps
    double m_steepness;
    Mask m_height;
};

Light GetLight(const Mask& alpha, const CBevelEmbossEffect& bevel, double scale) {
    const Relief relief(alpha, bevel, scale);
    const double elevation = Limit(bevel.GetElevation(), 5, 85) * std::numbers::pi / 180;
    const double flat = std::sin(elevation);
    const double toLightX = -std::cos(bevel.GetAngle()) * std::cos(elevation);
    const double toLightY = -std::sin(bevel.GetAngle()) * std::cos(elevation);

    // A slope gleams when it faces half way between the light and the eye.
    const bool glossy = bevel.GetType() == Effect::PhongBevel;
    const auto gleam = [&](double facingBoth) {
        return std::pow(std::max(facingBoth, 0.0) / std::sqrt(2 + 2 * flat), 40);
    };
    const double flatGleam = gleam(flat + 1);

    const CSize size(alpha.Width(), alpha.Height());
    Light light{Mask(size), Mask(size)};
    for (int y = 0; y < alpha.Height(); ++y) {
        relief.ForSlopes(y, [&](int x, double slopeX, double slopeY) {
            if (slopeX == 0 && slopeY == 0) { // most of a layer is flat
                return;
            }
            const double facing = flat - slopeX * toLightX - slopeY * toLightY;
            const double length = std::sqrt(slopeX * slopeX + slopeY * slopeY + 1), lit = facing / length - flat;
            const double bright =
                glossy ? (gleam((facing + 1) / length) - flatGleam) / (1 - flatGleam) : lit / (1 - flat);
            light.bright.GetRow(y)[x] = static_cast<BYTE>(std::clamp(bright, 0.0, 1.0) * 255);
            light.dark.GetRow(y)[x] = static_cast<BYTE>(std::clamp(-lit / flat, 0.0, 1.0) * 255);
        });
    }
    if (bevel.GetLightingBlur() > 0) {
        light.bright = light.bright.GetBlurred(GetStrength(bevel.GetLightingBlur() * scale));
        light.dark = light.dark.GetBlurred(GetStrength(bevel.GetLightingBlur() * scale));
    }
    return light;
}

// Slopes look to the sides of what is mirrored. So do the ends of the layer, a little: else all that is flat would have
// one colour.
void DrawMirrored(Kernel::CBaseBitmap& picture, const LayerMirror& mirror, const Relief& relief, const CRect& area) {
    constexpr double ByPlace = 0.2, BySlope = 0.3, Unit = 256 * LayerMirror::Size;
    const PlaceSampler sampler(mirror.GetPixels());
    std::vector<PixelLoops::Place> places(static_cast<std::size_t>(picture.Width()));
    for (int y = 0; y < picture.Height(); ++y) {
        const double down = 0.5 + ByPlace * std::clamp(GetPlace(y, area.top, area.bottom), -1.0, 1.0);
        relief.ForSlopes(y, [&](int x, double slopeX, double slopeY) {
            const double across = 0.5 + ByPlace * std::clamp(GetPlace(x, area.left, area.right), -1.0, 1.0);
            const double turn = BySlope / std::sqrt(slopeX * slopeX + slopeY * slopeY + 1);
            places[static_cast<std::size_t>(x)] = {static_cast<std::int32_t>((across - slopeX * turn) * Unit),
                                                   static_cast<std::int32_t>((down - slopeY * turn) * Unit)};
        });
        sampler.GetPixels(places.data(), reinterpret_cast<DWORD*>(picture.GetBits(CPoint(0, y))), picture.Width());
    }
}

// --- A layer and what is drawn with it -----------------------------------------------------------------------------
// All masks here cover the same rectangle: what the effects can reach. The layer lies at a place in it.
class Composition {
public:
    Composition(const CLayerEffects& effects, const Kernel::CBaseBitmap& layer, const CRect& part, const CPoint& place,
                const CSize& size, const CRect& whole)
        : m_effects(effects), m_scale(effects.GetScale()), m_size(size), m_whole(whole), m_layer(&layer), m_part(part),
          m_place(place), m_alpha(CSize()) {
        if (const auto* blur = Get<CBlurredAlphaEffect>(Effect::Blur)) {
            const PixelView sharp = layer.GetPixels().Part(part);
            CreateBody();
            BlurPicture(m_body.GetSurface(), sharp, {-place.x, -place.y},
                        {GetStrength(blur->GetRadius() * m_scale), GaussianBlur::InTheVoid(sharp.Bounds())});
            UseBody();
        } else if (!IsDrawnWithAlpha(layer.GetPixelFormat())) {
            OwnLayer();
        }
        m_alpha = GetAlpha(*m_layer, m_part, m_place, size);
    }

    // From the lowest to the highest.
    void Compose(const Canvas& canvas, BlendMode::Type mode) {
        if (const auto* shadow = Get<CShadowEffect>(Effect::OuterShadow)) {
            DrawSoft(canvas, *shadow, GetMove(*shadow, m_scale));
        }
        if (const auto* glow = Get<CGlowEffect>(Effect::OuterGlow)) {
            DrawSoft(canvas, *glow, {});
        }
        std::vector<std::pair<const CBevelEmbossEffect*, Light>> bevels;
        for (const Effect::Type type : {Effect::BevelEmboss, Effect::PhongBevel}) {
            if (const auto* bevel = Get<CBevelEmbossEffect>(type)) {
                bevels.emplace_back(bevel, GetLight(m_alpha, *bevel, m_scale));
                if (bevel->GetBevelType() != Bevel::Inner) {
                    DrawLight(*bevel, bevels.back().second, bevel->GetBevelType() == Bevel::Pillow, canvas);
                }
            }
        }
        if (!bevels.empty() || Get<CLayerEffect>(Effect::ColourFill) || Get<CLayerEffect>(Effect::InnerGlow) ||
            Get<CLayerEffect>(Effect::InnerShadow)) {
            ChangeBody(bevels);
        }
        canvas.Draw(*m_layer, m_part, m_place, mode);
    }

private:
    template<class T>
    const T* Get(Effect::Type type) const { // null when it is off
        const auto* const effect = dynamic_cast<const T*>(m_effects.GetEffect(type));
        return effect && effect->IsOn() ? effect : nullptr;
    }

    // From now on the layer is a copy that may be changed, as large as the masks.
    void OwnLayer() {
        if (m_layer != &m_body) {
            CreateBody();
            m_body.BitBlt(m_place.x, m_place.y, m_part.Width(), m_part.Height(), *m_layer, m_part.left, m_part.top);
            UseBody();
        }
    }
    void CreateBody() {
        m_bodyMemory = Scratch(m_size, 4, 0);
        m_body.Attach({.biWidth = m_size.cx, .biHeight = -m_size.cy, .biBitCount = 32}, m_bodyMemory.data());
    }
    void UseBody() {
        m_layer = &m_body;
        m_part = CRect(CPoint(), m_body.Size());
        m_place = {};
    }

    // The blurred outline, or what that leaves free.
    void DrawSoft(const Canvas& canvas, const CBlurredAlphaEffect& effect, const O2DDblPoint& move,
                  bool inverted = false) const {
        Mask soft = m_alpha.GetBlurred(GetStrength(effect.GetRadius() * m_scale), move);
        if (inverted) {
            soft.Change(m_alpha, [](int value, int) { return 255 - value; });
        }
        canvas.Draw({soft, effect.GetPrimaryColour(), effect.GetPrimaryOpacity(), effect.GetIntensity()},
                    effect.GetPrimaryBlendMode());
    }

    static void DrawLight(const CBevelEmbossEffect& bevel, const Light& light, bool inverted, const Canvas& canvas) {
        canvas.Draw({inverted ? light.bright : light.dark, bevel.GetPrimaryColour(), bevel.GetPrimaryOpacity()},
                    bevel.GetPrimaryBlendMode());
        canvas.Draw({inverted ? light.dark : light.bright, bevel.GetSecondaryColour(), bevel.GetSecondaryOpacity()},
                    bevel.GetSecondaryBlendMode());
    }

    // The body with a picture of the same size, which draw(picture) makes.
    template<class Draw>
    void Cover(int opacity, BlendMode::Type mode, Draw draw) {
        Scratch memory(m_size, 4, 0);
        CRasterMemoryBitmap picture;
        picture.Attach({.biWidth = m_size.cx, .biHeight = -m_size.cy, .biBitCount = 32}, memory.data());
        draw(picture);
        Canvas(m_body, {}, opacity).Draw(picture, CRect(CPoint(), m_size), {}, mode);
    }

    // What happens within the layer changes its colours only.
    void ChangeBody(const std::vector<std::pair<const CBevelEmbossEffect*, Light>>& bevels) {
        OwnLayer();
        const Canvas body(m_body);
        const Mask all(m_size, 255);
        SetAlpha(m_body, all);
        const auto* const fill = Get<CColourFillEffect>(Effect::ColourFill);
        if (fill && fill->GetGradient().isOn) {
            Cover(fill->GetPrimaryOpacity(), fill->GetPrimaryBlendMode(),
                  [&](auto& picture) { fill->GetGradient().Draw(picture, m_whole); });
        } else if (fill) {
            body.Draw({all, fill->GetPrimaryColour(), fill->GetPrimaryOpacity()}, fill->GetPrimaryBlendMode());
        }
        if (const auto* glow = Get<CInnerGlowEffect>(Effect::InnerGlow)) {
            DrawSoft(body, *glow, {}, glow->GetEdge());
        }
        if (const auto* shadow = Get<CShadowEffect>(Effect::InnerShadow)) {
            DrawSoft(body, *shadow, GetMove(*shadow, m_scale), true);
        }
        for (const auto& [bevel, light] : bevels) {
            const auto* const phong = dynamic_cast<const CPhongBevelEffect*>(bevel);
            if (phong && !phong->GetMirror().IsEmpty()) {
                Relief relief(m_alpha, *phong, m_scale);
                relief.Smooth(1.5); // heights are whole numbers, and a mirror shows each step
                Cover(phong->GetSecondaryOpacity(), BlendMode::Normal,
                      [&](auto& picture) { DrawMirrored(picture, phong->GetMirror(), relief, m_whole); });
            }
            if (bevel->GetBevelType() != Bevel::Outer) {
                DrawLight(*bevel, light, false, body);
            }
            if (phong && phong->ChangesOpacity()) {
                m_alpha = GetFeathered(m_alpha, GetStrength(phong->GetGradRadius() * m_scale));
            }
        }
        SetAlpha(m_body, m_alpha);
    }

    const CLayerEffects& m_effects;
    const double m_scale;
    const CSize m_size;
    const CRect m_whole; // the layer before anything was cut off
    const Kernel::CBaseBitmap* m_layer;
    CRect m_part;
    CPoint m_place;
    Scratch m_bodyMemory{{}, 0, 0};
    CRasterMemoryBitmap m_body;
    Mask m_alpha;
};

// From how far away, to all sides, the layer's pixels count for an effect.
int GetReach(const CLayerEffect& effect, double scale) {
    const auto blur = [&](double radius) { return CConvolver::GetGaussianRadius(GetStrength(radius * scale)) + 1; };
    if (!effect.IsOn()) {
        return 0;
    }
    if (const auto* shadow = dynamic_cast<const CShadowEffect*>(&effect)) {
        return blur(shadow->GetRadius()) + static_cast<int>(std::ceil(Distance(GetMove(*shadow, scale), {})));
    }
    if (const auto* soft = dynamic_cast<const CBlurredAlphaEffect*>(&effect)) {
        return blur(soft->GetRadius());
    }
    const auto* const bevel = dynamic_cast<const CBevelEmbossEffect*>(&effect);
    return bevel ? 2 * blur(bevel->GetGradRadius()) + blur(bevel->GetHeightRadius()) + blur(bevel->GetLightingBlur())
                 : 0;
}

bool StaysInside(const CLayerEffect& effect) {
    const auto* const bevel = dynamic_cast<const CBevelEmbossEffect*>(&effect);
    return effect.GetType() == Effect::InnerShadow || effect.GetType() == Effect::InnerGlow ||
           effect.GetType() == Effect::Source || (bevel && bevel->GetBevelType() == Bevel::Inner);
}

// By the reach of all effects together, or of those that draw beside the layer.
CRect Grow(CRect rect, const CLayerEffects& effects, double scale, bool outerOnly) {
    int first = 0, farthest = 0; // what changes the layer itself comes first: the others start from that
    for (int type = 0; type < Effect::Count; ++type) {
        const CLayerEffect& effect = *effects.GetEffect(static_cast<Effect::Type>(type));
        const int reach = outerOnly && StaysInside(effect) ? 0 : GetReach(effect, scale);
        if (type == Effect::Blur || type == Effect::Source) {
            first += reach;
        } else {
            farthest = std::max(farthest, reach);
        }
    }
    if (!rect.IsRectEmpty()) {
        rect.InflateRect(first + farthest, first + farthest);
    }
    return rect;
}

} // namespace

CRect CLayerEffects::GetOutputRect(const CRect& layer, const CRect* clip, double scale) const {
    const CRect reached = Grow(layer, *this, m_scale * scale, true);
    return clip ? reached & *clip : reached;
}

// With less, the cut would be taken for an edge of the layer, and be given a bevel or a glow.
CRect CLayerEffects::GetInputRect(const CRect& layer, const CRect& output, const CRect* clip, double scale) const {
    CRect needed = Grow(output, *this, m_scale * scale, false);
    needed = clip ? needed & *clip : needed;
    return layer.IsRectEmpty() ? needed : needed & layer;
}

void CLayerEffects::Open(Kernel::CBaseBitmap* bitmap, const CRect* layer, const CPoint& origin, const CRect* whole) {
    m_layer = bitmap;
    m_origin = origin;
    m_layerRect = layer ? *layer : CRect(origin, bitmap->Size());
    m_wholeRect = whole ? *whole : m_layerRect;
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
    const CRect part = (m_layerRect - m_origin) & CRect(CPoint(), m_layer->Size());
    Composition(*this, *m_layer, part, part.TopLeft() + CSize(m_origin.x - all.left, m_origin.y - all.top), all.Size(),
                m_wholeRect - all.TopLeft())
        .Compose({destination, toLayer, opacity, option}, mode);
}
