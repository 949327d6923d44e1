#pragma once

// The settings of the filters. Lengths are in pixels of the film; a blur is the strength of a `GaussianBlur`.

#include "engine/effects/EffectParams.h"
#include "engine/effects/EffectSettings.h"
#include "engine/effects/filters/EffectRandom.h"
#include "platform/geometry/DblRect.h"

// In the class of a set whose operation is a TFilterOp.
#define HAS_OPERATION                                                                                                  \
public:                                                                                                                \
    CParamsTarget* CreateTarget() const override;                                                                      \
    bool SetIntoTarget(CParamsTarget* target) const override;

namespace OrvanAV::Effects {

// The edges of a picture become soft too, except at the border of the film's frame. An opaque picture that was fitted
// into the frame keeps all four.
class CGaussianBlurParams : public WithSettings<CGaussianBlurParams, CEffectParams> {
    SETTING(double, Blur, 0.5)
    STORED(m_Blur)
    HAS_OPERATION

    bool IsIdentity() const override;
    bool ChangesOpacity() const override { return !IsIdentity(); }
    CRect GetAffectedRect(const CRect& input) const override { return GetRequiredRect(input); }
    CRect GetRequiredRect(const CRect& output) const override;

protected:
    bool Scale(double factor) override { return SetBlur(GetBlur() * factor), true; }
    bool Scale(double, double) override { return false; }
};

// Sharpens: adds what a blur would take away.
class CUnsharpMaskParams : public WithSettings<CUnsharpMaskParams, CGaussianBlurParams> {
    SETTING(double, Amount, 0.5)
    SETTING(double, Threshold, 0) // changes up to this part of white are left out
    STORED(m_Amount, m_Threshold)
    HAS_OPERATION

    bool IsIdentity() const override { return CGaussianBlurParams::IsIdentity() || std::abs(GetAmount()) <= 1e-6; }
    CRect GetAffectedRect(const CRect& input) const override { return input; }
};

// A colour lies over what is bright, and spreads around it.
class CDiffuseGlowParams : public WithSettings<CDiffuseGlowParams, CEffectParams> {
    SETTING(double, Blur, 10)
    SETTING(double, Intensity, 2)
    SETTING(double, Opacity, 1, 0, 1)
    WholeSetting<BYTE> m_Threshold{85}; // of luminance
    ColourSetting m_Colour{RGB(255, 255, 255)};
    STORED(m_Blur, m_Intensity, m_Opacity, m_Threshold, m_Colour)
    HAS_OPERATION

    BYTE GetThreshold() const { return m_Threshold.Get(); }
    void SetThreshold(BYTE threshold) { m_Threshold.Set(threshold); }
    COLORREF GetColour() const { return m_Colour.Get(); }
    void SetColour(COLORREF colour) { m_Colour.Set(colour); }

    bool IsIdentity() const override { return GetOpacity() < 0.002 || GetThreshold() == 255 || GetIntensity() < 0.002; }
    CEffectParams* Mix(double weight) const override;
    CRect GetAffectedRect(const CRect& input) const override { return GetRequiredRect(input); }
    CRect GetRequiredRect(const CRect& output) const override;

protected:
    bool Scale(double factor) override { return SetBlur(GetBlur() * factor), true; }
    bool Scale(double, double) override { return false; }
};

// A grey relief: the difference of two neighbours of each pixel.
class CEmbossParams : public WithSettings<CEmbossParams, CEffectParams> {
    SETTING(double, Angle, 45)      // of the light: degrees, anticlockwise from the right
    SETTING(double, Depth, 1.5)     // from one neighbour to the other
    SETTING(double, Contrast, 100)  // per cent
    SETTING(double, BlendSource, 0) // per cent of the picture that stay
    STORED(m_Angle, m_Depth, m_Contrast, m_BlendSource)
    HAS_OPERATION

