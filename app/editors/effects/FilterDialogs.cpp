// The dialogs of the filters.

#include "app/editors/ParamsRows.h"
#include "app/editors/effects/TintColour.h"
#include "engine/effects/filters/FilterParams.h"
#include "engine/effects/filters/LayerEffectsParams.h"
#include "engine/effects/filters/OldFilm.h"
#include "ui/fills/KVLayerEffectsDlg.h"

using namespace OrvanAV::Effects;

namespace {

constexpr NumberRange UpTo(double high) {
    return {0, high, 1, 0.5, DecimalFormat};
}
constexpr NumberRange AsPercent(double scale) {
    return {0, 100, scale, 0.5, PercentFormat};
}

} // namespace

PARAMS_DIALOG(CGaussianBlurDlg, CGaussianBlurParams, 12) {
    Slider(Label::Radius, UpTo(100), &P::GetBlur, &P::SetBlur);
}

PARAMS_DIALOG(CUnsharpMaskDlg, CUnsharpMaskParams, 42) {
    Slider(Label::Amount, {0, 500, 100, 1, PercentFormat}, &P::GetAmount, &P::SetAmount);
    Slider(Label::Radius, UpTo(100), &P::GetBlur, &P::SetBlur);
    Slider(Label::Threshold, FractionAsPercent, &P::GetThreshold, &P::SetThreshold);
}

PARAMS_DIALOG(CDiffuseGlowDlg, CDiffuseGlowParams, 4) {
    Colour(Label::Colour, &P::GetColour, &P::SetColour);
    Slider(Label::Blur, UpTo(100), &P::GetBlur, &P::SetBlur);
    Slider(Label::Intensity, AsPercent(5), &P::GetIntensity, &P::SetIntensity);
    Slider(Label::Opacity, FractionAsPercent, &P::GetOpacity, &P::SetOpacity);
    Slider(Label::Threshold, AsPercent(100.0 / 255), &P::GetThreshold, &P::SetThreshold);
}

PARAMS_DIALOG(CEmbossDlg, CEmbossParams, 53) {
    Slider(Label::Angle, UpTo(360), &P::GetAngle, &P::SetAngle);
    Slider(Label::Depth, UpTo(10), &P::GetDepth, &P::SetDepth);
    Slider(Label::Contrast, UpTo(200), &P::GetContrast, &P::SetContrast);
    Slider(Label::BlendWithOriginal, UpTo(100), &P::GetBlendSource, &P::SetBlendSource);
}

PARAMS_DIALOG(CMosaicDlg, CMosaicParams, 17) {
    constexpr NumberRange Cell{1, 200, 1, 1, DecimalFormat};
    Slider(Label::XSize, Cell, &P::GetXSize, &P::SetXSize);
    Slider(Label::YSize, Cell, &P::GetYSize, &P::SetYSize);
}

PARAMS_DIALOG(CMotionBlurDlg, CMotionBlurParams, 116) {
    Slider(Label::Frames, {1, 100, 1, 1, WholeFormat}, &P::GetFrames, &P::SetFrames);
}

PARAMS_DIALOG(CNoiseDlg, CNoiseParams, 117) {
    Slider(Label::Intensity, AsPercent(1), &P::GetPercentage, [](P& noise, double percentage) {
        noise.Randomize();
        noise.SetPercentage(percentage);
    });
}

PARAMS_DIALOG(COldFilmDlg, COldFilmParams, 115) {
    Slider(Label::Noise, FractionAsPercent, &P::GetNoise, &P::SetNoise);
    Slider(Label::Scratches, FractionAsPercent, &P::GetScratches, &P::SetScratches);
    Slider(Label::Splotches, FractionAsPercent, &P::GetSplotches, &P::SetSplotches);
    Slider(Label::Flashing, FractionAsPercent, &P::GetFlashing, &P::SetFlashing);
    Slider(Label::Jitter, FractionAsPercent, &P::GetJitter, &P::SetJitter);
    Slider(Label::Colourize, FractionAsPercent, &P::GetColourize, &P::SetColourize);
    Colour(Label::Colour, GetTintColour<P>, SetTintColour<P>);
}

// Its one button opens the editor. The film follows each change there, and is put back when that is cancelled.
class CLayerEffectsDlg : public TSimpleParamsDlg<CLayerEffectsParams>, private KVLayerEffectsDlgNotify {
    DECLARE_DYNCREATE(CLayerEffectsDlg)

    CLayerEffectsDlg() : TSimpleParamsDlg(54) {
        Button(Label::EditEffects, [this](const P& params) {
            const CLayerEffects before = params.GetLayerEffects();
            CLayerEffects edited = before;
            OnLayerEffectsChanged(KVLayerEffectsDlg(edited, this).DoModal() == IDOK ? edited : before);
            return false; // the film has it already
        });
    }

    void OnLayerEffectsChanged(const CLayerEffects& effects) override {
        if (P* const params = GetEdited(); params && !(params->GetLayerEffects() == effects)) {
            params->SetLayerEffects(effects);
            ParamsChanged(static_cast<UINT>(Label::EditEffects));
        }
    }
};
IMPLEMENT_DYNCREATE(CLayerEffectsDlg, CSimpleParamsDialog)
