// A title is put over a clip, written on the picture, saved, and found again.

#include "app/document/DrawObjects.h"
#include "app/document/Film.h"
#include "app/journeys/tests/Journey.h"

namespace {

constexpr Colour White{255, 255, 255};

TEST_F(Journey, WritesATitleOverAClip) {
    const Path film = MakeFilm("holiday.ksf", {MakeClip("sea.mp4", {Blue}, 10)});
    Start({film});
    WaitForWindow("holiday.ksf");
    const CRect picture = WaitForPatch(Blue, PreviewArea());
    Key("alt+i c Return");
    WaitForWindow("holiday.ksf *");
    Key("U2588 U2588 space s"); // blocks, which can be found on the screen, and keys that mean something else elsewhere
    WaitForPatch(White, picture);
    Key("Escape ctrl+s");
    WaitForWindow("holiday.ksf");
    const std::unique_ptr<Film> saved = ReadFilm(film);
    EXPECT_EQ(saved->timeline->GetVideoMaster()->GetChild()->GetChild()->GetChild()->GetName(), u"██ s");
    Key("alt+F4");
    WaitForExit();

    Start({film}); // now the engine draws it
    WaitForWindow("holiday.ksf");
    WaitForPatch(White, WaitForPatch(Blue, PreviewArea()) | picture);
}

} // namespace
