// A film is opened, watched, changed and saved.

#include "app/document/Film.h"
#include "app/document/VideoObjects.h"
#include "app/journeys/tests/Journey.h"

namespace {

TEST_F(Journey, OpensChangesAndSavesAFilm) {
    const Path film = MakeFilm("holiday.ksf", {MakeClip("sea.mp4", {Cyan}, 10), MakeClip("sun.mp4", {Yellow}, 10)});
    Start({film});
    WaitForWindow("holiday.ksf");
    WaitForPatch(Cyan, PreviewArea());
    Click(WaitForPatch(Cyan, TimelineArea()).CenterPoint());
    Key("Delete");
    WaitForWindow("holiday.ksf *");
    WaitForNoPatch(Cyan, PreviewArea());
    Key("ctrl+s");
    WaitForWindow("holiday.ksf");
    EXPECT_EQ(ReadFilm(film)->timeline->GetVideoMaster()->GetChild()->GetChildCount(), 1);
    Key("alt+F4");
    EXPECT_EQ(WaitForExit(), 0);
}

} // namespace