    CPoint GetOffset() const; // to the neighbour on the side of the light
    CRect GetRequiredRect(const CRect& output) const override;

protected:
    bool Transform(const O2DLtPlanar& offered, O2DLtPlanar&) override { return offered.IsIdentity(); }
    bool Scale(double factor) override;
    bool Scale(double, double) override { return false; }
};

// Cells of one colour each. One of them lies in the middle of the film's frame.
class CMosaicParams : public WithSettings<CMosaicParams, CEffectParams> {
    SETTING(double, XSize, 10, 1)
    SETTING(double, YSize, 10, 1)
    STORED(m_XSize, m_YSize)
    HAS_OPERATION

    const O2DDblPoint& GetPixelSize() const { return m_pixelSize; } // of the film's pixels, after scaling
    bool IsIdentity() const override { return GetXSize() < 1.5 && GetYSize() < 1.5; }

protected:
    using CEffectParams::Scale;
    bool Scale(double x, double y) override;

private:
    O2DDblPoint m_pixelSize{1, 1};
};

// Grey grain, another for each millisecond.
class CNoiseParams : public WithSettings<CNoiseParams, CEffectParams> {
    WholeSetting<std::int32_t> m_Percentage{0}; // 100 can make black white
    SETTING(std::uint32_t, Seed, CEffectRandom::MakeSeed())
    STORED(m_Percentage, m_Seed)
    HAS_OPERATION

    double GetPercentage() const { return m_Percentage.Get(); }
    void SetPercentage(double percentage);
    double GetGrainSize() const { return m_grainSize; } // 1, unless the film is made in another size
    void Randomize() { SetSeed(CEffectRandom::MakeSeed()); }

    CNoiseParams* TweenParams(double progress, const CParams* other) const override;
    bool ChangesByItself() const override { return true; }
    bool IsIdentity() const override { return m_Percentage.Get() == 0; }
    bool UsesVerticalCoherence() const override { return false; }

protected:
    bool Transform(const O2DLtPlanar& offered, O2DLtPlanar&) override { return offered.IsIdentity(); }
    bool Scale(double factor) override { return m_grainSize *= factor, true; }
    bool Scale(double, double) override { return false; }

private:
    double m_grainSize = 1;
};

// Mixes a frame with those before it, each weaker than the next. The renderer does that: there is no operation.
class CMotionBlurParams : public WithSettings<CMotionBlurParams, CEffectParams> {
    SETTING(std::int32_t, Frames, 5, 1, 100) // with the frame itself
    STORED(m_Frames)

    CMotionBlurParams* TweenParams(double progress, const CParams* other) const override;
    CParamsTarget* CreateTarget() const override { return nullptr; }
    bool IsIdentity() const override { return GetFrames() == 1; }
    bool UsesVerticalCoherence() const override { return false; }
    bool IsTemporal() const override { return true; }
    void GetRequiredFrames(std::vector<CTPos>& offsets, std::vector<double>& weights) const override;
};

// A colour over all of the film's frame that lies outside a rectangle. No gallery offers it, but films may hold it.
class CFrameParams : public CEffectParams {
    HAS_OPERATION

    const O2DDblRect& GetFrameRect() const { return m_frameRect; } // 0 to 1 across the film's frame
    void SetFrameRect(const O2DDblRect& rect) { m_frameRect = rect; }
    DWORD GetARGB() const { return m_colour; }
    void SetARGB(DWORD colour) { m_colour = colour; }

    void Serialize(CArchive& archive) override;
    CFrameParams* Clone() const override { return new CFrameParams(*this); }
    CFrameParams* TweenParams(double progress, const CParams* other) const override;
    bool IsEqual(const CParams& other) const override;
    bool IsIdentity() const override { return m_frameRect.IsRectEmpty(); }
    CRect GetAffectedRect(const CRect&) const override { return GetScaledProjectRect(); }
    bool UsesVerticalCoherence() const override { return false; }
    bool IsDrawing() const override { return true; }

private:
    O2DDblRect m_frameRect;
    DWORD m_colour = 0;
};

} // namespace OrvanAV::Effects
