// The dialogs of the effects in engine/effects/colour.

#include "app/document/Effects.h"
#include "app/document/KestravaDoc.h"
#include "app/document/Selections.h"
#include "app/editors/ParamsRows.h"
#include "app/editors/effects/SplineWnd.h"
#include "app/editors/effects/TintColour.h"
#include "engine/effects/colour/Adjustments.h"
#include "engine/effects/colour/ChromaKey.h"
#include "engine/effects/colour/ColourTable.h"
#include "engine/effects/colour/LumTable.h"
#include "engine/effects/colour/Mask.h"
#include "engine/playback/RenderEngine.h"

using namespace OrvanAV::Effects;

namespace {

using Channel = CColourTableParams::Channel;

constexpr NumberRange EitherWay{-100, 100, 100, 0.5, PercentFormat};

const ChoiceItems colourChannels = {
    {Label::Red, Channel::Red}, {Label::Green, Channel::Green}, {Label::Blue, Channel::Blue}};
const ChoiceItems allChannels = {
    {Label::AllChannels, Channel::All}, colourChannels[0], colourChannels[1], colourChannels[2]};

} // namespace

// --- Light -----------------------------------------------------------------------------------------------------------
PARAMS_DIALOG(CBrightnessContrastDlg, CBrightnessContrastParams, 38) {
    Slider(Label::Brightness, EitherWay, &P::GetBrightness, &P::SetBrightness);
    Slider(Label::Contrast, EitherWay, &P::GetContrast, &P::SetContrast);
}

PARAMS_DIALOG(BrightnessKFPropDlg, CBrightnessParams, 1) {
    Slider(Label::Brightness, {-100, 100, 100 / 255.0, 0.5, PercentFormat}, &P::GetBrightness, &P::SetBrightness);
}

PARAMS_DIALOG(CContrastDlg, CContrastParams, 3) {
    Slider(Label::Contrast, EitherWay, &P::GetContrast, &P::SetContrast);
}

PARAMS_DIALOG(CInvertDlg, CInvertParams, 6) {
    Slider(Label::Opacity, FractionAsPercent, &P::GetOpacity, &P::SetOpacity);
}

PARAMS_DIALOG(CSolarizeDlg, CSolarizeParams, 55) {
    Slider(Label::Threshold, FractionAsPercent, &P::GetThreshold, &P::SetThreshold);
    Slider(Label::Opacity, FractionAsPercent, &P::GetOpacity, &P::SetOpacity);
}

PARAMS_DIALOG(CThresholdDlg, CThresholdParams, 7) {
    Slider(Label::Threshold, FractionAsPercent, &P::GetThreshold, &P::SetThreshold);
}

// --- Levels, and two simpler views of them ---------------------------------------------------------------------------
namespace {

constexpr NumberRange Gammas{0.001, 1000, 1, 0.1, u"%.3lf"};

// The slider stands at what middle grey becomes.
class CGammaMapper : public SliderMapper {
public:
    static constexpr int Last = 300;
    int ToControl(const double& gamma) const override { return NumberAs<int>(std::pow(0.5, 1 / gamma) * Last); }
    double ToModel(const int& position) const override {
        return position <= 0 ? Gammas.low : position >= Last ? Gammas.high : -1 / std::log2(double(position) / Last);
    }
};

class LevelsDialog : public TSimpleParamsDlg<CLevelsParams> {
protected:
    using TSimpleParamsDlg::TSimpleParamsDlg;

    // Each for the channel that the number names at the time.
    void Level(UINT label, const int& channel, double (P::*get)(Channel) const, void (P::*set)(double, Channel)) {
        Slider(
            label, FractionAsPercent, [&channel, get](const P& p) { return (p.*get)(Channel(channel)); },
            [&channel, set](P& p, double value) { (p.*set)(value, Channel(channel)); });
    }
    void Gamma(const int& channel) {
        m_gamma.SetSliderMapper(CGammaMapper::Last, std::make_unique<CGammaMapper>());
        Slider(
            m_gamma, [&channel](const P& p) { return p.GetGamma(Channel(channel)); },
            [&channel](P& p, double gamma) { p.SetGamma(gamma, Channel(channel)); });
    }

private:
    CMappedLabelSliderEdit<double> m_gamma{Label::Gamma, Gammas};
};

} // namespace

