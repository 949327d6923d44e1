// Transitions are made longer, curves are drawn, keys are moved, copied and deleted.

#include "app/document/EnvelopeKinds.h"
#include "app/edits/Selected.h"
#include "app/edits/SelectionHolder.h"
#include "app/timeline/EnvelopeStrip.h"
#include "app/timeline/TrackMediaStrip.h"
#include "app/timeline/tools/tests/MouseOnTimeline.h"

#include <gmock/gmock.h>

using namespace OrvanAV;
using namespace Timeline;
using namespace TestInput;
using testing::DoubleNear;
using testing::ElementsAre;
using testing::IsEmpty;
using TimelineUI::AttributeType;

namespace {

using Transitions = MouseOnTimeline;

TEST_F(Transitions, AreDrawnOutByTheirHandles) {
    const CSize handle(4, 0);
    const std::string before = Store();
    Grab(At(upper, 1, 0.85) + handle, At(upper, 2, 0.85) + handle);
    EXPECT_EQ(a->GetInTransition()->GetDuration(), CTDur(Seconds(1)));
    Key(VK_ESCAPE);
    Release();
    EXPECT_TRUE(Store() == before);

    Drag(At(upper, 1, 0.85) + handle, At(upper, 2, 0.85) + handle);
    Drag(At(upper, 5, 0.85) - handle, At(upper, 3.4, 0.85) - handle);
    EXPECT_EQ(a->GetOutTransition()->GetDuration(), CTDur(Seconds(1.6)));
    Drag(At(upper, 2, 0.85) + handle, At(upper, 7, 0.85)); // up to the other one
    EXPECT_EQ(a->GetInTransition()->GetDuration(), CTDur(Seconds(2.4)));
    Drag(At(upper, 8, 0.85) + handle, At(upper, 7, 0.85)); // it cannot be shorter than nothing
    EXPECT_EQ(UndoSteps().size(), 3u);
}

TEST_F(Transitions, ACrossFadeIsHitOnTheClipThatIsSeen) {
    Drag(At(upper, 10), At(upper, 5));
    Click(At(upper, 4, 0.85));
    EXPECT_EQ(dynamic_cast<TransitionSelection&>(*SelectionHolder::Current()->Get()).GetSingle(), b->GetInTransition());
    Drag(At(upper, 5), At(upper, 4.4)); // the end that is covered can be trimmed all the same
    EXPECT_EQ(Show(), "1-4.4:2 3-7:2 | | 3-7:2");
    EXPECT_EQ(b->GetInTransition()->GetDuration(), CTDur(Seconds(1.4)));
}

TEST_F(Transitions, AnimationsOfATitleAreDrawnOutInItsRows) {
    auto* const title = new CDrawSource;
    auto* const text = new CTextObject;
    title->SetRange({CTPos(0), CTPos(Seconds(6))});
    title->SetTimeMap({1, CTPos(Seconds(2.01)).GetSamples()}); // between two frames
    title->AddChild(text);
    text->GetAnimation(true)->SetDuration(CTDur(Seconds(1)));
    lower->AddChild(title);
    Changed();
    DoubleClick(At(lower, 5));
    const TimelineUI::Strip* const row = control.FindMediaStrip(text);
    ASSERT_TRUE(row);
    control.EnsureRowVisible(row->GetController(), TimelineUI::Section::Video);
    Drag(At(*row, 7, 0.8), At(*row, 5, 0.8));
    EXPECT_EQ(text->GetAnimation(true)->GetTimelineRange().GetLeft(), CTPos(Seconds(5)));
    EXPECT_THAT(UndoSteps(), ElementsAre("Change Animation Duration"));
}

TEST_F(Transitions, AClickLeavesOneOfSeveralSelected) {
    for (const CSource* clip : {a, b}) {
        clip->GetInTransition()->SetDuration(CTDur(Seconds(2)));
    }
    Click(At(upper, 2, 0.85));
    Hold(VK_CONTROL);
    Click(At(upper, 9, 0.85));
    Hold(VK_CONTROL, false);
    EXPECT_EQ(GetSelected()->GetCount(), 2);
    Click(At(upper, 2, 0.85));
    EXPECT_EQ(dynamic_cast<TransitionSelection&>(*SelectionHolder::Current()->Get()).GetSingle(), a->GetInTransition());
}

// The envelopes of the first clip, each with one key at its start.
class Keys : public MouseOnTimeline {
protected:
    TimelineUI::Strip& Open(const Timeline::CEnvelope& envelope) {
        OpenRows(*a, AttributeType::Envelopes);
        TimelineUI::EnvelopeStrip& row = *control.FindEnvelopeStrip(envelope);
        control.EnsureRowVisible(row.GetController(), TimelineUI::Section::Video);
        Click(At(row, 14));
        return row;
    }
    static std::vector<double> Times(const Timeline::CEnvelope& envelope) {
        std::vector<double> times;
        for (int key = 0; key < envelope.GetKeyCount(); ++key) {
            times.push_back(envelope.GetTimelineXForm().ApplyTo(envelope.GetKeyTime(key), Round_Nearest).GetSeconds());
        }
        return times;
    }

