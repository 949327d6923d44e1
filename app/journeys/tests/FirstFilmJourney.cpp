// Somebody who has never cut a film makes one, led by the page "Your first film" alone.

#include "app/journeys/tests/Journey.h"

namespace {

class FirstFilm : public Journey {
protected:
    FirstFilm() : Journey({1600, 1000}) { showsHowTo = true; }

    // A link, found by the keyboard from the top of the page. Up to the music each step has one.
    void Follow(int link) {
        const CPoint home(50, 106), page(120, 160);
        Click(home);
        Click(page);
        std::string keys;
        for (int i = 0; i < link; ++i) {
            keys += "Tab ";
        }
        Key(keys + "Return");
    }

    CRect MediaArea() const { return {1300, 0, 1600, 550}; }
    void DragIntoFilm(CPoint from, CPoint to) {
        WaitForChange(TimelineArea(), [&] { // a mark where it would land
            Move(from);
            Press();
            Glide(from, to);
        });
        Release();
    }
};

TEST_F(FirstFilm, IsMadeByFollowingTheLinks) {
    const Path sea = MakeClip("sea.mp4", {Cyan}, 3), sun = MakeClip("sun.mp4", {Yellow}, 3), song = File("song.wav");
    Run({"ffmpeg", "-nostdin", "-v", "error", "-f", "lavfi", "-i", "sine=d=9", song});
    StartEmpty();

    Follow(1);
    WaitForWindow("Project Settings");
    Key("H Down Return"); // HD 1080p, 25 frames
    WaitForWindow("Untitled *");

    for (const Path& file : {sea, sun, song}) {
        Follow(2);
        ChooseFile("Add media", file);
    }
    WaitForChange(MediaArea(), [&] { Follow(3); }); // blinks

    const CRect firstPlace(260, 740, 440, 840);
    const CRect seaThumbnail = WaitForPatch(Cyan, MediaArea()), sunThumbnail = WaitForPatch(Yellow, MediaArea());
    DragIntoFilm(seaThumbnail.CenterPoint(), firstPlace.CenterPoint());
    const CRect seaClip = WaitForPatch(Cyan, TimelineArea());
    DragIntoFilm(sunThumbnail.CenterPoint(), {seaClip.right + 140, seaClip.CenterPoint().y});
    const CRect sunClip = WaitForPatch(Yellow, TimelineArea());

    Follow(4);
    WaitForPatch(Cyan, PreviewArea());
    WaitForPatch(Yellow, PreviewArea());
    Key("Escape");

    Click(seaClip.CenterPoint());
    WaitForPatch(Cyan, PreviewArea());
    Follow(5);
    const CRect trimmer = WaitForWindow("Trim");
    const CPoint end(trimmer.right - 20, trimmer.bottom - 140);
    WaitForChange(trimmer, [&] { Drag(end, end - CSize(trimmer.Width() / 3, 0)); });
    Key("Return");
    WaitForWindow("Untitled *");

    const CPoint transition((seaClip.right + sunClip.left) / 2, seaClip.CenterPoint().y);
    WaitForChange({transition - CSize(40, 40), CSize(80, 80)}, [&] { Click(transition); }); // a frame around it
    Follow(6);
    const CRect transitions = WaitForWindow("Choose Transition");
    WaitForChange(transitions, [&] { Key("Right"); });
    Key("Return");
    WaitForWindow("Untitled *");

    WaitForNoPatch(Yellow, PreviewArea());
    Follow(7);
    WaitForPatch(Black, PreviewArea());
    Type("The End");

    Follow(8); // to the start of the film
    const CPoint songThumbnail = sunThumbnail.CenterPoint() + (sunThumbnail.CenterPoint() - seaThumbnail.CenterPoint());
    DragIntoFilm(songThumbnail, {seaClip.CenterPoint().x, seaClip.bottom + 80});

    Follow(10);
    WaitForChange(WaitForWindow("Export Movie"), [&] { Key("Return"); });
    Key("Return");
    ChooseFile("Save As", File("holiday.mp4"));
    WaitForWindow("Export Finished");
    EXPECT_EQ(Run({"ffprobe", "-v", "error", "-show_entries", "stream=codec_name,width", "-of", "csv=p=0",
                   File("holiday.mp4")}),
              "h264,1920\naac\n");
}

} // namespace
