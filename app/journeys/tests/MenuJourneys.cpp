// From an open film to the menu of its disc.

#include "app/document/Film.h"
#include "app/journeys/tests/Journey.h"
#include "platform/base/Path.h"

using namespace OrvanAV;

namespace {

class MenuJourney : public Journey {
protected:
    MenuJourney() {
        const Path film = MakeFilm("holiday.ksf", {MakeClip("sea.mp4", {Cyan, Yellow, Magenta}, 3)});
        AddChapters(film, {{u"Beach", 0}, {u"Sun", 3}, {u"Evening", 6}});
        Start({film});
    }

    std::string ReadMenu() const { return ReadFilm(File("holiday.ksf"))->disc.menuDesign.ToUtf8(); }
    static void AddChapters(const Path& file, const std::vector<std::pair<const char16_t*, double>>& chapters) {
        const std::unique_ptr<Film> film = ReadFilm(file);
        const FilmScope scope(film.get());
        for (const auto& [name, seconds] : chapters) {
            auto* const chapter = new Timeline::CMarker(CTPos(Seconds(seconds)), Timeline::CMarker::KindChapter);
            chapter->SetName(name);
            film->markers.Add(chapter);
        }
        film->exportRecord.disc.discMenu = false; // the last disc had none
        Report report;
        EXPECT_TRUE(WriteFilm(*film, FromNative(file.string()), report));
    }
};

TEST_F(MenuJourney, FindsAMenuThatWasOpenWhenTheSessionEnded) {
    WaitForWindow("holiday.ksf");
    Key("alt+t g");
    const CPoint corner = WaitForWindow("Menu Designer").TopLeft();
    const CRect page(corner + CSize(10, 80), CSize(660, 480));
    WaitForPatch(Cyan, page);
    WaitForChange(page, [&] { Click(corner + CSize(780, 340)); }); // a template
    EndSession();
    EXPECT_EQ(WaitForExit(), 0);

    Start();
    WaitForWindow("holiday.ksf *");
    EXPECT_EQ(ReadMenu(), "") << "nothing is saved yet";
    Key("ctrl+s");
    WaitForWindow("holiday.ksf");
    EXPECT_NE(ReadMenu(), "");
}

TEST_F(MenuJourney, DesignsAMenuWithoutTheMouse) {
    WaitForWindow("holiday.ksf");
    Key("alt+t g");
    const CPoint corner = WaitForWindow("Menu Designer").TopLeft();
    const CRect page(corner + CSize(10, 80), CSize(660, 480));
    WaitForPatch(Cyan, page);
    Key("Up Return"); // the title
    Type("Summer");
    Key("Return");
    WaitForChange(page, [&] { Key("ctrl+1 Tab Tab Left"); }); // a template
    Key("alt+F4");
    WaitForWindow("Kestrava"); // "Apply changes?"
    Key("alt+y");
    WaitForWindow("holiday.ksf *");
    Key("ctrl+s");
    WaitForWindow("holiday.ksf");
    EXPECT_NE(ReadMenu().find("Summer"), std::string::npos) << ReadMenu();
}

TEST_F(MenuJourney, DesignsAMenuTriesItAndTakesItBack) {
    WaitForWindow("holiday.ksf");
    Key("alt+t g");
    WaitForWindow("Menu Designer");
    Key("alt+F4");
    WaitForWindow("holiday.ksf"); // which has not changed
    Key("alt+t g");
    WaitForWindow("Menu Designer");
    Key("alt+o o");
    WaitForWindow("Disc Options");
    Key("alt+s Return"); // without pictures,
    WaitForWindow("Menu Designer");
    Key("alt+F4");
    WaitForWindow("Kestrava"); // "Apply changes?"
    Key("alt+n");
    WaitForWindow("holiday.ksf"); // after all not

    Key("alt+t g");
    const CPoint corner = WaitForWindow("Menu Designer").TopLeft();
    const CRect page(corner + CSize(10, 80), CSize(660, 480));
    WaitForPatch(Cyan, page); // on the button of the first chapter

    WaitForChange(page, [&] { Click(corner + CSize(780, 340)); }); // a template
    WaitForPatch(Cyan, page);
    DoubleClick(corner + CSize(345, 145));
    Type("Summer");

    Click(corner + CSize(780, 31)); // Preview
    Key("Right Return");
    const CPoint besidesPictures = page.TopLeft() + CSize(20, 240);
    WaitForColour(besidesPictures, Yellow);  // the second chapter plays,
    WaitForColour(besidesPictures, Magenta); // and goes on into the third
    Key("Escape");
    WaitForPatch(Cyan, page);

    Key("alt+F4");
    WaitForWindow("Kestrava"); // "Apply changes?"
    Key("alt+y");
    WaitForWindow("holiday.ksf *");
    const auto saveAndRead = [&] {
        Key("ctrl+s");
        WaitForWindow("holiday.ksf");
        return ReadMenu();
    };
    const std::string design = saveAndRead();
    EXPECT_NE(design.find("Summer"), std::string::npos) << design;
    EXPECT_TRUE(ReadFilm(File("holiday.ksf"))->exportRecord.disc.discMenu);
    Key("ctrl+z");
    WaitForWindow("holiday.ksf *");
    EXPECT_EQ(saveAndRead(), "");
}

} // namespace
