// What all parameter dialogs share, on a dialog of the test's own.

#include "app/editors/ParamsRows.h"
#include "app/editors/tests/ParamsDialogTest.h"
#include "engine/text/TextZoomFadeParams.h"

using OrvanAV::Animators::CTextZoomFadeParams;

namespace {

PARAMS_DIALOG(CAllRowsDlg, CTextZoomFadeParams, NoHelp) {
    const int& factor = View(Label::Channel, {{Label::Low, 1}, {Label::High, 10}});
    Slider(
        Label::Amount, {0, 100, 1, 1, DecimalFormat}, [&factor](const P& p) { return p.GetScale() * factor; },
        [&factor](P& p, double amount) { p.SetScale(amount / factor); });
    Slider(
        Label::Steps, {0, 3, 1, 1, WholeFormat}, [](const P& p) { return static_cast<int>(p.GetUnit()); },
        [](P& p, int unit) { p.SetUnit(static_cast<P::TextUnit>(unit)); });
    Section(Label::Lighting, u"ShowProperties Lighting");
    Choice(Label::Unit, {{Label::Line, P::Unit_Line}, {Label::Word, P::Unit_Word}}, &P::GetUnit, &P::SetUnit);
    Colour(
        Label::Colour, [](const P& p) { return RGB(p.IsRandom() ? 255 : 0, 0, 0); },
        [](P& p, COLORREF colour) { p.SetRandom(GetRValue(colour) > 0); });
    Button(Label::Randomize, &P::Randomize).EnableIf(&P::IsRandom);
}

class ParamsFrame : public ParamsDialogTest {
protected:
    ParamsFrame() : dialog(Open("CAllRowsDlg", "Animators::CTextZoomFadeParams")) {
        Store<CTextZoomFadeParams>([](auto& p) { p.SetScale(4.5678), p.SetUnit(p.Unit_Character); });
    }
    const CTextZoomFadeParams& Key() const { return Stored<CTextZoomFadeParams>(); }
    static int UndoSteps() { return Document().GetCmdStack().UndoSize(); }

    const DialogUser dialog;
};

TEST_F(ParamsDialogTest, ZoomAndFade) {
    ExpectDialogs({{"CTextZoomFadeDlg", "Animators::CTextZoomFadeParams",
                    "Unit: Character, Scale: 200.0%, Character-centred scaling: on, Random Order: off, [Randomize]"}});
}

TEST_F(ParamsFrame, AChangeOfOneRowLeavesTheOthersExact) {
    EXPECT_EQ(Shown(), "Channel: Low, Amount: 4.6, Steps: 0, Unit: , Colour: #000000, [Randomize]");
    dialog.Set("Steps", "1.5");
    EXPECT_EQ(Key().GetUnit(), CTextZoomFadeParams::Unit_Line);
    EXPECT_EQ(dialog.Read("Unit"), "Line");
    dialog.Set("Unit", "Word");
    EXPECT_EQ(dialog.Read("Steps"), "1");
    EXPECT_EQ(Key().GetScale(), 4.5678);
}

TEST_F(ParamsFrame, AViewChangesNothing) {
    dialog.Set("Channel", "High");
    EXPECT_EQ(dialog.Read("Amount"), "45.7");
    EXPECT_EQ(UndoSteps(), 0);
    dialog.Set("Amount", "20");
    EXPECT_EQ(Key().GetScale(), 2);
}

TEST_F(ParamsFrame, AButtonFollowsItsConditionAndEachRowIsAStep) {
    EXPECT_FALSE(dialog.IsEnabled("Randomize"));
    dialog.Set("Colour", "#800000");
    const auto seed = Key().GetSeed();
    dialog.Press("Randomize");
    EXPECT_NE(Key().GetSeed(), seed);
    Document().Undo();
    EXPECT_EQ(Key().GetSeed(), seed);
    EXPECT_TRUE(dialog.IsEnabled("Randomize"));
    Document().Undo();
    EXPECT_FALSE(dialog.IsEnabled("Randomize"));
}

TEST_F(ParamsFrame, ADragOfASliderReachesTheFilmAtOnceAndIsOneStep) {
    CWnd* const edit = dialog.Find("Amount").control;
    auto& slider = dynamic_cast<FlyoutSlider&>(*edit->GetParent()->GetDlgItem(edit->GetDlgCtrlID() + 2));
    for (const int position : {6, 7, 8}) {
        slider.SetPos(position);
        NotifyParentOfChange(slider, CN_SLIDER_MOVED);
        EXPECT_EQ(Key().GetScale(), position);
    }
    EXPECT_EQ(UndoSteps(), 1);
    Document().Undo();
    EXPECT_EQ(Key().GetScale(), 4.5678);
}

TEST_F(ParamsFrame, SettingsOfAnotherClassAreLeftAlone) {
    Open("CAllRowsDlg", "CMotionParams").Set("Amount", "3");
    EXPECT_EQ(UndoSteps(), 0);
}

} // namespace
