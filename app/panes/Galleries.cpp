#include "app/panes/Galleries.h"

#include "app/panes/AnimationNames.h"
#include "app/panes/EffectNames.h"
#include "app/panes/EnvelopePresets.h"
#include "app/panes/FirstPresets.h"
#include "app/panes/PresetCells.h"
#include "app/panes/TransitionNames.h"
#include "engine/audioeffects/vst/VstEffect.h"
#include "engine/text/TextAnimatorParams.h"
#include "ui/program/Program.h"

#include <cstdio>
#include <cstdlib>

using namespace OrvanAV;
using namespace Timeline;

namespace {

enum : UINT {
    VideoEffectsTitle = 144,
    TransitionsTitle = 145,
    EnvelopesTitle = 574,
    AnimationsTitle = 939,
    AudioEffectsTitle = 999,
};
constexpr Resources::Text Texts[] = {
    {VideoEffectsTitle, u"Video Effects"}, {TransitionsTitle, u"Transitions"},    {EnvelopesTitle, u"Envelopes"},
    {AnimationsTitle, u"Animations"},      {AudioEffectsTitle, u"Audio Effects"},
};
const Resources::Add addTexts(Texts);

// A category: one class of the engine with its first settings.
struct Row {
    UINT labelId;
    const char16_t* identifier;
    const char* paramsClass;
    const char* dialogClass = "";
    UINT icon = 0;
    double thumbnailPosition = 0.5;
    bool maskPreview = false;
};
using Rows = std::initializer_list<Row>;

constexpr Rows Transitions = {
    {IDS_CROSS_FADE, u"XFadeTransition", "CXFadeParams", "", 1058},
    {IDS_LINEAR_WIPE, u"LinearWipeTransition", "CLinearWipeParams", "CLinearWipeDlg", 1063},
    {IDS_CLOCK_WIPE, u"ClockWipeTransition", "CClockWipeParams", "CClockWipeDlg", 1055},
    {IDS_IRIS_WIPE, u"IrisTransition", "CIrisParams", "CIrisDlg", 1062},
    {IDS_CROSS_BLUR, u"BlurFadeTransition", "CBlurFadeParams", "CCrossBlurDlg", 1057},
    {IDS_PUSH, u"PushTransition", "CPushParams", "CPushDlg", 1065},
    {IDS_SLIDE, u"SlideTransition", "CSlideParams", "CSlideDlg", 1067},
    {IDS_SQUEEZE, u"SqueezeTransition", "CSqueezeParams", "CSqueezeDlg", 1071},
    {IDS_ZOOM_AND_SPIN, u"SpinTransition", "CSpinParams", "CSpinDlg", 1068},
    {IDS_CROSS_ZOOM, u"CrossZoomTransition", "CCrossZoomParams", "CCrossZoomDlg", 1059},
    {IDS_SPIRAL, u"SpiralTransition", "CSpiralParams", "CSpiralDlg", 1069},
    {IDS_COLOUR_FADE, u"ColourFadeTransition", "CColourFadeParams", "CColourFadeDlg", 1056},
    {IDS_RANDOM_BLOCKS, u"RandomBlocksTransition", "CRandomBlocksParams", "CRandomBlocksDlg", 1066},
    {IDS_SPIRAL_BLOCKS, u"SpiralBlocksTransition", "CSpiralBlocksParams", "CSpiralBlocksDlg", 1070},
    {IDS_ZIG_ZAG_BLOCKS, u"ZigZagBlocksTransition", "CZigZagBlocksParams", "CZigZagBlocksDlg", 1072},
    {IDS_CHECKERBOARD, u"CheckerBoardTransition", "CCheckerBoardParams", "CCheckerBoardDlg", 1054},
    {IDS_BLINDS, u"BlindsTransition", "CBlindsParams", "CBlindsDlg", 1053},
    {IDS_BANDS, u"BandsTransition", "CBandsParams", "CBandsDlg", 1052},
    {IDS_3D_BLINDS, u"3DBlindsTransition", "C3DBlindsParams", "C3DBlindsDlg", 1050, 0.25},
    {IDS_3D_SWAP, u"3DSwapTransition", "C3DSwapParams", "C3DSwapDlg", 1051},
    {IDS_3D_TUMBLE, u"FlyInOutTransition", "CFlyInOutParams", "CFlyInOutDlg", 1061},
    {IDS_3D_FLIP, u"FlipTransition", "CFlipParams", "CFlipDlg", 1060, 0.25},
    {IDS_3D_PAGE_ROLL, u"PageRollTransition", "CPageRollParams", "CPageRollDlg", 1064},
};
constexpr Rows VideoEffects = {
    {IDS_INVERT, u"InvertEffect", "CInvertParams", "CInvertDlg"},
    {IDS_THRESHOLD, u"ThresholdEffect", "CThresholdParams", "CThresholdDlg"},
    {IDS_GAMMA, u"GammaEffect", "CLevelsParams", "CGammaDlg"},
    {IDS_COLOUR_BALANCE, u"ColourBalanceEffect", "CLevelsParams", "CColourBalanceDlg"},
    {IDS_ADJUST_HSL, u"HSLEffect", "CHSLParams", "CHSLDlg"},
    {IDS_GREYSCALE, u"GreyscaleEffect", "CGreyscaleParams", "CGreyscaleDlg"},
    {IDS_MASK, u"MaskEffect", "CMaskParams", "CMaskDlg"},
    {IDS_CHROMA_KEY, u"ChromaKeyEffect", "CChromaKeyParams", "CChromaKeyDlg"},
    {IDS_COLOURIZE, u"ColourizeEffect", "CColourizeParams", "CColourizeDlg"},
    {IDS_GRADIENT_MAP, u"GradientMapEffect", "CGradientMapParams", "CGradientMapDlg"},
    {IDS_LEVELS, u"LevelsEffect", "CLevelsParams", "CLevelsDlg"},
    {IDS_BRIGHTNESS_CONTRAST, u"BrightnessContrastEffect", "CBrightnessContrastParams", "CBrightnessContrastDlg"},
    {IDS_SOLARIZE, u"SolarizeEffect", "CSolarizeParams", "CSolarizeDlg"},
    {IDS_CURVES, u"CurvesEffect", "CCurvesParams", "CCurvesDlg"},
    {IDS_CHANNEL_MIXER, u"ChannelMixerEffect", "CChannelMixerParams", "CChannelMixerDlg"},
    {IDS_DIFFUSE_GLOW, u"DiffuseGlowEffect", "CDiffuseGlowParams", "CDiffuseGlowDlg"},
    {IDS_GAUSSIAN_BLUR, u"GaussianBlurEffect", "CGaussianBlurParams", "CGaussianBlurDlg"},
    {IDS_UNSHARP_MASK, u"UnsharpMaskEffect", "CUnsharpMaskParams", "CUnsharpMaskDlg"},
    {IDS_MOSAIC, u"MosaicEffect", "CMosaicParams", "CMosaicDlg"},
    {IDS_FILTER_EFFECTS, u"LayerEffects", "CLayerEffectsParams", "CLayerEffectsDlg", 0, 0.5, true},
    {IDS_EMBOSS, u"EmbossEffect", "CEmbossParams", "CEmbossDlg"},
    {IDS_MOTION_BLUR, u"MotionBlurEffect", "CMotionBlurParams", "CMotionBlurDlg"},
    {IDS_NOISE, u"NoiseEffect", "CNoiseParams", "CNoiseDlg"},
    {IDS_OLD_FILM, u"OldFilmEffect", "COldFilmParams", "COldFilmDlg"},
};
constexpr Rows AudioEffects = {
    {IDS_CHANNEL_VOLUME, u"ChannelVolumeEffect", "CChannelVolumeParams", "CChannelVolumeDlg"},
    {IDS_LOW_PASS, u"LowPassEffect", "CLowPassParams", "CLowPassDlg"},
    {IDS_HIGH_PASS, u"HighPassEffect", "CHighPassParams", "CHighPassDlg"},
    {IDS_BAND_PASS, u"BandPassEffect", "CBandPassParams", "CBandPassDlg"},
    {IDS_BAND_REJECT, u"BandRejectEffect", "CBandRejectParams", "CBandRejectDlg"},
    {IDS_FILL_LEFT, u"FillLeftEffect", "CFillLeftParams", "CFillLeftDlg"},
    {IDS_FILL_RIGHT, u"FillRightEffect", "CFillRightParams", "CFillRightDlg"},
    {IDS_SWAP_CHANNELS, u"SwapChannelsEffect", "CSwapChannelsParams", "CSwapChannelsDlg"},
    {IDS_INVERT_PHASE, u"InvertPhaseEffect", "CInvertPhaseParams", "CInvertPhaseDlg"},
    {IDS_PAN_EFFECT, u"PanEffect", "CPanParams", "CPanDlg"},
    {IDS_BASS, u"BassEffect", "CBassParams", "CBassDlg"},
    {IDS_TREBLE, u"TrebleEffect", "CTrebleParams", "CTrebleDlg"},
    {IDS_COMPRESSOR, u"CompressorEffect", "CCompressorParams", "CCompressorDlg"},
    {IDS_EXPANDER, u"ExpanderEffect", "CExpanderParams", "CExpanderDlg"},
    {IDS_REVERB, u"ReverbEffect", "CReverbParams", "CReverbDlg"},
};
constexpr Rows Animations = {
    {IDS_TEXT_FLY, u"TextFlyAnimation", "CTextFlyParams", "CTextFlyDlg"},
    {IDS_TEXT_ZOOM_AND_FADE, u"TextZoomFadeAnimation", "CTextZoomFadeParams", "CTextZoomFadeDlg"},
    {IDS_TEXT_SLIDE, u"TextSlideAnimation", "CTextSlideParams", "CTextSlideDlg"},
    {IDS_TEXT_SPIN, u"TextSpinAnimation", "CTextSpinParams", "CTextSpinDlg"},
    {IDS_TEXT_SPIRAL, u"TextSpiralAnimation", "CTextSpiralParams", "CTextSpiralDlg"},
    {IDS_TEXT_SPRING, u"TextSpringAnimation", "CTextSpringParams", "CTextSpringDlg"},
    {IDS_TEXT_EXPLODE, u"TextExplodeAnimation", "CTextExplodeParams", "CTextExplodeDlg"},
    {IDS_TEXT_RAIN, u"TextRainAnimation", "CTextRainParams", "CTextRainDlg"},
    {IDS_TEXT_TYPE, u"TextTypeAnimation", "CTextTypeParams", "CTextTypeDlg"},
    {IDS_TEXT_POP_UP, u"TextPopUpAnimation", "CTextPopUpParams", "CTextPopUpDlg"},
    {IDS_TEXT_BLINDS, u"TextBlindsAnimation", "CTextBlindsParams", "CTextBlindsDlg"},
    {IDS_TEXT_GHOST, u"TextGhostAnimation", "CTextGhostParams", "CTextGhostDlg"},
    {IDS_TEXT_BLUR, u"TextBlurAnimation", "CTextBlurParams", "CTextBlurDlg"},
    {IDS_TEXT_MOTION_BLUR, u"TextMotionBlurAnimation", "CTextMotionBlurParams", "CTextMotionBlurDlg"},
    {IDS_TEXT_GLOW, u"TextGlowAnimation", "CTextGlowParams", "CTextGlowDlg"},
};

// A slip of the pen in a row would be an effect without settings or without a dialog: the program stops and names it.
void CheckNames(const Row& row, const CKeyframeEnvelope* settings) {
    const bool hasDialog = !*row.dialogClass || CRuntimeClass::FromName(row.dialogClass);
    if (!settings || !hasDialog) {
        std::fprintf(stderr, "The galleries name the class %s, which is not there or not entered (ENTER...).\n",
                     settings ? row.dialogClass : row.paramsClass);
        std::abort();
    }
}

// --- Galleries whose presets are settings of one of the engine's families of classes ---------------------------------
template<class Params>
class ParamsPane : public CategoryPane {
protected:
    ParamsPane(CFrameWnd* frame, int id, UINT titleId, int icon, const CString& galleryName, Rows rows)
        : CategoryPane(frame, id, titleId, icon, galleryName) {
        for (const Row& row : rows) {
            std::unique_ptr<CKeyframeEnvelope> settings = CreateParamsEnvelope(row.paramsClass, row.identifier);
            CheckNames(row, settings.get());
            GetEnvelopeDialogMap().Register(row.identifier, row.dialogClass, row.icon);
            AddCategory({Resources::FindText(row.labelId), std::move(settings), row.maskPreview, row.thumbnailPosition,
                         FirstPresetsBase::Create(row.identifier)});
        }
    }

