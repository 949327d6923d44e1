#include "app/editors/tests/ParamsDialogTest.h"
#include "engine/text/Animators.h"
#include "engine/transitions/Transitions.h"

using namespace OrvanAV::Animators;
using namespace OrvanAV::Compositors;

TEST_F(ParamsDialogTest, OfTransitions) {
#define BLOCKS "Rows: 10, Columns: 10, Feather: 0.0"
#define LIGHTING "Specular light: 50, Ambient light: 50"
    ExpectDialogs({
        {"CLinearWipeDlg", "Compositors::CLinearWipeParams", "Angle: 0.0, Feather: 0.0"},
        {"CClockWipeDlg", "Compositors::CClockWipeParams", "Direction: Clockwise, Feather: 0.0"},
        {"CIrisDlg", "Compositors::CIrisParams",
         "Shape: Ellipse, Repeat X: 1, Repeat Y: 1, Reverse: off, Feather: 0.0"},
        {"CBlindsDlg", "Compositors::CBlindsParams", "Number of blinds: 10.0, Angle: 0.0, Feather: 0.0"},
        {"CBandsDlg", "Compositors::CBandsParams", "Number of bands: 10.0, Angle: 0.0, Feather: 0.0"},
        {"CRandomBlocksDlg", "Compositors::CRandomBlocksParams", BLOCKS},
        {"CSpiralBlocksDlg", "Compositors::CSpiralBlocksParams", "Direction: Clockwise In, " BLOCKS},
        {"CZigZagBlocksDlg", "Compositors::CZigZagBlocksParams", "Direction: Down, " BLOCKS},
        {"CCheckerBoardDlg", "Compositors::CCheckerBoardParams", "Direction: Down, " BLOCKS},
        {"CCrossBlurDlg", "Compositors::CBlurFadeParams", "Blur: 10.0"},
        {"CColourFadeDlg", "Compositors::CColourFadeParams", "Colour: #000000, Opacity: 255"},
        {"CPushDlg", "Compositors::CPushParams", "Direction: Right"},
        {"CSlideDlg", "Compositors::CSlideParams", "Angle: 0.0, Reverse: off"},
        {"CSqueezeDlg", "Compositors::CSqueezeParams", "Direction: Right, Squeeze 'A' clip: on"},
        {"CSpinDlg", "Compositors::CSpinParams",
         "Alignment: Centre, Revolutions: 1.0, Direction: Clockwise, Reverse: off"},
        {"CSpiralDlg", "Compositors::CSpiralParams",
         "Alignment: Left, Direction: Clockwise, Revolutions: 1.0, Initial zoom: 0.0%, Reverse: off"},
        {"CCrossZoomDlg", "Compositors::CCrossZoomParams",
         "Apply effect to:: Both clips, Fade extent: 50.0%, Alignment for 'A' clip: Centre, "
         "Alignment for 'B' clip: Centre, Maximum zoom: 10.0"},
        {"CPageRollDlg", "Compositors::CPageRollParams",
         "Angle: 0.0, Radius: 10.0%, Perspective: 45.0, Page Peel: off, Reverse: off"},
        {"C3DBlindsDlg", "Compositors::C3DBlindsParams",
         "Direction: Down, Number of blinds: 8, Extra spins: 0, Stagger: 50, " LIGHTING},
        {"C3DSwapDlg", "Compositors::C3DSwapParams", LIGHTING},
        {"CFlipDlg", "Compositors::CFlipParams", LIGHTING},
        {"CFlyInOutDlg", "Compositors::CFlyInOutParams",
         "Reverse: off, Far X position: 0, Far Y position: 0, Far Z position: 100, "
         "X rotations: 1.0, Y rotations: 1.0, Z rotations: 0.0, " LIGHTING},
    });
}

TEST_F(ParamsDialogTest, OfAnimations) {
#define UNIT "Unit: Character, "
#define ORDER "Random Order: off, [Randomize]"
    ExpectDialogs({
        {"CTextFlyDlg", "Animators::CTextFlyParams", UNIT "[Randomize]"},
        {"CTextSlideDlg", "Animators::CTextSlideParams", UNIT "Direction: Left, Roll characters: off"},
        {"CTextSpinDlg", "Animators::CTextSpinParams", UNIT "Revolutions: 1.0, Direction: Clockwise"},
        {"CTextSpiralDlg", "Animators::CTextSpiralParams",
         UNIT "Direction: Clockwise, Revolutions: 1.0, Distance: 25.0%"},
        {"CTextSpringDlg", "Animators::CTextSpringParams", ""},
        {"CTextExplodeDlg", "Animators::CTextExplodeParams", UNIT "[Randomize]"},
        {"CTextRainDlg", "Animators::CTextRainParams",
         "Direction: Down, Density: 50.0%, Roll characters: off, [Randomize]"},
        {"CTextTypeDlg", "Animators::CTextTypeParams", ""},
        {"CTextPopUpDlg", "Animators::CTextPopUpParams", UNIT ORDER},
        {"CTextBlindsDlg", "Animators::CTextBlindsParams", UNIT "Orientation: Horizontal, " ORDER},
        {"CTextGhostDlg", "Animators::CTextGhostParams", UNIT "Steps: 3.0, Overlap: 0.50, Scale: 50.0%, " ORDER},
        {"CTextBlurDlg", "Animators::CTextBlurParams", UNIT "Blur: 20.0, " ORDER},
        {"CTextMotionBlurDlg", "Animators::CTextMotionBlurParams", UNIT "Blur: 20.0, Angle: 0.0, " ORDER},
        {"CTextGlowDlg", "Animators::CTextGlowParams", UNIT "Colour: #ffffff, Intensity: 50.0, Blur: 20.0, " ORDER},
        {"CTextScrollDlg", "Animators::CTextScrollParams", "Direction: Up"},
        {"CTextScrollPerspectiveDlg", "Animators::CTextScrollPerspectiveParams", "Slope: 45.0, Perspective: 45.0"},
    });
}

TEST_F(ParamsDialogTest, OfMovesStoreWhatTheyShowInAnotherForm) {
    DialogUser fade = Open("CColourFadeDlg", "Compositors::CColourFadeParams");
    fade.Set("Opacity", "128");
    fade.Set("Colour", "#ff0000");
    EXPECT_EQ(Stored<CColourFadeParams>().GetColour(), 0x80FF0000);

    Open("CIrisDlg", "Compositors::CIrisParams").Set("Shape", "Square");
    EXPECT_TRUE(Stored<CIrisParams>().GetShape() == CIrisParams::Rectangle && Stored<CIrisParams>().IsConstrain());

    Open("CCrossZoomDlg", "Compositors::CCrossZoomParams").Set("Alignment for 'A' clip", "Bottom Left");
    EXPECT_EQ(Stored<CCrossZoomParams>().GetAlignmentDst(), Alignment::BottomLeft);

    Open("CTextGlowDlg", "Animators::CTextGlowParams").Set("Colour", "#ff0000");
    EXPECT_EQ(Stored<CTextGlowParams>().GetColour(), 0xFF0000);
}
