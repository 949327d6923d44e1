// Transitions and animations in the Properties pane.

#include "app/editors/tests/PropertiesTest.h"
#include "app/edits/AnimationCmds.h"
#include "app/edits/Paster.h"
#include "app/edits/Selected.h"

using namespace Timeline;

namespace {

class Transitions : public PropertiesTest {
protected:
    Transitions() {
        for (const double start : {0, 20, 40, 60}) {
            clips.push_back(&Insert(ID_INSERT_BACKGROUND, start));
        }
    }
    CTransition& In(std::size_t clip) const { return *clips[clip]->GetInTransition(); }
    void SelectIn(std::initializer_list<std::size_t> which) const {
        auto transitions = std::make_unique<TransitionSelection>();
        for (const std::size_t clip : which) {
            transitions->Add(&In(clip));
        }
        SelectAndNotify(std::move(transitions));
    }
    double SecondsOf(std::size_t clip) const { return In(clip).GetDuration().GetSeconds(); }

    std::vector<CSource*> clips;
};

TEST_F(Transitions, ThatDifferShowNothingAndAreChangedTogether) {
    SelectIn({0});
    Page(Page_Properties).Set("Duration", Time(1));
    Page(Page_Properties).Set("Interpolation", "Hold");
    SelectIn({0, 1});
    EXPECT_EQ(Page(Page_Properties).Read("Duration"), "");
    EXPECT_EQ(Page(Page_Properties).Read("Interpolation"), "");
    EXPECT_FALSE(Page(Page_Properties).IsEnabled("Apply to all"));

    Page(Page_Properties).Set("Duration", Time(2));
    Page(Page_Properties).Set("Interpolation", "Cubic Smooth");
    for (const std::size_t clip : {0, 1}) {
        EXPECT_EQ(SecondsOf(clip), 2);
        EXPECT_EQ(In(clip).GetMode(), OrvanAV::KeyInterpolation_CubicSmooth);
    }
    Document().Undo(2);
    EXPECT_EQ(SecondsOf(0), 1);
    EXPECT_EQ(SecondsOf(1), 0);
    EXPECT_EQ(In(0).GetMode(), OrvanAV::KeyInterpolation_Hold);
}

TEST_F(Transitions, OneIsReplacedAndGivenToTheOthersOfItsTrack) {
    SelectIn({0, 1, 3});
    Page(Page_Properties).Set("Duration", Time(2));
    SelectIn({1});
    Choose("Linear Wipe", [] { Page(Page_Properties).Press("Gallery..."); });
    EXPECT_EQ(SecondsOf(1), 2);
    Page(Page_Key).Set("Feather", "12");

    Page(Page_Properties).Press("Apply to all");
    EXPECT_EQ(SecondsOf(2), 0) << "a plain cut among others stays one";
    for (const std::size_t clip : {0, 3}) {
        EXPECT_EQ(In(clip).GetName(), u"Linear Wipe");
        EXPECT_TRUE(*In(clip).GetEnvelope()->GetKeyParams(0) == *In(1).GetEnvelope()->GetKeyParams(0));
    }
    Document().Undo();
    EXPECT_NE(In(3).GetName(), u"Linear Wipe");
    EXPECT_EQ(In(1).GetName(), u"Linear Wipe");
}

TEST_F(Transitions, TheOnlyOneIsGivenToAllPlainCutsButNotToTheStartOfTheFilm) {
    SelectIn({1});
    Page(Page_Properties).Set("Duration", Time(2));
    Page(Page_Properties).Press("Apply to all");
    EXPECT_EQ(SecondsOf(0), 0);
    EXPECT_EQ(SecondsOf(2), 2);
    EXPECT_EQ(SecondsOf(3), 2);
}

TEST_F(Transitions, OneThatIsChosenForAPlainCutCanBeSeen) {
    SelectIn({1});
    Choose("Cross-Fade", [] { Press(ID_TRANSITION_REPLACE); });
    EXPECT_GT(SecondsOf(1), 0);
}

class Animations : public PropertiesTest {
protected:
    CTextObject& AddTitle(double start) {
        CSource& title = Insert(ID_INSERT_TEXT, start);
        Select<SourceSelection>(title);
        return dynamic_cast<CTextObject&>(*title.GetChild());
    }
    static double SecondsOf(const CTextObject& text, bool out) {
        return text.GetAnimation(out)->GetDuration().GetSeconds();
    }
};

TEST_F(Animations, ATitleGetsOneForEachEnd) {
    const CTextObject& text = AddTitle(0);
    Choose("Zoom And Fade", [] { Page(Page_Animation).Press("Gallery..."); });
    Choose("Zoom And Fade", [] { Press(ID_SET_OUT_ANIMATION); });
    Page(Page_Animation).Set("Duration", Time(2), 1);
    EXPECT_EQ(SecondsOf(text, true), 2);
    EXPECT_TRUE(text.GetAnimation(true)->IsOut());

    Page(Page_Animation).Set("Scale", "500", 1);
    EXPECT_FALSE(*text.GetAnimation(false)->GetEnvelope()->GetKeyParams(0) ==
                 *text.GetAnimation(true)->GetEnvelope()->GetKeyParams(0));

    Page(Page_Animation).Press("Reset");
    EXPECT_EQ(SecondsOf(text, false), 0);

    Page(Page_Animation).Press("Select", 1);
    EXPECT_EQ(Page(Page_Key).Read("Scale"), "500.0%");
    Page(Page_Properties).Set("Interpolation", "Cubic Sharp");
    Page(Page_Properties).Set("Duration", Time(1));
    EXPECT_EQ(text.GetAnimation(true)->GetMode(), OrvanAV::KeyInterpolation_CubicSharp);
    EXPECT_EQ(SecondsOf(text, true), 1);
}

TEST_F(Animations, SeveralTitlesChangeInOneStep) {
    CTextObject &first = AddTitle(0), &second = AddTitle(20);
    Page(Page_Animation).Set("Duration", Time(2));
    SelectAndNotify(std::make_unique<DrawObjectSelection>(std::vector<CDrawObject*>{&first, &second}));
    EXPECT_EQ(Page(Page_Animation).Read("Duration"), "");
    EXPECT_FALSE(Page(Page_Animation).IsEnabled("Select"));

    const int steps = UndoSteps();
    Choose("Zoom And Fade", [] { Page(Page_Animation).Press("Gallery...", 1); });
    EXPECT_GT(SecondsOf(first, true), 0);
    EXPECT_GT(SecondsOf(second, true), 0);
    EXPECT_EQ(UndoSteps(), steps + 1);
}

TEST_F(Animations, OneThatIsDroppedOnATitleAsksForItsEnd) {
    CTextObject& text = AddTitle(0);
    const auto settings =
        CreateParamsEnvelope("class OrvanAV::Animators::CTextZoomFadeParams", u"TextZoomFadeAnimation");
    CAnimation dropped(nullptr, u"Dropped", settings.get());
    const AnimationSelection selection(dropped);
    VPaster paster(selection, VPaster::AsStored);
    InDialog([&] { text.GetDrawSource()->Accept(paster); },
             [](CDialog& dialog) {
                 constexpr int OutButton = 1118;
                 dialog.GetDlgItem(OutButton)->SendMessage(BM_CLICK);
                 dialog.OnOK();
             });
    paster.Finish();
    EXPECT_EQ(text.GetAnimation(true)->GetName(), u"Dropped");
}

} // namespace
