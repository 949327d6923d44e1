#include "app/editors/effects/SplineWnd.h"
#include "app/editors/tests/ParamsDialogTest.h"
#include "engine/audioeffects/vst/VstEffect.h"
#include "engine/effects/colour/Adjustments.h"
#include "engine/effects/colour/ColourTable.h"

#include <filesystem>

namespace {

using namespace OrvanAV::Effects;
using Table = CColourTableParams;

TEST_F(ParamsDialogTest, ColourEffects) {
    const std::string ranges = "Low In: 0.0%, High In: 100.0%, Low Out: 0.0%, High Out: 100.0%";
    ExpectDialogs({
        {"CBrightnessContrastDlg", "Effects::CBrightnessContrastParams", "Brightness: 0.0%, Contrast: 0.0%"},
        {"BrightnessKFPropDlg", "Effects::CBrightnessParams", "Brightness: 0.0%"},
        {"CContrastDlg", "Effects::CContrastParams", "Contrast: 0.0%"},
        {"CInvertDlg", "Effects::CInvertParams", "Opacity: 100.0%"},
        {"CSolarizeDlg", "Effects::CSolarizeParams", "Threshold: 50.0%, Opacity: 100.0%"},
        {"CThresholdDlg", "Effects::CThresholdParams", "Threshold: 50.0%"},
        {"CLevelsDlg", "Effects::CLevelsParams", ("Channel: RGB, " + ranges + ", Gamma: 1.000").c_str(), "Channel"},
        {"CGammaDlg", "Effects::CLevelsParams", "Gamma: 1.000"},
        {"CColourBalanceDlg", "Effects::CLevelsParams", "Cyan / Red: 0.0%, Magenta / Green: 0.0%, Yellow / Blue: 0.0%"},
        {"CChannelMixerDlg", "Effects::CChannelMixerParams",
         "Channel: Red, Red: 100.0%, Green: 0.0%, Blue: 0.0%, Constant: 0.0%", "Channel"},
        {"CGreyscaleDlg", "Effects::CGreyscaleParams", "Blend: 0.0%"},
        {"CHSLDlg", "Effects::CHSLParams", "Hue: 0.0%, Saturation: 0.0%, Lightness: 0.0%"},
        {"CColourizeDlg", "Effects::CColourizeParams", "Colour: #ac5353"},
        {"CGradientMapDlg", "Effects::CGradientMapParams", "Colour A: #000000, Colour B: #ffffff"},
        {"CChromaKeyDlg", "Effects::CChromaKeyParams",
         "Colour: #1847f1, Low: 0.0%, High: 100.0%, Blur: 0.0, Invert: off, Suppress Background: on, Show Mask: off"},
        {"CMaskDlg", "Effects::CMaskParams", ("Channel: Luminance, " + ranges).c_str()},
    });
}

TEST_F(ParamsDialogTest, TheChosenChannelIsTheOneThatChanges) {
    const DialogUser levels = Open("CLevelsDlg", "Effects::CLevelsParams");
    levels.Set("Channel", "Blue");
    levels.Set("High In", "60");
    levels.Set("Low In", "80");
    EXPECT_NEAR(Stored<CLevelsParams>().GetInputMax(Table::Blue), 0.8, 1e-9);
    levels.Set("Channel", "RGB");
    EXPECT_EQ(levels.Read("High In"), "100.0%");

    Open("CColourBalanceDlg", "Effects::CLevelsParams").Set("Magenta / Green", "-100");
    EXPECT_EQ(Stored<CLevelsParams>().GetGamma(Table::Green), 0.5);

    const DialogUser mixer = Open("CChannelMixerDlg", "Effects::CChannelMixerParams");
    mixer.Set("Channel", "Green");
    mixer.Set("Red", "-33.5");
    EXPECT_EQ(Stored<CChannelMixerParams>().GetPercentage(Table::Green, Table::Red), -33);
}

TEST_F(ParamsDialogTest, ACurveIsDrawnWithTheMouse) {
    const DialogUser curves = Open("CCurvesDlg", "Effects::CCurvesParams");
    curves.Set("Channel", "Green");
    CWnd* editor = curves.Find("Channel").control;
    while (!dynamic_cast<OrvanUiGdi::CSplineWnd*>(editor)) {
        editor = editor->GetWindow(GW_HWNDNEXT);
    }
    editor->MoveWindow(0, 0, 111, 111); // a pixel is a hundredth
    const auto mouse = [&](UINT message, int x, int y) { editor->SendMessage(message, 0, MakeLong(5 + x, 105 - y)); };
    const auto stored = [&] { return Stored<CCurvesParams>().GetSpline(Table::Green); };

    mouse(WM_LBUTTONDOWN, 50, 50);
    mouse(WM_MOUSEMOVE, 140, 70); // not beyond its neighbour
    EXPECT_EQ(stored(), Kernel::CSpline({{0, 0}, {0.99, 0.7}, {1, 1}}));
    mouse(WM_MOUSEMOVE, 40, 70);
    mouse(WM_LBUTTONUP, 40, 70);
    EXPECT_EQ(stored(), Kernel::CSpline({{0, 0}, {0.4, 0.7}, {1, 1}}));
    mouse(WM_RBUTTONDOWN, 42, 68);
    mouse(WM_RBUTTONDOWN, 0, 0); // two stay
    EXPECT_TRUE(Stored<CCurvesParams>().IsIdentity());
}

TEST_F(ParamsDialogTest, AudioEffects) {
    ExpectDialogs({
        {"CChannelVolumeDlg", "Effects::Audio::CChannelVolumeParams", "Left: 0.0 dB, Right: 0.0 dB"},
        {"CFillLeftDlg", "Effects::Audio::CFillLeftParams", ""},
        {"CFillRightDlg", "Effects::Audio::CFillRightParams", ""},
        {"CSwapChannelsDlg", "Effects::Audio::CSwapChannelsParams", ""},
        {"CInvertPhaseDlg", "Effects::Audio::CInvertPhaseParams", ""},
        {"CLowPassDlg", "Effects::Audio::CLowPassParams", "Frequency: 20000.0 Hz"},
        {"CHighPassDlg", "Effects::Audio::CHighPassParams", "Frequency: 20.0 Hz"},
        {"CBandPassDlg", "Effects::Audio::CBandPassParams", "Low Frequency: 20.0 Hz, High Frequency: 20000.0 Hz"},
        {"CBandRejectDlg", "Effects::Audio::CBandRejectParams", "Low Frequency: 20.0 Hz, High Frequency: 20.0 Hz"},
        {"CBassDlg", "Effects::Audio::CBassParams", "Gain: 0.0 dB"},
        {"CTrebleDlg", "Effects::Audio::CTrebleParams", "Gain: 0.0 dB"},
        {"CCompressorDlg", "Effects::Audio::CCompressorParams",
         "Threshold: -20.0 dB, Ratio: 2.00, Attack: 1.00 ms, Release: 100.00 ms, Output gain: 0.0 dB"},
        {"CExpanderDlg", "Effects::Audio::CExpanderParams",
         "Threshold: -20.0 dB, Ratio: 2.00, Attack: 100.00 ms, Release: 0.10 ms"},
        {"CPitchShifterDlg", "Effects::Audio::CPitchShifterParams", "Semitones: 0.0"},
        {"CReverbDlg", "Effects::Audio::CReverbParams",
         "Predelay: 10.00 ms, Reverb time: 3000.00 ms, High damping: 50.0%, Size: 50.0%, Mix: 100.0%"},
    });
    Open("CPanDlg", "Effects::Audio::CPanParams").Set("Pan", "25% Left");
    EXPECT_EQ(Shown(), "Pan: 25% Left");
}

// One with programs, of which each sets the value.
TEST_F(ParamsDialogTest, APluginIsAskedForItsParameters) {
    using OrvanAV::CVstCatalogue, OrvanAV::Effects::Audio::CVstParams;
    const auto programs = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    std::filesystem::create_directories("plugins");
    std::filesystem::copy_file(programs / "test-vst/Halve.so", "plugins/presets.so",
                               std::filesystem::copy_options::overwrite_existing);
    CVstCatalogue::Instance().Refresh({u"plugins"}, u"memory");
    CVstCatalogue::Instance().TryNew();
    ASSERT_EQ(CVstCatalogue::Instance().GetPluginIds().size(), 1U);
    const Kernel::CPtr<CVstParams> params = new CVstParams;
    OrvanAV::VstPluginInfo info;
    Kernel::CPtr<const OrvanAV::CVstState> state;
    CVstCatalogue::Instance().GetPluginInfo(CVstCatalogue::Instance().GetPluginIds().front(), info, state);
    params->SetInfo(info);
    params->SetState(state);

    const DialogUser dialog = Open(Timeline::CKeyframeEnvelope(nullptr, params, info.path));
    EXPECT_EQ(Shown(), "Program: 1, Gain: 50 %");
    dialog.Set("Program", "2");
    EXPECT_EQ(Shown(), "Program: 2, Gain: 25 %");
    EXPECT_EQ(Stored<CVstParams>().GetState()->GetValues(), OrvanAV::VstValues{0.25F});
    Store<CVstParams>([](CVstParams& stored) { stored.SetState(new OrvanAV::CVstStateArray(3, 2, {0.75F})); });
    EXPECT_EQ(Shown(), "Program: 3, Gain: 75 %");
    Document().Undo();
    EXPECT_EQ(Shown(), "Program: 1, Gain: 50 %");
}

} // namespace