PARAMS_DIALOG_ON(CLevelsDlg, LevelsDialog, 15) {
    const int& channel = View(Label::Channel, allChannels);
    Level(Label::LowIn, channel, &P::GetInputMin, &P::SetInputMin);
    Level(Label::HighIn, channel, &P::GetInputMax, &P::SetInputMax);
    Level(Label::LowOut, channel, &P::GetOutputMin, &P::SetOutputMin);
    Level(Label::HighOut, channel, &P::GetOutputMax, &P::SetOutputMax);
    Gamma(channel);
}

PARAMS_DIALOG_ON(CGammaDlg, LevelsDialog, 5) {
    static constexpr int All = Channel::All;
    Gamma(All);
}

// From half the gamma to twice as much.
PARAMS_DIALOG(CColourBalanceDlg, CLevelsParams, 2) {
    const auto balance = [this](UINT label, Channel channel) {
        Slider(
            label, EitherWay, [=](const P& p) { return (p.GetGamma(channel) - 1) * (p.GetGamma(channel) < 1 ? 2 : 1); },
            [=](P& p, double value) { p.SetGamma(1 + (value < 0 ? value / 2 : value), channel); });
    };
    balance(Label::CyanRed, Channel::Red);
    balance(Label::MagentaGreen, Channel::Green);
    balance(Label::YellowBlue, Channel::Blue);
}

// --- Curves ----------------------------------------------------------------------------------------------------------
class CCurvesDlg : public TSimpleParamsDlg<CCurvesParams> {
    DECLARE_DYNCREATE(CCurvesDlg)
    CCurvesDlg();

private:
    class Editor : public TDlgCtrl<OrvanUiGdi::CSplineWnd> {
        bool CreateWnd(int id, CWnd* parent) override { return Create({}, parent, id); }
    } m_editor;
};
IMPLEMENT_DYNCREATE(CCurvesDlg, CSimpleParamsDialog)

CCurvesDlg::CCurvesDlg() : TSimpleParamsDlg(52) {
    static constexpr COLORREF Colours[] = {RGB(30, 80, 220), RGB(20, 140, 40), RGB(210, 30, 30), RGB(30, 30, 30)};
    const int& channel = View(Label::Channel, allChannels);
    m_editor.SetSizes({200, 200}, {200, 200});
    Custom(
        m_editor, [&](const P& p) { m_editor.SetSpline(p.GetSpline(Channel(channel)), Colours[channel]); },
        [&](P& p) { p.SetSpline(Channel(channel), m_editor.GetSpline()); });
}

// --- Colours ---------------------------------------------------------------------------------------------------------
PARAMS_DIALOG(CChannelMixerDlg, CChannelMixerParams, 51) {
    const int& output = View(Label::Channel, colourChannels);
    const auto share = [&](UINT label, P::Channel input) {
        Slider(
            label, {-200, 200, 1, 1, PercentFormat},
            [&output, input](const P& p) { return p.GetPercentage(output, input); },
            [&output, input](P& p, int value) { p.SetPercentage(output, input, value); });
    };
    share(Label::Red, P::Red);
    share(Label::Green, P::Green);
    share(Label::Blue, P::Blue);
    share(Label::Constant, P::Constant);
}

PARAMS_DIALOG(CGreyscaleDlg, CGreyscaleParams, 14) {
    Slider(Label::Blend, FractionAsPercent, &P::GetBlend, &P::SetBlend);
}

PARAMS_DIALOG(CHSLDlg, CHSLParams, 23) {
    Slider(Label::Hue, EitherWay, &P::GetHue, &P::SetHue);
    Slider(Label::Saturation, EitherWay, &P::GetSaturation, &P::SetSaturation);
    Slider(Label::Lightness, EitherWay, &P::GetLightness, &P::SetLightness);
}

