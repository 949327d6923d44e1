// From an open film to a finished file.

#include "app/journeys/tests/Journey.h"

#include <algorithm>

namespace {

class ExportJourney : public Journey {
protected:
    ExportJourney() {
        Start({MakeFilm("holiday.ksf", {MakeClip("sea.mp4", {Cyan}, 1), MakeClip("sun.mp4", {Yellow}, 1)})});
    }

    void FinishWizard() {
        Key("alt+f e");
        WaitUntil("the kinds of export", [&] { return GetWindowRect().Height() < 200; });
        Key("Right Right Right Right Right Return"); // past the discs and the camcorders
        const CRect wizard = WaitForWindow("Export Movie");
        WaitForChange(wizard, [&] { Key("Return"); });
        Key("Return");
    }

    // In the middle of the picture.
    Colour ColourOf(const Path& film, const char* seconds) const {
        const std::string pixel = Run({"ffmpeg", "-v", "error", "-ss", seconds, "-i", film, "-frames:v", "1", "-vf",
                                       "format=rgb24,crop=1:1", "-f", "rawvideo", "-"});
        const auto part = [&](std::size_t index) { return static_cast<unsigned char>(pixel.at(index)); };
        return {part(0), part(1), part(2)};
    }
};

TEST_F(ExportJourney, WritesAFileThatOtherProgramsPlay) {
    WaitForWindow("holiday.ksf");
    FinishWizard();
    const CRect chooser = WaitForWindow("Save As");
    Key("ctrl+a");
    Type(File("sea.mp4")); // which the film uses
    Key("Return");
    WaitUntil("the question whether to replace it", [&] { return GetWindowRect().Height() < chooser.Height() / 2; });
    Key("alt+y");
    WaitForWindow("Kestrava");
    Key("Return");
    ChooseFile("Save As", File("holiday.mp4"));
    WaitForWindow("Export Finished");
    Key("Return");
    WaitForWindow("holiday.ksf"); // nothing in it has changed
    WaitForPatch(Cyan, PreviewArea());

    EXPECT_EQ(Run({"ffprobe", "-v", "error", "-show_entries", "stream=codec_name,duration", "-of", "csv=p=0",
                   File("holiday.mp4")}),
              "h264,2.000000\naac,2.000000\n");
    EXPECT_TRUE(ColourOf(File("holiday.mp4"), "0.95").IsNear(Cyan));
    EXPECT_TRUE(ColourOf(File("holiday.mp4"), "1").IsNear(Yellow));
}

TEST_F(ExportJourney, HasTheTitleThatIsStillSelected) {
    WaitForWindow("holiday.ksf");
    const CRect picture = WaitForPicture(Cyan);
    Key("F9");
    WaitForWindow("holiday.ksf *");
    WaitForChange(picture, [&] { Key("alt+i c Return"); });
    FinishWizard();
    ChooseFile("Save As", File("titled.mp4"));
    WaitForWindow("Export Finished");

    const std::string reds = Run({"ffmpeg", "-v", "error", "-ss", "0.5", "-i", File("titled.mp4"), "-frames:v", "1",
                                  "-vf", "format=rgb24,extractplanes=r", "-f", "rawvideo", "-"});
    EXPECT_GT(std::ranges::count_if(reds, [](unsigned char red) { return red > 200; }), 1'000); // the sea has none
}

TEST_F(ExportJourney, HasTheGradientThatABackgroundWasGiven) {
    constexpr Colour White{255, 255, 255}, Grey{128, 128, 128};
    WaitForWindow("holiday.ksf");
    const CPoint middle = WaitForPicture(Cyan).CenterPoint() + CSize(0, 40); // beside the handles
    Key("F9");
    WaitForWindow("holiday.ksf *");
    Key("alt+i c Down Return");
    WaitForColour(middle, White);
    const CRect topOfProperties(PreviewArea().right, 100, PreviewArea().right + 100, 250);
    Click(WaitForPatch(Black, topOfProperties).CenterPoint() - CSize(0, 36)); // the button above the transparency's
    const CRect dialog = WaitForWindow("Fill");
    WaitForPatch(Red, dialog);
    WaitForChange(dialog, [&] { Key("Right"); }); // "Gradient": from white to black
    Key("Return");
    WaitForColour(middle, Grey);
    WaitForWindow("holiday.ksf *");
    Key("ctrl+z");
    WaitForColour(middle, White);
    Key("ctrl+y ctrl+s");
    WaitForWindow("holiday.ksf");
    Key("alt+F4");
    WaitForExit();

    Start({File("holiday.ksf")});
    WaitForWindow("holiday.ksf");
    WaitForColour(middle, Grey);
    FinishWizard();
    ChooseFile("Save As", File("grey.mp4"));
    WaitForWindow("Export Finished");
    EXPECT_TRUE(ColourOf(File("grey.mp4"), "0.5").IsNear(Grey));
}

TEST_F(ExportJourney, AsksBeforeItLeavesOutMediaThatHaveGone) {
    WaitForWindow("holiday.ksf");
    WaitForPatch(Yellow, TimelineArea());
    std::filesystem::remove(File("sun.mp4"));
    FinishWizard();
    ChooseFile("Save As", File("holiday.mp4"));
    WaitForWindow("Kestrava");
    Key("alt+y");
    WaitForWindow("Export Finished");
    EXPECT_TRUE(ColourOf(File("holiday.mp4"), "0.5").IsNear(Cyan));
}

} // namespace
