// A title is put over a clip, written on the picture, saved, and found again.

#include "app/document/DrawObjects.h"
#include "app/document/Film.h"
#include "app/journeys/tests/Journey.h"

namespace {

TEST_F(Journey, WritesATitleOverAClip) {
    const Path film = MakeFilm("holiday.ksf", {MakeClip("sea.mp4", {Blue}, 10)});
    Start({film});
    WaitForWindow("holiday.ksf");
    const CRect picture = WaitForPicture(Blue);
    const auto waitForLetters = [&] {
        WaitUntil("white letters over the sea", [&] {
            int white = 0;
            for (int y = picture.top; y < picture.bottom; ++y) {
                for (int x = picture.left; x < picture.right; ++x) {
                    white += GetScreen().GetPixel({x, y}).red > 200;
                }
            }
            return white > 500 && GetScreen().GetPixel(picture.TopLeft() + CSize(20, 20)).blue > 200;
        });
    };
    Key("F9"); // a track above
    WaitForWindow("holiday.ksf *");
    WaitForChange(picture, [&] { Key("alt+i c Return"); });
    Type("EEEEEE s"); // the last two keys mean something else elsewhere
    Key("Escape ctrl+s");
    WaitForWindow("holiday.ksf");
    const std::unique_ptr<Film> saved = ReadFilm(film);
    std::string texts;
    for (const auto* track = saved->timeline->GetVideoMaster()->GetChild(); track; track = track->GetRightSibling()) {
        if (const auto* const title = dynamic_cast<const Timeline::CDrawSource*>(track->GetChild())) {
            texts += title->GetChild()->GetName().ToUtf8();
        }
    }
    EXPECT_EQ(texts, "EEEEEE s");
    Key("alt+F4");
    WaitForExit();

    Start({film}); // now the engine draws it
    WaitForWindow("holiday.ksf");
    waitForLetters();
}

} // namespace
