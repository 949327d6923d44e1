#include "app/editors/tests/ParamsDialogTest.h"
#include "engine/effects/filters/FilterParams.h"
#include "engine/effects/filters/LayerEffectsParams.h"
#include "ui/fills/KVLayerEffectsDlg.h"
#include "ui/fills/PictureDlg.h"

using namespace OrvanAV::Effects;

TEST_F(ParamsDialogTest, Filters) {
    ExpectDialogs({
        {"CGaussianBlurDlg", "Effects::CGaussianBlurParams", "Radius: 0.5"},
        {"CUnsharpMaskDlg", "Effects::CUnsharpMaskParams", "Amount: 50.0%, Radius: 0.5, Threshold: 0.0%"},
        {"CDiffuseGlowDlg", "Effects::CDiffuseGlowParams",
         "Colour: #ffffff, Blur: 10.0, Intensity: 10.0%, Opacity: 100.0%, Threshold: 33.3%"},
        {"CEmbossDlg", "Effects::CEmbossParams", "Angle: 45.0, Depth: 1.5, Contrast: 100.0, Blend with original: 0.0"},
        {"CMosaicDlg", "Effects::CMosaicParams", "X Size: 10.0, Y Size: 10.0"},
        {"CMotionBlurDlg", "Effects::CMotionBlurParams", "Frames: 5"},
        {"CNoiseDlg", "Effects::CNoiseParams", "Intensity: 0.0%"},
        {"COldFilmDlg", "Effects::COldFilmParams",
         "Noise: 0.0%, Scratches: 0.0%, Splotches: 0.0%, Flashing: 0.0%, Jitter: 0.0%, Colourize: 0.0%, "
         "Colour: #a89864"},
        {"CLayerEffectsDlg", "Effects::CLayerEffectsParams", "[Edit Effects...]"},
    });
}

TEST_F(ParamsDialogTest, OtherNoiseHasAnotherPattern) {
    const DialogUser user = Open("CNoiseDlg", "Effects::CNoiseParams");
    const std::uint32_t seed = Stored<CNoiseParams>().GetSeed();
    user.Set("Intensity", "12.5");
    EXPECT_EQ(Stored<CNoiseParams>().GetPercentage(), 13);
    EXPECT_NE(Stored<CNoiseParams>().GetSeed(), seed);
}

TEST_F(ParamsDialogTest, TheFilmFollowsTheEditorOfLayerEffects) {
    const auto stored = [&](Effect::Type type) {
        return Stored<CLayerEffectsParams>().GetLayerEffects().GetEffect(type);
    };
    for (const int button : {IDCANCEL, IDOK}) {
        const DialogUser user = Open("CLayerEffectsDlg", "Effects::CLayerEffectsParams");
        const int steps = Document().GetCmdStack().UndoSize();
        const auto edit = [&](CDialog& editor) {
            auto& list = dynamic_cast<CListCtrl&>(*editor.GetDlgItem(100));
            const auto page = [&] { return DialogUser(*editor.GetDlgItem(102)); };
            page().Set("Distance", "30"); // switches the shadow on
            EXPECT_TRUE(list.GetCheck(0));
            EXPECT_TRUE(stored(Effect::OuterShadow)->IsOn());
            list.SetCheck(4); // shows the bevel
            page().Set("Style", "Pillow");
            auto& depth = dynamic_cast<CEdit&>(*page().Find("Depth").control);
            depth.SetSel(0, -1);
            depth.ReplaceSel(u"9"); // without Enter
            editor.SendMessage(WM_COMMAND, static_cast<WPARAM>(button));
        };
        InDialog([&] { user.Press("Edit Effects..."); }, edit);
        const auto& bevel = dynamic_cast<const CBevelEmbossEffect&>(*stored(Effect::BevelEmboss));
        EXPECT_EQ(stored(Effect::OuterShadow)->IsOn(), button == IDOK);
        EXPECT_EQ(bevel.IsOn() && bevel.GetBevelType() == Bevel::Pillow && bevel.GetDepth() == 9, button == IDOK);
        EXPECT_EQ(Document().GetCmdStack().UndoSize(), steps + 1);
    }
}

TEST_F(ParamsDialogTest, GlossyEdgesMirrorAPicture) {
    const DialogUser user = Open("CLayerEffectsDlg", "Effects::CLayerEffectsParams");
    const auto choose = [](CDialog& pictures) {
        auto& swatches = dynamic_cast<OUISwatchWnd&>(*pictures.GetDlgItem(PictureDlg::SwatchesId));
        EXPECT_GT(swatches.GetCount(), 1);
        swatches.Select(0);
        pictures.SendMessage(WM_COMMAND, IDOK);
    };
    const auto edit = [&](CDialog& editor) {
        dynamic_cast<CListCtrl&>(*editor.GetDlgItem(100)).SetCheck(5);
        InDialog([&] { DialogUser(*editor.GetDlgItem(102)).Press("Picture..."); }, choose);
        editor.SendMessage(WM_COMMAND, IDOK);
    };
    InDialog([&] { user.Press("Edit Effects..."); }, edit);
    const CLayerEffects effects = Stored<CLayerEffectsParams>().GetLayerEffects();
    const auto& bevel = dynamic_cast<const CPhongBevelEffect&>(*effects.GetEffect(Effect::PhongBevel));
    EXPECT_TRUE(bevel.IsOn());
    EXPECT_FALSE(bevel.GetMirror().IsEmpty());
}
