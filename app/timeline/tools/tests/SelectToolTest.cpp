// Clicks and bands select.

#include "app/edits/SelectionHolder.h"
#include "app/timeline/tools/Snapper.h"
#include "app/timeline/tools/tests/MouseOnTimeline.h"
#include "platform/windows/Input.h"

#include <gmock/gmock.h>

using namespace OrvanAV;
using namespace Timeline;
using namespace TestInput;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

namespace {

using Selecting = MouseOnTimeline;

TEST_F(Selecting, ByClicks) {
    Click(At(upper, 3));
    EXPECT_THAT(Selected(), ElementsAre(a));
    Hold(VK_CONTROL);
    Click(At(upper, 10));
    Click(At(sound, 10));
    Click(At(upper, 3));
    EXPECT_THAT(Selected(), ElementsAre(b, s));
    Hold(VK_CONTROL, false);
    Click(At(sound, 10));
    EXPECT_THAT(Selected(), ElementsAre(s));
    Click(At(upper, 3));
    Hold(VK_SHIFT);
    Click(At(upper, 10));
    EXPECT_THAT(Selected(), ElementsAre(a, b));
    Hold(VK_SHIFT, false);
    Click(At(lower, 3));
    EXPECT_TRUE(dynamic_cast<TrackSelection&>(*SelectionHolder::Current()->Get()).Contains(lower));
}

// It lies near enough to snap, if it were dragged.
TEST_F(Selecting, ASlowClickMovesNothing) {
    Document().Seek(CTPos(Seconds(1.08)));
    Move(At(upper, 3));
    TestInput::Press();
    HandleMessages(300);
    Release();
    EXPECT_THAT(UndoSteps(), IsEmpty());
}

TEST_F(Selecting, ByABand) {
    Click(At(sound, 10));
    Grab(At(lower, 14), At(upper, 4));
    EXPECT_THAT(Selected(), UnorderedElementsAre(a, b));
    Move(At(upper, 6));
    Release();
    EXPECT_THAT(Selected(), ElementsAre(b));

    Hold(VK_SHIFT); // also from a clip
    Drag(At(upper, 3), At(lower, 9));
    Hold(VK_SHIFT, false);
    EXPECT_THAT(Selected(), UnorderedElementsAre(a, b));
    Hold(VK_CONTROL);
    Drag(At(lower, 6), At(upper, 9));
    EXPECT_THAT(Selected(), ElementsAre(a));
    Grab(At(lower, 14), At(upper, 2));
    Key(VK_ESCAPE);
    Release();
    EXPECT_THAT(Selected(), ElementsAre(a));
    Hold(VK_CONTROL, false);
    Key(VK_ESCAPE); // while nothing is dragged
    EXPECT_FALSE(GetSelected());
    EXPECT_THAT(UndoSteps(), IsEmpty());
}

TEST_F(Selecting, ABandInAGroupTakesOnlyTheTracksThatItTouches) {
    auto* const group = new CVideoGroup;
    upper->GetParent()->AddChild(group);
    group->AddChild(upper);
    group->AddChild(lower);
    lower->AddChild(b);
    Changed();
    Drag(At(lower, 14, 0.2), At(lower, 2, 0.8));
    EXPECT_THAT(Selected(), ElementsAre(b));
}

TEST_F(Selecting, ABandEndsWhenTheMouseIsTakenAway) {
    Grab(At(lower, 14), At(upper, 9));
    ReleaseCapture();
    Move(At(upper, 2));
    Release();
    EXPECT_THAT(Selected(), ElementsAre(b));
}

TEST_F(Selecting, NotOnTheBorderBetweenTheSections) {
    OpenRows(*s, TimelineUI::AttributeType::Envelopes); // both want more room than there is
    OpenRows(*upper, TimelineUI::AttributeType::Envelopes);
    const CPoint border = At(sound, 14, 0) - CSize(0, 3);
    Drag(border, border - CSize(0, 30));
    EXPECT_NEAR(At(sound, 14, 0).y, border.y - 27, 3);
}

TEST_F(Selecting, TheStatusBarSaysWhatADragWouldDo) {
    const std::pair<CPoint, const char*> places[] = {
        {At(upper, 3), "Drag to move the clip"},
        {At(upper, 1), "Drag to trim / extend the clip at its start; also +Ctrl, +Shift"},
        {At(upper, 5.04), "Drag to trim / extend the clip at its end; also +Ctrl, +Shift"},
    };
    for (const auto& [place, hint] : places) {
        Move(place);
        EXPECT_EQ(Status(), hint);
    }
}

// --- Snapping --------------------------------------------------------------------------------------------------------
using Snapping = MouseOnTimeline;

TEST_F(Snapping, TakesTheNearestTargetWithinItsPixels) {
    const auto snapped = [&](CTPos time) {
        TimelineUI::Snapper snapper(control);
        snapper.SnapToFixedTargets(time) || snapper.SnapToClipEdges(time, *a);
        snapper.ApplyToPosition(time);
        return time;
    };
    const CTPos justOutside = CTPos(Seconds(5)) + control.PixelsToTime(5);
    EXPECT_EQ(snapped(justOutside), justOutside);
    EXPECT_EQ(snapped(justOutside - 1), CTPos(Seconds(5)));
    Document().Seek(CTPos(Seconds(5.2)));
    EXPECT_EQ(snapped(CTPos(Seconds(5.1))), CTPos(Seconds(5.2))); // it was asked first

    SetSetting(u"Snap To Grid", true);
    EXPECT_EQ(snapped(CTPos(Seconds(2.4))), CTPos(Seconds(2)));
    EXPECT_EQ(snapped(CTPos(Seconds(2.5))), CTPos(Seconds(3)));
    EXPECT_EQ(snapped(CTPos(Seconds(5.3))), CTPos(Seconds(5.2)));
    EXPECT_EQ(snapped(CTPos(Seconds(-0.7))), CTPos(0));
    GetAppAttributesMgr().Set(u"Snap Grid Spacing (ms)", std::int64_t{0});
    EXPECT_EQ(snapped(CTPos(Seconds(2.4))), CTPos(Seconds(2.4)));
    GetAppAttributesMgr().Set(u"Snap Grid Spacing (ms)", TicksPerSecond);
}

} // namespace