PARAMS_DIALOG(CColourizeDlg, CColourizeParams, 11) {
    Colour(Label::Colour, GetTintColour<P>, SetTintColour<P>);
}

PARAMS_DIALOG(CGradientMapDlg, CGradientMapParams, 13) {
    for (const int end : {0, 1}) {
        Colour(
            end == 0 ? Label::ColourA : Label::ColourB, [end](const P& p) { return p.GetColourAt(end) & 0xFFFFFF; },
            [end](P& p, COLORREF colour) {
                const auto at = [&](int place) { return (place == end ? colour : p.GetColourAt(place)) | 0xFF000000; };
                const Kernel::CGradientSolid gradient(at(0), at(1));
                p.SetGradient(&gradient);
            });
    }
}

// --- Opacity ---------------------------------------------------------------------------------------------------------
namespace {

// The colour that goes is picked from the picture as it was: where the effect is at work, it has gone already.
class ChromaKeyDialog : public TSimpleParamsDlg<CChromaKeyParams> {
public:
    ~ChromaKeyDialog() override { // with the eyedropper in the user's hand: another clip is selected, or none
        if (m_isPicking && GetOpenDocument()) {
            ShowWhatItHits(nullptr);
        }
    }

protected:
    using TSimpleParamsDlg::TSimpleParamsDlg;

    bool RouteCommand(UINT id, int code, void* extra, HandlerInfo* info) override {
        if (info || (code != CN_EYEDROPPER_TAKEN && code != CN_EYEDROPPER_BACK)) {
            return TSimpleParamsDlg::RouteCommand(id, code, extra, info);
        }
        const IndexSelection* const keys = code == CN_EYEDROPPER_TAKEN ? GetKeySelection() : nullptr;
        const auto* const effect =
            keys ? dynamic_cast<const Timeline::CEffectBase*>(keys->GetEnvelope()->GetOwner()) : nullptr;
        ShowWhatItHits(effect);
        return true;
    }

private:
    void ShowWhatItHits(const Timeline::CEffectBase* effect) { // null: the film again
        m_isPicking = effect != nullptr;
        Timeline::LeaveOutFrom(effect);
        CKestravaDoc& film = *GetOpenDocument();
        if (effect) {
            film.GetRenderEngine()->SetPreviewBorders({}, 0, false); // they lie over the picture
        } else {
            film.ApplyPreviewSettings();
        }
        film.UpdateRender();
    }

    bool m_isPicking = false;
};

} // namespace

PARAMS_DIALOG_ON(CChromaKeyDlg, ChromaKeyDialog, 10) {
    Colour(Label::Colour, &P::GetSeed, &P::SetSeed);
    Slider(Label::Low, FractionAsPercent, &P::GetLow, &P::SetLow);
    Slider(Label::High, FractionAsPercent, &P::GetHigh, &P::SetHigh);
    Slider(Label::Blur, {0, 10, 1, 0.5, DecimalFormat}, &P::GetFeather, &P::SetFeather);
    Check(Label::Invert, &P::IsInvert, &P::SetInvert);
    Check(Label::SuppressBackground, &P::IsDrainSeed, &P::SetDrainSeed);
    Check(Label::ShowMask, &P::IsMask, &P::SetMask);
}

PARAMS_DIALOG(CMaskDlg, CMaskParams, 16) {
    Choice(Label::Channel, {Label::Luminance, Label::MaskRed, Label::MaskGreen, Label::MaskBlue, Label::Alpha},
           &P::GetChannel, &P::SetChannel);
    Slider(Label::LowIn, FractionAsPercent, &P::GetLowIn, &P::SetLowIn);
    Slider(Label::HighIn, FractionAsPercent, &P::GetHighIn, &P::SetHighIn);
    Slider(Label::LowOut, FractionAsPercent, &P::GetLowOut, &P::SetLowOut);
    Slider(Label::HighOut, FractionAsPercent, &P::GetHighOut, &P::SetHighOut);
}
