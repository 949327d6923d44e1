// Envelopes and their keys in the Properties pane.

#include "app/docking/PaneManager.h"
#include "app/document/EnvelopeKinds.h"
#include "app/editors/tests/PropertiesTest.h"
#include "app/shell/MainFrame.h"

using namespace Timeline;

namespace {

class Keys : public PropertiesTest {
protected:
    template<class Kind>
    static CNodeEnvelope& SelectEnvelope(CTimeObject& object) {
        auto& envelope =
            dynamic_cast<CNodeEnvelope&>(*object.GetMediaObject()->GetEnvelopeGroup()->GetEnvelope(Kind().GetKind()));
        Select<NodeEnvSelection>(envelope);
        return envelope;
    }
    static CTimeObject& AudioTrack() { return *Document().GetTimeline()->GetAudioMaster()->GetChild(); }
};

TEST_F(Keys, AreAddedAtTheCaretAndVisitedInTurn) {
    CSource& clip = Insert(ID_INSERT_BACKGROUND, 2);
    const CNodeEnvelope& opacity = SelectEnvelope<COpacityEnvelope>(clip);
    EXPECT_FALSE(Page(Page_Key).IsEnabled("Add Keyframe")) << "there is one";
    Document().Seek(At(1));
    EXPECT_FALSE(Page(Page_Key).IsEnabled("Add Keyframe")) << "before the clip";

    Document().Seek(At(4));
    Page(Page_Key).Press("Add Keyframe");
    Page(Page_Key).Set("Opacity", "37.5");
    EXPECT_EQ(opacity.Evaluate(At(0)), 1);
    EXPECT_EQ(opacity.Evaluate(At(2)), 0.375);

    Page(Page_Key).Set("Keyframe time", Time(5));
    Page(Page_Key).Set("Interpolation", "Quadratic Fast");
    Page(Page_Key).Set("Keyframe Mode", "Relative to End");
    EXPECT_EQ(opacity.GetKeyTime(1), At(3));
    EXPECT_EQ(opacity.GetKeyInterpolation(1), OrvanAV::KeyInterpolation_QuadraticFast);
    EXPECT_EQ(opacity.GetKeyMode(1), OrvanAV::KeyMode_FromEnd);

    constexpr UINT Previous = 203, Next = 204;
    FindPage(Page_Key)->SendMessage(WM_COMMAND, Previous);
    EXPECT_EQ(Page(Page_Key).Read("Opacity"), "100.0%");
    EXPECT_EQ(Document().GetCaret(), At(2));
    FindPage(Page_Key)->SendMessage(WM_COMMAND, Next);
    EXPECT_EQ(Page(Page_Key).Read("Keyframe time"), Time(5));

    Document().Undo(5); // takes away the key that is shown
    EXPECT_EQ(opacity.GetKeyCount(), 1);
    EXPECT_EQ(Page(Page_Key).Read("Opacity"), "100.0%");
}

TEST_F(Keys, WhatIsTypedCountsWhenAFlatButtonIsClicked) {
    const CNodeEnvelope& opacity = SelectEnvelope<COpacityEnvelope>(VideoTrack());
    GetMainFrame()->SetActiveWindow();
    GetPaneManager().ShowPane(Pane_Properties);
    auto& field = dynamic_cast<CEdit&>(*Page(Page_Key).Find("Opacity").control);
    field.SetFocus();
    ASSERT_TRUE(WaitUntil([&] { // keys are lost until the window has become the active one
        field.SetSel(0, -1);
        TestInput::Type("30");
        return field.GetWindowText() == u"30";
    }));
    TestInput::Click(*Page(Page_Properties).Find("Mute").control);
    EXPECT_TRUE(opacity.IsMuted());
    EXPECT_EQ(opacity.Evaluate(At(0)), 0.3);
}

TEST_F(Keys, ShowNumbersInTheUnitOfTheirEnvelope) {
    AudioTrack().GetMediaObject()->GetEnvelopeGroup()->SetEnvelopeCopy(
        CMuteAudioEnvelope()); // only old films have them
    VideoTrack().GetMediaObject()->GetEnvelopeGroup()->SetEnvelopeCopy(CMuteVideoEnvelope());
    const struct {
        CNodeEnvelope& (*select)(CTimeObject&);
        CTimeObject& owner;
        const char *label, *atFirst, *typed;
        double stored;
    } cases[] = {
        {SelectEnvelope<CVolumeEnvelope>, AudioTrack(), "Gain", "0.0 dB", "-Inf", -1},
        {SelectEnvelope<CPanEnvelope>, AudioTrack(), "Pan", "Centre", "25% Left", -0.25},
        {SelectEnvelope<CMuteAudioEnvelope>, AudioTrack(), "Mute", "0.000", "-1.000", -1},
        {SelectEnvelope<CMuteVideoEnvelope>, VideoTrack(), "Mute", "0.000", "-1.000", 0},
    };
    for (const auto& one : cases) {
        const CNodeEnvelope& envelope = one.select(one.owner);
        EXPECT_EQ(Page(Page_Key).Read(one.label), one.atFirst);
        Page(Page_Key).Set(one.label, one.typed);
        EXPECT_EQ(envelope.Evaluate(At(0)), one.stored) << one.label;
        EXPECT_EQ(Page(Page_Key).Read(one.label), one.typed);
    }
}

TEST_F(Keys, AnEnvelopeIsMutedAndReplacedFromItsCategory) {
    CSource& clip = Insert(ID_INSERT_BACKGROUND, 2);
    const CNodeEnvelope& opacity = SelectEnvelope<COpacityEnvelope>(clip);
    Choose("Fade In", [] { Page(Page_Properties).Press("Gallery..."); });
    EXPECT_EQ(opacity.Evaluate(At(0)), 0);
    EXPECT_EQ(Page(Page_Key).Read("Opacity"), "0.0%");
    Page(Page_Properties).Press("Mute");
    EXPECT_TRUE(opacity.IsMuted());
}

TEST_F(Keys, ApplyEnvelopeOffersWhatSuitsTheObject) {
    EXPECT_FALSE(IsEnabled(ID_APPLY_ENVELOPE));
    Select<TrackSelection>(dynamic_cast<CTrack&>(AudioTrack()));
    std::vector<CString> offered;
    InDialog([] { Press(ID_APPLY_ENVELOPE); },
             [&](CDialog& dialog) {
                 for (const auto* folder : GetGallery(dialog).GetRootFolder().GetFolders()) {
                     offered.push_back(folder->GetLabel());
                 }
                 EXPECT_FALSE(dialog.GetDlgItem(IDOK)->IsWindowEnabled());
                 dialog.OnCancel();
             });
    EXPECT_EQ(offered, (std::vector<CString>{u"Pan", u"Volume"}));
    EXPECT_EQ(UndoSteps(), 0);

    const CSource& clip = Insert(ID_INSERT_BACKGROUND, 2);
    Choose("Fade In", [] { Press(ID_APPLY_ENVELOPE); });
    EXPECT_TRUE(clip.GetMediaObject()->GetEnvelopeGroup()->HasNonDefault());
}

} // namespace
