#pragma once

// Shadows, glows, bevels and the like, which follow the outline of a layer. A set is a value: copied, compared, stored,
// and mixed with another one.

#include "platform/base/Object.h"
#include "platform/common/Interpolater.h"
#include "platform/geometry/Transforms.h"
#include "platform/raster/BaseBitmap.h"
#include "platform/raster/LayerPaints.h"
#include "platform/raster/RasterTypes.h"

#include <array>
#include <memory>
#include <variant>
#include <vector>

// One effect of a set. Lengths are in pixels, before the set's scale; angles in radians, clockwise from the right;
// opacities 0 to 255; colours have red in the low byte. Types that have no class of their own draw nothing.
class CLayerEffect {
public:
    explicit CLayerEffect(Effect::Type type) : m_type(type) {}
    virtual ~CLayerEffect() = default;
    virtual std::unique_ptr<CLayerEffect> Clone() const { return std::make_unique<CLayerEffect>(*this); }

    Effect::Type GetType() const { return m_type; }
    bool IsOn() const { return m_on; }
    void SetOn(bool on) { m_on = on; }
    COLORREF GetPrimaryColour() const { return m_colour; }
    void SetPrimaryColour(COLORREF colour) { m_colour = colour; }
    BlendMode::Type GetPrimaryBlendMode() const { return m_mode; }
    void SetPrimaryBlendMode(BlendMode::Type mode) { m_mode = mode; }
    int GetPrimaryOpacity() const { return m_opacity; }
    void SetPrimaryOpacity(int opacity) { m_opacity = opacity; }

    // All of them, in the order in which they are stored.
    using Value = std::variant<bool*, std::int32_t*, double*, COLORREF*, BlendMode::Type*, Bevel::Type*>;
    virtual std::vector<Value> GetValues() { return {&m_on, &m_colour, &m_mode, &m_opacity}; }
    using Paint = std::variant<LayerGradient*, LayerMirror*>;
    virtual std::vector<Paint> GetPaints() { return {}; }

private:
    Effect::Type m_type;
    bool m_on = false;
    COLORREF m_colour = RGB(0, 0, 0);
    BlendMode::Type m_mode = BlendMode::Normal;
    std::int32_t m_opacity = 255;
};

// Paints the layer with the primary colour, or with a gradient.
class CColourFillEffect : public CLayerEffect {
public:
    CColourFillEffect() : CLayerEffect(Effect::ColourFill) {}
    std::unique_ptr<CLayerEffect> Clone() const override { return std::make_unique<CColourFillEffect>(*this); }

    const LayerGradient& GetGradient() const { return m_gradient; }
    void SetGradient(const LayerGradient& gradient) { m_gradient = gradient; }

    std::vector<Paint> GetPaints() override { return {&m_gradient}; }

private:
    LayerGradient m_gradient;
};

// Made from the layer's blurred outline. As Effect::Blur it blurs the layer itself, as Effect::Source only its edges.
class CBlurredAlphaEffect : public CLayerEffect {
public:
    explicit CBlurredAlphaEffect(Effect::Type type) : CLayerEffect(type) {}
    std::unique_ptr<CLayerEffect> Clone() const override { return std::make_unique<CBlurredAlphaEffect>(*this); }

    double GetRadius() const { return m_radius; }
    void SetRadius(double radius) { m_radius = radius; }
    double GetIntensity() const { return m_intensity; } // above 1 makes the soft edge harder
    void SetIntensity(double intensity) { m_intensity = intensity; }

    std::vector<Value> GetValues() override;

private:
    double m_radius = 5;
    double m_intensity = 1;
};

class CShadowEffect : public CBlurredAlphaEffect {
public:
    explicit CShadowEffect(Effect::Type type);
    std::unique_ptr<CLayerEffect> Clone() const override { return std::make_unique<CShadowEffect>(*this); }

    double GetAngle() const { return m_angle; } // the way in which the shadow falls
    void SetAngle(double angle) { m_angle = angle; }
    double GetDistance() const { return m_distance; }
    void SetDistance(double distance) { m_distance = distance; }

    std::vector<Value> GetValues() override;

private:
    double m_angle;
    double m_distance = 5;
};

class CGlowEffect : public CBlurredAlphaEffect {
public:
    explicit CGlowEffect(Effect::Type type);
    std::unique_ptr<CLayerEffect> Clone() const override { return std::make_unique<CGlowEffect>(*this); }
};

class CInnerGlowEffect : public CGlowEffect {
public:
    CInnerGlowEffect() : CGlowEffect(Effect::InnerGlow) {}
    std::unique_ptr<CLayerEffect> Clone() const override { return std::make_unique<CInnerGlowEffect>(*this); }

    bool GetEdge() const { return m_edge; } // shines from the edge, else from the middle
    void SetEdge(bool edge) { m_edge = edge; }

    std::vector<Value> GetValues() override;

private:
    bool m_edge = true;
};

// Light on a layer that stands out. The primary colour darkens, the secondary one lightens.
class CLightingEffect : public CLayerEffect {
public:
    explicit CLightingEffect(Effect::Type type);
    std::unique_ptr<CLayerEffect> Clone() const override { return std::make_unique<CLightingEffect>(*this); }

