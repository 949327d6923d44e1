#include "platform/discs/MenuStream.h"
#include "platform/discs/tests/DiscPlayer.h"
#include "platform/discs/tests/DiscWork.h"

#include <gmock/gmock.h>

using namespace OrvanBurnAS;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

class Menu : public DiscWork, public testing::WithParamInterface<bool> {
protected:
    // Four buttons, two beside each other; two pages, the second moves and has music.
    Menu() {
        const CRect areas[] = {{60, 100, 260, 200}, {400, 100, 600, 200}, {60, 300, 260, 400}, {400, 300, 600, 400}};
        const CString background = MakeMedia("page.bmp", "-f lavfi -i color=green:s=720x576 -frames:v 1");
        const CString mask = MakeMedia("mask.bmp", "-f lavfi -i color=white:s=720x576,drawbox=60:100:200:100:blue:fill "
                                                   "-frames:v 1 -pix_fmt bgr24");
        const CString music = MakeMedia("music.wav", "-f lavfi -i sine=frequency=300:sample_rate=44100:d=1");
        project.menus = {
            {.background = background,
             .mask = mask,
             .highlight = 0x0000FF,
             .highlightPercent = 50,
             .buttons = {{areas[0], {CDiscLink::Movie, 0}},
                         {areas[1], {CDiscLink::Movie, 0, 1}},
                         {areas[2], {CDiscLink::Movie, 1}},
                         {areas[3], {CDiscLink::Menu, 1}},
                         {{}, {CDiscLink::Menu, 0}}}}, // not to be seen
            {.mask = mask,
             .audio = music,
             .draw = [](double, BYTE* pixels) { return std::fill_n(pixels, 720 * 576 * 4, BYTE{100}), true; },
             .loopSeconds = 2,
             .buttons = {{areas[0], {CDiscLink::Menu, 0}}, {areas[1], {CDiscLink::Movie, 1}}}}};
        project.movies[0].next = {CDiscLink::Menu, 0};
        project.movies[1].next = {CDiscLink::Menu, 1};
        project.isWidescreen = GetParam();
    }
};

TEST_P(Menu, EveryButtonLeadsWhereItShould) {
    project.first = {CDiscLink::Menu};
    engine.BuildProjectToISO(project, Path("disc.iso"), window);
    ASSERT_EQ(WaitForEnd(), "");
    DiscPlayer player(Path("disc.iso"));
    EXPECT_THAT(player.Play(), ElementsAre("page 0"));
    EXPECT_EQ(player.CountButtons(), 4);
    EXPECT_EQ(player.GetChosenButton(), 1);
    const dvdnav_highlight_area_t highlight = player.GetHighlight();
    EXPECT_EQ(CRect(highlight.sx, highlight.sy, highlight.ex, highlight.ey), CRect(60, 100, 260, 200));
    EXPECT_EQ(highlight.palette & 0xFFFF, 0x70u); // one colour that covers 7 of 15, the others nothing
    player.Press(dvdnav_right_button_select);
    EXPECT_EQ(player.GetChosenButton(), 2);
    player.Press(dvdnav_lower_button_select);
    EXPECT_EQ(player.GetChosenButton(), 4);
    player.Press(dvdnav_left_button_select);
    EXPECT_EQ(player.GetChosenButton(), 3);
    player.Press(dvdnav_upper_button_select);
    EXPECT_EQ(player.GetChosenButton(), 1);

    EXPECT_THAT(player.PressButton(1), ElementsAre("1.1", "1.2", "page 0"));
    EXPECT_THAT(player.PressButton(2), ElementsAre("1.2", "page 0"));
    EXPECT_THAT(player.PressButton(3), ElementsAre("2.1", "page 1"));
    EXPECT_EQ(player.CountButtons(), 2);
    EXPECT_THAT(player.PressButton(1), ElementsAre("page 0"));
    EXPECT_THAT(player.PressButton(4), ElementsAre("page 1"));
    EXPECT_THAT(player.PressButton(2), ElementsAre("2.1", "page 1"));
    EXPECT_EQ(player.GetChosenButton(), 2);
    EXPECT_THAT(player.PressMenuKey(DVD_MENU_Title), ElementsAre("page 0"));
    EXPECT_EQ(player.GetChosenButton(), 1);
}

