// A film whose pictures show their numbers becomes a disc with a menu, and every button of that is pressed.

#include "discdesigner/burning/BurnProject.h"
#include "discdesigner/burning/tests/DiscOfAFilm.h"
#include "discdesigner/design/PageCmds.h"
#include "discdesigner/templates/MenuResources.h"
#include "discdesigner/templates/XmlLayout.h"
#include "platform/base/Path.h"
#include "platform/discs/tests/DiscPlayer.h"
#include "platform/windows/TestInput.h"

#include <gmock/gmock.h>

using namespace OrvanAV;
using testing::ElementsAre;

namespace {

constexpr int ChapterCount = 9, ChapterLength = 53; // pictures: no usual distance of key pictures
constexpr double FilmRate = 25;

struct Kind {
    DocSize::Type format;
    const char16_t* layout;
    bool moves;
};

class Job : public BurnProject {
public:
    explicit Job(const CString& path) : BurnProject(true) { SetDiscImageWrite(DiscImageType::ISO, path); }

    void Run() {
        ASSERT_TRUE(ExportStages());
        for (MSG message; GetState() != State::Idle && GetState() != State::Failed;) {
            GetMessage(&message, nullptr, 0, 0);
            DispatchMessage(&message);
        }
        EXPECT_TRUE(IsWritten()) << GetErrorDetail().ToUtf8();
    }

private:
    int MessageBoxW(const CString& text, UINT) override {
        ADD_FAILURE() << text.ToUtf8();
        return 0;
    }
};

class WrittenDisc : public NumberedFilm, public testing::WithParamInterface<Kind> {
protected:
    WrittenDisc() {
        const int pictures = ChapterCount * ChapterLength;
        const CString clip = MakeMedia("chapters.mp4", NumberedPictures(pictures, "25") + "-c:v libx264 -crf 10");
        CVideoRenderUser* const film = m_engine->OpenVideoRender();
        Place(*film, 0, clip, 0, 0, pictures / FilmRate);
        const CTRange range(CTPos(0), CTPos(Seconds(pictures / FilmRate)));
        m_engine->CloseAndSeek(m_engine->OpenAudioRender(), film, 0, &range);

        info.burnDocSize = DocSize(GetParam().format);
        info.endTime = range.GetRight();
        std::vector<ChapterPoint> points(ChapterCount);
        for (int i = 0; i < ChapterCount; ++i) {
            points[static_cast<std::size_t>(i)].position = FrameStart(i * ChapterLength, FilmRate);
        }
        info.SetChapterPoints(points);
        host.Begin(nullptr, info);
        EXPECT_TRUE(host.OpenMenus());
        BurnDoc& menu = *host.GetDoc();
        CmdPageApplyXml(menu, PagePart::Layout, *MenuResources::Get()->GetMultiDocSizeLayout(GetParam().layout));
        for (int i = 0; i < menu.GetNumPages(); ++i) {
            menu.GetPage(i)->SetAnimateChapters(GetParam().moves);
            menu.GetPage(i)->SetAnimateLoopSecs(2);
        }
    }
    ~WrittenDisc() override { host.End(); }

    static int FindFirstPicture(const std::string& film) {
        std::ofstream("watched.vob", std::ios::binary) << film;
        EXPECT_EQ(
            std::system("ffmpeg -v error -y -i watched.vob -frames:v 1 -vf format=gray,crop=iw:1 -f rawvideo row"), 0);
        std::ifstream file("row", std::ios::binary);
        const std::string row{std::istreambuf_iterator<char>(file), {}};
        int number = 0;
        for (std::size_t bit = 0; bit < 8; ++bit) {
            number |= (static_cast<BYTE>(row.at((2 * bit + 1) * row.size() / 16)) > 128) << bit;
        }
        return number;
    }

    const bool hasFonts = (TestInput::Start(), true);
    BurnInfo info;
    DiscHost host{m_engine, GetParam().format};
};

TEST_P(WrittenDisc, PlaysEachChapterFromItsFirstPicture) {
    const BurnDoc& menu = *host.GetDoc();
    const CString path = FullPath(u"written.iso");
    Job(path).Run();
    DiscPlayer player(path);
    EXPECT_THAT(player.Play(), ElementsAre("page 0"));
    int chapter = 0;
    for (int page = 0; page < menu.GetNumPages(); ++page) {
        const std::string place = "page " + std::to_string(page);
        for (int button = 1; chapter < menu.GetFirstChapter(page + 1) && chapter < ChapterCount; ++button, ++chapter) {
            EXPECT_EQ(FindFirstPicture(player.PressAndWatch(button, 50)), chapter * ChapterLength % 256) << chapter;
            EXPECT_THAT(player.PressMenuKey(), ElementsAre(place)) << "where it was chosen";
            EXPECT_EQ(player.GetChosenButton(), button);
        }
        if (page + 1 < menu.GetNumPages()) {
            EXPECT_THAT(player.PressButton(player.CountButtons()), ElementsAre("page " + std::to_string(page + 1)));
            EXPECT_EQ(player.GetChosenButton(), 1);
        }
    }
    EXPECT_EQ(chapter, ChapterCount);
}

INSTANTIATE_TEST_SUITE_P(Kinds, WrittenDisc,
                         testing::Values(Kind{DocSize::PAL_DVD, u"Four pictures", false},
                                         Kind{DocSize::NTSC_DVD_WIDESCREEN, u"Twelve pictures", true}));

} // namespace