    double GetHeightRadius() const { return m_heightRadius; } // smooths the slope before it is lit
    void SetHeightRadius(double radius) { m_heightRadius = radius; }
    double GetGradRadius() const { return m_gradRadius; } // the width of the slope
    void SetGradRadius(double radius) { m_gradRadius = radius; }
    double GetDepth() const { return m_depth; } // its height
    void SetDepth(double depth) { m_depth = depth; }
    int GetSecondaryOpacity() const { return m_secondaryOpacity; }
    void SetSecondaryOpacity(int opacity) { m_secondaryOpacity = opacity; }
    BlendMode::Type GetSecondaryBlendMode() const { return m_secondaryMode; }
    void SetSecondaryBlendMode(BlendMode::Type mode) { m_secondaryMode = mode; }
    double GetLightingBlur() const { return m_lightingBlur; } // smooths light and dark
    void SetLightingBlur(double blur) { m_lightingBlur = blur; }

    std::vector<Value> GetValues() override;

private:
    double m_heightRadius = 0;
    double m_gradRadius = 5;
    double m_depth = 5;
    std::int32_t m_secondaryOpacity = 192;
    BlendMode::Type m_secondaryMode = BlendMode::Screen;
    double m_lightingBlur = 0;
};

class CBevelEmbossEffect : public CLightingEffect {
public:
    explicit CBevelEmbossEffect(Effect::Type type = Effect::BevelEmboss);
    std::unique_ptr<CLayerEffect> Clone() const override { return std::make_unique<CBevelEmbossEffect>(*this); }

    Bevel::Type GetBevelType() const { return m_bevelType; }
    void SetBevelType(Bevel::Type type) { m_bevelType = type; }
    double GetAngle() const { return m_angle; } // the way in which the light falls
    void SetAngle(double angle) { m_angle = angle; }
    double GetElevation() const { return m_elevation; } // of the light, in degrees
    void SetElevation(double elevation) { m_elevation = elevation; }
    bool GetInvert() const { return m_invert; }
    void SetInvert(bool invert) { m_invert = invert; }
    COLORREF GetSecondaryColour() const { return m_secondaryColour; }
    void SetSecondaryColour(COLORREF colour) { m_secondaryColour = colour; }

    std::vector<Value> GetValues() override;

private:
    Bevel::Type m_bevelType = Bevel::Inner;
    double m_angle;
    double m_elevation = 45;
    bool m_invert = false;
    COLORREF m_secondaryColour = RGB(255, 255, 255);
};

// A bevel whose edges gleam where they mirror the light. It may mirror a picture too, which makes metal of the layer;
// that is as strong as the highlights.
class CPhongBevelEffect : public CBevelEmbossEffect {
public:
    CPhongBevelEffect() : CBevelEmbossEffect(Effect::PhongBevel) {}
    std::unique_ptr<CLayerEffect> Clone() const override { return std::make_unique<CPhongBevelEffect>(*this); }

    bool ChangesOpacity() const { return m_changesOpacity; } // the slope also fades out
    void SetChangesOpacity(bool changes) { m_changesOpacity = changes; }
    const LayerMirror& GetMirror() const { return m_mirror; }
    void SetMirror(const LayerMirror& mirror) { m_mirror = mirror; }

    std::vector<Value> GetValues() override;
    std::vector<Paint> GetPaints() override { return {&m_mirror}; }

private:
    bool m_changesOpacity = false;
    LayerMirror m_mirror;
};

// One effect of each type, all off at first. Drawing does not change a set that others read; open a copy of your own.
class CLayerEffects : public CObject {
    DECLARE_SERIAL(CLayerEffects)
public:
    CLayerEffects();
    CLayerEffects(const CLayerEffects& other);
    virtual CLayerEffects& operator=(const CLayerEffects& other);
    bool operator==(const CLayerEffects& other) const;

    const CLayerEffect* GetEffect(Effect::Type type) const; // null for no such type
    CLayerEffect* GetEffect(Effect::Type type);
    void SetEffect(const CLayerEffect& effect); // copies it into the place of its type
    bool IsAnyEnabled() const;
    double GetScale() const { return m_scale; }
    void SetScale(double scale) { m_scale = scale; } // of all lengths
    void SetTween(const CLayerEffects& from, const CLayerEffects& to, const OCInterpolater& at);

    // Everything that a layer in this rectangle may change, the rectangle included.
    CRect GetOutputRect(const CRect& layer, const CRect* clip = nullptr, double scale = 1) const;
    CRect GetVisibleArea(const CRect& layer) const { return GetOutputRect(layer); }
    // The part of a layer that the wanted output depends on.
    CRect GetInputRect(const CRect& layer, const CRect& output, const CRect* clip = nullptr, double scale = 1) const;

    // Takes a bitmap as the layer: the part of it in `layer`, or all; its pixel (0, 0) lies at `origin`. Gradients run
    // across `whole`: what the layer would fill if nothing had cut it.
    void Open(Kernel::CBaseBitmap* bitmap, const CRect* layer = nullptr, const CPoint& origin = {},
              const CRect* whole = nullptr);
    void PreProcess(Kernel::CBaseBitmap& bitmap) const; // what changes the layer itself
    // Draws the layer with its effects.
    void Draw(Kernel::CBaseBitmap& destination, const O2DLtBase* transform = nullptr, int opacity = 255,
              BlendMode::Type mode = BlendMode::Normal,
              ResampleOption::Type option = ResampleOption::CubicTaylor) const;
    void Close();

    void Serialize(CArchive& archive) override;

private:
    std::array<std::unique_ptr<CLayerEffect>, Effect::Count> m_effects;
    double m_scale = 1;

    Kernel::CPtr<Kernel::CBaseBitmap> m_layer; // while open
    CRect m_layerRect, m_wholeRect;
    CPoint m_origin;
};
