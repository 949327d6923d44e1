// From an open film to a disc that players play.

#include "app/document/Film.h"
#include "app/journeys/tests/Journey.h"
#include "platform/base/Path.h"
#include "platform/discs/tests/DiscPlayer.h"

#include <fstream>
#include <gmock/gmock.h>

using namespace OrvanAV;
using testing::ElementsAre;

namespace {

class DiscJourney : public Journey {
protected:
    // With a chapter for the second clip.
    Path MakeFilmWithChapter() const {
        Path path = MakeFilm("holiday.ksf", {MakeClip("sea.mp4", {Cyan, Yellow}, 2.5)});
        const std::unique_ptr<Film> film = ReadFilm(path);
        film->markers.Add(new Timeline::CMarker(CTPos(Seconds(2.5)), Timeline::CMarker::KindChapter));
        Report report;
        EXPECT_TRUE(WriteFilm(*film, FromNative(path.string()), report));
        return path;
    }

    // In the middle of the picture, so many seconds from the start of the disc's film.
    Colour ColourOn(const Path& image, const char* seconds) const {
        const Path film = image.string() + ".vob";
        std::ofstream(film) << Run({"isoinfo", "-i", image, "-x", "/VIDEO_TS/VTS_01_1.VOB;1"});
        const std::string pixel = Run({"ffmpeg", "-v", "error", "-ss", seconds, "-i", film, "-frames:v", "1", "-vf",
                                       "format=rgb24,crop=1:1", "-f", "rawvideo", "-"});
        const auto part = [&](std::size_t index) { return static_cast<unsigned char>(pixel.at(index)); };
        return {part(0), part(1), part(2)};
    }
};

TEST_F(DiscJourney, WritesAnImageWithAMenu) {
    Start({MakeFilmWithChapter()});
    WaitForWindow("holiday.ksf");
    Key("alt+f e");
    WaitUntil("the kinds of export", [&] { return GetWindowRect().Height() < 200; });
    Key("Right Return");       // "DVD"
    WaitForWindow("Kestrava"); // "Do you want to start Menu Designer now?"
    Key("alt+y");
    WaitForWindow("Menu Designer");
    Key("alt+F4"); // good as it is
    const CRect wizard = WaitForWindow("Export Movie");
    WaitForChange(wizard, [&] { Click({wizard.left + 80, wizard.bottom - 24}); }); // "Switch to Advanced Mode"
    WaitForChange(wizard, [&] { Key("alt+n"); });
    Key("alt+i Return"); // "Disc image"
    const Path image = File("holiday.iso");
    ChooseFile("Save As", image);
    WaitForWindow("Write Disc Image");
    Key("Return");
    WaitForFile(image);
    WaitUntil("the end of the dialog", [&] {
        const bool isClosed = GetTitle() == "holiday.ksf *"; // it keeps what was chosen
        if (!isClosed) {
            Key("Return"); // does nothing before it is done
        }
        return isClosed;
    });

    DiscPlayer player(FromNative(image.string()));
    EXPECT_THAT(player.Play(), ElementsAre("page 0"));
    EXPECT_THAT(player.PressButton(1), ElementsAre("1.1", "1.2", "page 0")); // the film begins before its chapter
    EXPECT_THAT(player.PressButton(2), ElementsAre("1.2", "page 0"));
    EXPECT_TRUE(ColourOn(image, "1").IsNear(Cyan));
    EXPECT_TRUE(ColourOn(image, "4").IsNear(Yellow));
}

} // namespace