TEST_P(Menu, ComesAfterAnIntro) {
    project.first = {CDiscLink::Movie, 1};
    engine.BuildProjectToISO(project, Path("disc.iso"), window);
    ASSERT_EQ(WaitForEnd(), "");
    DiscPlayer player(Path("disc.iso"));
    EXPECT_THAT(player.Play("2.1"), ElementsAre("2.1"));
    EXPECT_THAT(player.PressMenuKey(), ElementsAre("page 1"));
}

INSTANTIATE_TEST_SUITE_P(Shapes, Menu, testing::Bool());

TEST_F(DiscWork, AMenuIsDrawnFrameByFrame) {
    int frames = 0;
    CDiscMenu menu;
    menu.loopSeconds = 2;
    menu.draw = [&](double seconds, BYTE* pixels) {
        ++frames;
        for (int i = 0; i < 720 * 576; ++i) {
            pixels[i * 4 + 2] = seconds < 1 ? 0 : 255; // black, then red
        }
        return true;
    };
    WriteMenuStream(menu, DiscStreamFormat(project), Path("page.mpg"), [](double) {});
    EXPECT_EQ(frames, 50);
    for (const auto& [time, red] : {std::pair("0.5", 0), {"1.5", 255}}) {
        const std::string show = "cd discs && ffmpeg -v error -ss " + std::string(time) +
                                 " -i page.mpg -frames:v 1 -vf scale=1:1,format=rgb24 -f rawvideo -y pixel";
        ASSERT_EQ(std::system(show.c_str()), 0);
        EXPECT_NEAR(static_cast<BYTE>(Read("pixel")[0]), red, 20) << time;
    }
}

// What is on the disc is read back by another program.
TEST_F(DiscWork, VideoCdWithMenu) {
    project.type = ProjectType::VCD;
    for (CDiscMovie& movie : project.movies) {
        movie.path =
            MakeMedia("vcd.mpg", "-f lavfi -i testsrc=s=352x288:r=25:d=6 -f lavfi -i sine=d=6 -target pal-vcd");
        movie.next = {CDiscLink::Menu};
    }
    project.movies[0].chapters = {3};
    const CString page = MakeMedia("page.bmp", "-f lavfi -i color=green:s=720x576 -frames:v 1");
    const CRect area(0, 0, 100, 100);
    project.menus = {
        {.background = page, .buttons = {{area, {CDiscLink::Movie, 0, 1}}, {area, {CDiscLink::Movie, 1}}}}};
    project.first = {CDiscLink::Menu};
    engine.BuildProjectToISO(project, Path("disc.iso"), window);
    ASSERT_EQ(WaitForEnd(), "");
    EXPECT_EQ(std::system("cd discs && cdrdao read-test disc.cue >read.txt 2>&1"), 0) << Read("read.txt");
    std::filesystem::rename(folder / "disc.iso", folder / "disc.bin"); // vcdxrip knows no other name
    ASSERT_EQ(std::system("cd discs && vcdxrip -q -c disc.cue -o disc.xml >/dev/null 2>&1"), 0);
    const std::string disc = Read("disc.xml");
    EXPECT_THAT(disc, HasSubstr("<album-id>HOLIDAY</album-id>"));
    for (const char* const button : {"<select ref=\"playlist-02\"", "<select ref=\"playlist-03\""}) {
        EXPECT_THAT(disc, HasSubstr(button));
    }
    EXPECT_TRUE(std::filesystem::exists(folder / "avseq02.mpg"));
}

} // namespace