    struct Source {
        const CParamsCategory& category;
        const CString& label;
        const CKeyframeEnvelope& envelope;
        const Params& params;
    };
    virtual std::unique_ptr<CParamsCell> CreateCell(const Source& source) const = 0;

private:
    std::unique_ptr<CParamsCell> CreateTimelineObject(const CParamsCategory& category, const CString& label,
                                                      const Timeline::CEnvelope& envelope) const override {
        const auto* const keys = dynamic_cast<const CKeyframeEnvelope*>(&envelope);
        const auto* const params = keys ? dynamic_cast<const Params*>(keys->GetDefaultParams()) : nullptr;
        return params ? CreateCell({category, label, *keys, *params}) : nullptr;
    }
};

class TransitionsPane : public ParamsPane<CCompositorParams> {
public:
    explicit TransitionsPane(CFrameWnd* frame)
        : ParamsPane(frame, Pane_Transitions, TransitionsTitle, 2, u"Transitions", Transitions) {}

private:
    std::unique_ptr<CParamsCell> CreateCell(const Source& source) const override {
        const CVideoTransition transition(nullptr, source.category.label, &source.envelope);
        return std::make_unique<TransitionCell>(transition, source.label, source.category.thumbnailPosition);
    }
};

class EffectsPane : public ParamsPane<CParams> {
public:
    explicit EffectsPane(CFrameWnd* frame)
        : ParamsPane(frame, Pane_Effects, VideoEffectsTitle, 3, u"Effects", VideoEffects) {}

private:
    std::unique_ptr<CParamsCell> CreateCell(const Source& source) const override {
        const CVideoEffect2 effect(nullptr, &source.envelope, source.category.label);
        return std::make_unique<EffectCell>(effect, source.label, source.category.maskPreview);
    }
};

class AudioEffectsPane : public ParamsPane<CAudioEffectParams> {
public:
    explicit AudioEffectsPane(CFrameWnd* frame)
        : ParamsPane(frame, Pane_AudioEffects, AudioEffectsTitle, 11, u"AudioEffects", AudioEffects) {
        AddNewCategories();
    }

private:
    void AddNewCategories() override {
        for (const int id : CVstCatalogue::Instance().GetPluginIds()) {
            if (m_plugins.insert(id).second) {
                AddPlugin(id);
            }
        }
    }