    const CEnvelopeGroup& envelopes = *a->GetMediaObject()->GetEnvelopeGroup();
    COpacityEnvelope& opacity = dynamic_cast<COpacityEnvelope&>(*envelopes.GetEnvelope(0));
    Timeline::CEnvelope& motion = *envelopes.GetEnvelope(2);
};

TEST_F(Keys, APressOnACurveAddsANodeAndDragsIt) {
    const TimelineUI::Strip& row = Open(opacity);
    EXPECT_THAT(UndoSteps(), IsEmpty()); // the first click only selects
    const CSize onCurve(0, 2);
    Drag(At(row, 3, 0) + onCurve, At(row, 4, 0.5));
    EXPECT_THAT(Times(opacity), ElementsAre(1, 4));
    EXPECT_THAT(opacity.Evaluate(CTPos(Seconds(3))), DoubleNear(0.5, 0.03));
    EXPECT_THAT(UndoSteps(), ElementsAre("Move Keyframes", "Add Keyframe"));

    const std::string before = Store();
    Grab(At(row, 4, 0.5), At(row, 2, 1.2));
    EXPECT_EQ(opacity.Evaluate(CTPos(Seconds(3))), 0);
    Key(VK_ESCAPE);
    Release();
    EXPECT_TRUE(Store() == before);

    DoubleClick(At(row, 4, 0.5));
    EXPECT_EQ(opacity.Evaluate(CTPos(Seconds(3))), 1);
}

TEST_F(Keys, AreAddedSelectedAndMovedTogether) {
    const TimelineUI::Strip& row = Open(motion);
    Click(At(row, 2));
    Click(At(row, 3));
    EXPECT_THAT(Times(motion), ElementsAre(1, 2, 3));
    EXPECT_EQ(Document().GetCaret(), CTPos(Seconds(3)));
    Drag(At(row, 1.6), At(row, 3.6)); // a band
    Drag(At(row, 3), At(row, 4.92));
    EXPECT_THAT(Times(motion), ElementsAre(1, 4, 5)); // at the end of the clip
    Drag(At(row, 5), At(row, 0.4));
    EXPECT_THAT(Times(motion), ElementsAre(1, 0, testing::DoubleNear(1.001, 1e-6))) << "beside the one that is there";
}

TEST_F(Keys, AreCutPastedAndDeletedWithoutTheirClip) {
    const TimelineUI::Strip& row = Open(motion);
    Click(At(row, 2));
    Click(At(row, 2.6));
    Drag(At(row, 1.6), At(row, 3.6));
    Key('X', {VK_CONTROL});
    EXPECT_THAT(Times(motion), ElementsAre(1));
    Document().Seek(CTPos(Seconds(3)));
    Key('V', {VK_CONTROL});
    EXPECT_THAT(Times(motion), ElementsAre(1, 3, 3.6));
    Press(ID_CURVE_HOLD); // of the pasted ones
    EXPECT_EQ(motion.GetKeyInterpolation(2), KeyInterpolation_Hold);
    EXPECT_NE(motion.GetKeyInterpolation(0), KeyInterpolation_Hold);

    Click(At(row, 3));
    Key(VK_OEM_COMMA, {VK_CONTROL}); // writes "<" with Shift, and has it in the tip
    EXPECT_EQ(Document().GetCaret(), CTPos(Seconds(1)));
    Key(VK_OEM_PERIOD, {VK_CONTROL});
    Key(VK_OEM_PERIOD, {VK_CONTROL, VK_SHIFT});
    EXPECT_EQ(Document().GetCaret(), CTPos(Seconds(3.6)));
    Key(VK_DELETE);
    EXPECT_THAT(Times(motion), ElementsAre(1, 3));
    Drag(At(row, 4), At(row, 0.4));
    Key(VK_DELETE);
    EXPECT_TRUE(motion.IsDefault());
    EXPECT_EQ(Show(), "1-5:2 8-12:2 | | 8-12:2");

    while (!UndoSteps().empty()) { // with keys selected that go
        Document().Undo();
        HandleMessages();
    }
    EXPECT_THAT(Times(motion), ElementsAre(1));
}

} // namespace
