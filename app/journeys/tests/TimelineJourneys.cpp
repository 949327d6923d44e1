// What the timeline shows of a film.

#include "app/journeys/tests/Journey.h"

namespace {

TEST_F(Journey, TheTimelineShowsWhatIsWhereAndWhatIsMuted) {
    const Path film = MakeFilm("holiday.ksf", {MakeClip("day.mp4", {Red, Green}, 10)});
    Start({film});
    WaitForWindow("holiday.ksf");
    const CRect morning = WaitForPatch(Red, TimelineArea()), evening = WaitForPatch(Green, TimelineArea());
    EXPECT_LT(morning.right, evening.left);

    Click({TimelineArea().right - 200, evening.bottom - 75}); // the ruler, late in the film
    WaitForPatch(Green, PreviewArea());

    Click(evening.CenterPoint());
    Key("m");
    WaitForNoPatch(Red, TimelineArea());
    Key("ctrl+z");
    WaitForPatch(Red, TimelineArea());

    // The wheel zooms about the caret, until the morning is out of sight.
    WaitUntil("only the evening", [&] {
        Click(evening.CenterPoint(), WheelUp);
        return GetScreen().FindPatch(Red, TimelineArea()).IsRectEmpty() &&
               !GetScreen().FindPatch(Green, TimelineArea()).IsRectEmpty();
    });
}

} // namespace