    void AddPlugin(int id) {
        VstPluginInfo info;
        Kernel::CPtr<const CVstState> state;
        if (!CVstCatalogue::Instance().GetPluginInfo(id, info, state)) {
            return;
        }
        const Kernel::CPtr<Effects::Audio::CVstParams> params = new Effects::Audio::CVstParams;
        params->SetInfo(info);
        params->SetState(state);
        CParamsCategory category{info.name + u" [VST]",
                                 std::make_unique<CKeyframeEnvelope>(nullptr, params, info.path)};
        category.collapsed = true; // there can be hundreds
        AddCategory(std::move(category));
    }

    std::unique_ptr<CParamsCell> CreateCell(const Source& source) const override {
        const Timeline::CAudioEffect effect(nullptr, &source.envelope, source.category.label);
        return std::make_unique<AudioEffectCell>(effect, source.label);
    }

    std::set<int> m_plugins; // that it has
};

class AnimationsPane : public ParamsPane<Animators::CTextAnimatorParams> {
public:
    explicit AnimationsPane(CFrameWnd* frame)
        : ParamsPane(frame, Pane_Animations, AnimationsTitle, 12, u"Animations", Animations) {}

private:
    std::unique_ptr<CParamsCell> CreateCell(const Source& source) const override {
        CAnimation animation(nullptr, source.category.label, &source.envelope);
        animation.SetPlace(source.params.IsInOrOutAnimation() ? CAnimation::AtStart : CAnimation::Everywhere);
        // The sample comes in during the first half of its time. At rest, all would look alike.
        const double share = source.params.IsInOrOutAnimation() ? 0.5 : 1;
        return std::make_unique<AnimationCell>(animation, source.label, source.category.thumbnailPosition * share);
    }
};

// --- Envelopes -------------------------------------------------------------------------------------------------------
class EnvelopesPane : public CategoryPane {
public:
    explicit EnvelopesPane(CFrameWnd* frame) : CategoryPane(frame, Pane_Envelopes, EnvelopesTitle, 6, u"Envelopes") {
        Add<Timeline::CVolumeEnvelope>(CreateVolumePresets());
        Add<CPanEnvelope>(CreatePanPresets());
        Add<COpacityEnvelope>(CreateOpacityPresets());
        Add<CCropEnvelope>(CreateCropPresets());
        Add<CMotionEnvelope>(CreateMotionPresets());
    }

private:
    template<class Envelope>
    void Add(std::vector<Preset> presets) {
        constexpr double Early = 0.25; // what moves is under way then
        AddCategory({Envelope().GetStoredName(), std::make_unique<Envelope>(), false, Early, std::move(presets)});
    }

    std::unique_ptr<CParamsCell> CreateTimelineObject(const CParamsCategory& category, const CString& label,
                                                      const Timeline::CEnvelope& envelope) const override {
        if (typeid(envelope) != typeid(*category.envelope)) {
            return nullptr;
        }
        if (const auto* const nodes = dynamic_cast<const Timeline::CNodeEnvelope*>(&envelope)) {
            return std::make_unique<NodeEnvelopeCell>(*nodes, label);
        }
        const auto& keys = static_cast<const CKeyframeEnvelope&>(envelope);
        return std::make_unique<KeyframeEnvelopeCell>(keys, label, category.thumbnailPosition);
    }
};

} // namespace

std::vector<std::unique_ptr<CategoryPane>> CreateGalleries(CFrameWnd* frame) {
    std::vector<std::unique_ptr<CategoryPane>> galleries;
    galleries.push_back(std::make_unique<TransitionsPane>(frame));
    galleries.push_back(std::make_unique<EffectsPane>(frame));
    galleries.push_back(std::make_unique<AudioEffectsPane>(frame));
    galleries.push_back(std::make_unique<AnimationsPane>(frame));
    galleries.push_back(std::make_unique<EnvelopesPane>(frame));
    return galleries;
}
