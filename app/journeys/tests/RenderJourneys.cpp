// What takes long to show is rendered beforehand.

#include "app/journeys/tests/Journey.h"

namespace {

TEST_F(Journey, RendersATitleBeforehand) {
    constexpr Colour Rendered{180, 210, 180};
    const Path film = MakeFilm("holiday.ksf", {MakeClip("sea.mp4", {Blue}, 10)});
    Start({film});
    WaitForWindow("holiday.ksf");
    const CRect picture = WaitForPicture(Blue);
    Key("F9"); // a track above
    WaitForWindow("holiday.ksf *");
    WaitForChange(picture, [&] { Key("alt+i c Return"); });
    Key("Escape ctrl+s"); // the title stays selected
    WaitForWindow("holiday.ksf");
    const CRect clip = WaitForPatch(Blue, TimelineArea());
    const CRect ruler(clip.left, clip.top - 110, clip.right, clip.top - 100); // its upper edge
    Click({clip.left + 20, clip.top - 20}, Right);                            // the title above it
    Key("Up Return");
    WaitForPatch(Rendered, ruler);
    Key("Delete");
    WaitForNoPatch(Rendered, ruler); // a film without it has nothing rendered
    Key("ctrl+z");
    WaitForPatch(Rendered, ruler);
}

} // namespace
