// A clip is arranged on the picture.

#include "app/journeys/tests/Journey.h"

namespace {

TEST_F(Journey, MakesAClipSmallOnThePictureAndFindsItSoAgain) {
    const Path film = MakeFilm("inset.ksf", {MakeClip("sea.mp4", {Cyan}, 10)});
    Start({film});
    WaitForWindow("inset.ksf");
    const CRect frame = WaitForPicture(Cyan);
    const auto at = [&](int x, int y) { // in tenths
        return frame.TopLeft() + CSize(frame.Width() * x / 10, frame.Height() * y / 10);
    };

    Drag(at(0, 0) + CSize(2, 2), at(5, 5)); // the press that selects it has its corner at once
    WaitForColour(at(3, 3), Black);
    Drag(at(7, 7), at(2, 2));
    WaitForColour(at(3, 1), Cyan);
    Key("ctrl+z");
    WaitForColour(at(3, 1), Black);
    Key("ctrl+s");
    WaitForWindow("inset.ksf");
    Key("alt+F4");
    EXPECT_EQ(WaitForExit(), 0);

    Start({film});
    WaitForWindow("inset.ksf");
    WaitForColour(at(8, 8), Cyan);
    WaitForColour(at(3, 3), Black);
}

} // namespace
