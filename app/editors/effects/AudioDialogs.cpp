// The dialogs of the effects in engine/audioeffects.

#include "app/editors/ParamsRows.h"
#include "app/editors/Texts.h"
#include "engine/audioeffects/Channels.h"
#include "engine/audioeffects/Dynamics.h"
#include "engine/audioeffects/Filters.h"
#include "engine/audioeffects/PitchShifter.h"
#include "engine/audioeffects/Reverb.h"
#include "ui/program/AppAttributesMgr.h"

#include <list>

using namespace OrvanAV::Effects::Audio;
using OrvanAV::dB20ToFaderPosSafe, OrvanAV::FaderPosTodB20Safe;

namespace {

enum : UINT {
    LowFrequency = 58,
    HighFrequency = 60,
    PreDelay = 104,
    Mix = 106,
    Size = 107,
    Threshold = 108,
    Ratio = 109,
    Attack = 110,
    Release = 111,
    OutputGain = 112,
    ReverbTime = 115,
    HighDamping = 116,
    Semitones = 703,
    Frequency = 710,
};
constexpr Resources::Text Texts[] = {
    {LowFrequency, u"Low Frequency"},
    {HighFrequency, u"High Frequency"},
    {PreDelay, u"Predelay"},
    {Mix, u"Mix"},
    {Size, u"Size"},
    {Threshold, u"Threshold"},
    {Ratio, u"Ratio"},
    {Attack, u"Attack"},
    {Release, u"Release"},
    {OutputGain, u"Output gain"},
    {ReverbTime, u"Reverb time"},
    {HighDamping, u"High damping"},
    {Semitones, u"Semitones"},
    {Frequency, u"Frequency"},
};
const Resources::Add addTexts(Texts);

constexpr NumberRange Audible{20, 20'000, 1, 1, u"%.1lf Hz"};
constexpr const char16_t* Hundredths = u"%.2lf";

constexpr NumberRange Milliseconds(double least, double most) {
    return {least, most, 1, 0.1, u"%.2f ms"};
}

// Each octave is as long as the others.
class CAudioFrequencyMapper : public SliderMapper {
public:
    static constexpr int Last = 300;
    int ToControl(const double& frequency) const override {
        return NumberAs<int>(Last * std::log(std::clamp(frequency, Audible.low, Audible.high) / Audible.low) /
                             std::log(Audible.high / Audible.low));
    }
    double ToModel(const int& position) const override {
        return Audible.low * std::pow(Audible.high / Audible.low, double(position) / Last);
    }
};

template<class Params>
class AudioDialog : public TSimpleParamsDlg<Params> {
protected:
    using TSimpleParamsDlg<Params>::TSimpleParamsDlg;
    using Get = double (Params::*)() const;
    using Set = void (Params::*)(double);

    void Hertz(UINT label, Get get, Set set) {
        auto& slider = m_sliders.emplace_back(label, Audible);
        slider.SetSliderMapper(CAudioFrequencyMapper::Last, std::make_unique<CAudioFrequencyMapper>());
        this->Slider(slider, get, set);
    }
    void Band() {
        Hertz(LowFrequency, &Params::GetLowFrequency, &Params::SetLowFrequency);
        Hertz(HighFrequency, &Params::GetHighFrequency, &Params::SetHighFrequency);
    }

    // Both show decibels and slide like a fader. The first is for a setting that is the fader's position.
    void Fader(UINT label, Get get, Set set) {
        const double most = dB20ToFaderPosSafe(GetAppAttributesMgr().GetInt(u"Max dB"));
        this->Slider(MakeFader(label, -1, most), get, set);
    }
    void Decibels(UINT label, double least, double most, Get get, Set set) {
        this->Slider(
            MakeFader(label, dB20ToFaderPosSafe(least), dB20ToFaderPosSafe(most)),
            [get](const Params& p) { return dB20ToFaderPosSafe((p.*get)()); },
            [set](Params& p, double position) { (p.*set)(FaderPosTodB20Safe(position)); });
    }
    void Dynamics(const NumberRange& attack, const NumberRange& release) {
        Decibels(Threshold, -60, 0, &Params::GetThreshold, &Params::SetThreshold);
        this->Slider(Ratio, {1, 10, 1, 0.01, Hundredths}, &Params::GetRatio, &Params::SetRatio);
        this->Slider(Attack, attack, &Params::GetAttack, &Params::SetAttack);
        this->Slider(::Release, release, &Params::GetRelease, &Params::SetRelease);
    }

    auto& MakeSlider(UINT label, const NumberRange& range, std::unique_ptr<TextMapper> text) {
        m_sliders.emplace_back(label).SetRange(range, std::move(text));
        return m_sliders.back();
    }

private:
    auto& MakeFader(UINT label, double least, double most) {
        return MakeSlider(label, {least, most, 1, (most + 1) / 100}, std::make_unique<CGainMapper>(least, most));
    }

    std::list<CMappedLabelSliderEdit<double>> m_sliders;
};

} // namespace

#define AUDIO_DIALOG(Name) PARAMS_DIALOG_ON(C##Name##Dlg, AudioDialog<C##Name##Params>, NoHelp)

AUDIO_DIALOG(ChannelVolume) {
    Fader(Label::Left, &P::GetLeft, &P::SetLeft);
    Fader(Label::Right, &P::GetRight, &P::SetRight);
}
AUDIO_DIALOG(Pan) {
    Slider(MakeSlider(EditorText::Pan, {-100, 100, 100}, std::make_unique<CPanMapper>()), &P::GetPan, &P::SetPan);
}
AUDIO_DIALOG(FillLeft) {}
AUDIO_DIALOG(FillRight) {}
AUDIO_DIALOG(SwapChannels) {}
AUDIO_DIALOG(InvertPhase) {}

AUDIO_DIALOG(LowPass) {
    Hertz(Frequency, &P::GetFrequency, &P::SetFrequency);
}
AUDIO_DIALOG(HighPass) {
    Hertz(Frequency, &P::GetFrequency, &P::SetFrequency);
}
AUDIO_DIALOG(BandPass) {
    Band();
}
AUDIO_DIALOG(BandReject) {
    Band();
}
AUDIO_DIALOG(Bass) {
    Fader(EditorText::Gain, &P::GetGain, &P::SetGain);
}
AUDIO_DIALOG(Treble) {
    Fader(EditorText::Gain, &P::GetGain, &P::SetGain);
}

AUDIO_DIALOG(Compressor) {
    Dynamics(Milliseconds(0.1, 10), Milliseconds(10, 500));
    Decibels(OutputGain, 0, 24, &P::GetMakeUp, &P::SetMakeUp);
}
AUDIO_DIALOG(Expander) {
    Dynamics(Milliseconds(0.1, 500), Milliseconds(0.1, 500));
}

AUDIO_DIALOG(Reverb) {
    constexpr NumberRange Part{0, 100, 100, 0.1, PercentFormat};
    Slider(PreDelay, Milliseconds(0, 100), &P::GetPreDelay, &P::SetPreDelay);
    Slider(ReverbTime, Milliseconds(10, 5000), &P::GetReverbTime, &P::SetReverbTime);
    Slider(HighDamping, Part, &P::GetHighDamping, &P::SetHighDamping);
    Slider(Size, Part, &P::GetSize, &P::SetSize);
    Slider(Mix, Part, &P::GetMix, &P::SetMix);
}

PARAMS_DIALOG(CPitchShifterDlg, CPitchShifterParams, NoHelp) {
    Slider(Semitones, {-12, 12, 1, 0.5, DecimalFormat}, &P::GetSemitones, &P::SetSemitones);
}
