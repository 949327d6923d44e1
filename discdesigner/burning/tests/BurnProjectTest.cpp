// A film becomes files and a project, without a window.

#include "discdesigner/burning/BurnProject.h"

#include "discdesigner/burning/tests/DiscOfAFilm.h"
#include "discdesigner/design/PageCmds.h"
#include "discdesigner/templates/XmlValues.h"
#include "platform/base/Path.h"
#include "platform/common/FileName.h"
#include "platform/common/tests/SilentDrive.h"
#include "platform/media/MediaFile.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/TestInput.h"

#include <gmock/gmock.h>

using namespace OrvanAV;
using namespace OrvanBurnAS;
using testing::ElementsAre;

namespace {

class Job : public BurnProject {
public:
    Job() : BurnProject(true) { SetDiscImageWrite(DiscImageType::ISO, u"/tmp/disc.iso"); }

    State Run() {
        EXPECT_TRUE(ExportStages());
        RunUntil([this] { return !IsExporting() && !IsCancelled(); });
        return GetState();
    }
    void RunUntil(const std::function<bool()>& isDone) {
        for (MSG message; !isDone();) {
            GetMessage(&message, nullptr, 0, 0);
            DispatchMessage(&message);
            if (cancelsAt < GetProgress()) {
                cancelsAt = 1000;
                Cancel();
            }
        }
    }

    std::vector<int> places;
    CDiscProject project;
    std::vector<CString> questions;
    int answer = IDYES;
    double cancelsAt = 1000;

private:
    std::vector<int> GetChapterPlaces() const override { return places; }
    bool InitialiseBurn() override { return project = CreateProject(), true; }
    int MessageBoxW(const CString& text, UINT) override { return questions.push_back(text), answer; }
};

std::int64_t CountFrames(const CString& path) {
    MediaFileFacts facts;
    CString reason;
    const std::atomic<bool> cancel = false;
    EXPECT_TRUE(ReadMediaFile(path, cancel, facts, reason)) << reason.ToUtf8();
    return facts.streams.empty() ? 0 : facts.streams[0].count;
}

TEST_F(DiscOfAFilm, WithoutMenuIsOneFilmWithItsChapters) {
    info.useMenus = false;
    std::vector<ChapterPoint> points = info.GetChapterPoints();
    points[0].position = CTPos(Seconds(0.4)); // the film begins with it
    info.SetChapterPoints(points);
    host.Begin(nullptr, info);
    Job job;
    ASSERT_EQ(job.Run(), BurnProject::State::Rendering) << job.GetErrorDetail().ToUtf8();
    ASSERT_EQ(job.project.movies.size(), 1u);
    const CDiscMovie& movie = job.project.movies[0];
    EXPECT_EQ(CountFrames(movie.path), 125);
    EXPECT_THAT(movie.chapters, ElementsAre(2, 3));
    EXPECT_EQ(movie.next, job.project.first); // over and over
    EXPECT_EQ(job.project.label, u"Numbers");
}

TEST_F(DiscOfAFilm, WithMoreChaptersThanPlayersCountGoesOnInAnotherFilm) {
    info.prefs.minChapterLength = 40; // each picture is one
    std::vector<ChapterPoint> points(120);
    for (std::size_t i = 0; i < points.size(); ++i) {
        points[i].position = CTPos(Seconds(static_cast<double>(i) / 25));
    }
    info.SetChapterPoints(points);
    info.useMenus = info.loopPlayback = false;
    host.Begin(nullptr, info);
    Job job;
    ASSERT_EQ(job.Run(), BurnProject::State::Rendering) << job.GetErrorDetail().ToUtf8();
    const std::vector<CDiscMovie>& movies = job.project.movies;
    ASSERT_EQ(movies.size(), 2u);
    EXPECT_EQ(movies[0].chapters.size(), 98u); // besides the first
    EXPECT_EQ(movies[1].chapters.size(), 20u);
    EXPECT_EQ(CountFrames(movies[0].path), 99);
    EXPECT_EQ(CountFrames(movies[1].path), 26);
    EXPECT_EQ(movies[0].next, (CDiscLink{CDiscLink::Movie, 1}));
    EXPECT_EQ(movies[1].next, CDiscLink());
}

TEST_F(DiscOfAFilm, IsExportedInStagesThatAreUsedAgain) {
    std::vector<ChapterPoint> points = info.GetChapterPoints();
    points[0].position = CTPos(Seconds(0.4)); // too late: no picture before it is left out
    info.SetChapterPoints(points);
    host.Begin(nullptr, info);
    for (const bool isAgain : {false, true}) {
        Job job;
        job.places = {2, 2};
        ASSERT_EQ(job.Run(), BurnProject::State::Rendering) << job.GetErrorDetail().ToUtf8();
        std::vector<std::int64_t> frames;
        for (const CDiscMovie& movie : job.project.movies) {
            frames.push_back(CountFrames(movie.path));
        }
        EXPECT_THAT(frames, ElementsAre(50, 25, 50));
        EXPECT_EQ(host.exports, 3) << isAgain;
    }
    host.cachedBitRate = 1'000; // those only if the user likes
    Job job;
    job.places = {3};
    job.answer = IDNO;
    EXPECT_EQ(job.Run(), BurnProject::State::Rendering);
    EXPECT_EQ(job.questions.size(), 1u);
    EXPECT_EQ(host.exports, 6);
}

TEST_F(DiscOfAFilm, ThatIsCancelledOrFailsLeavesNothing) {
    info.useMenus = false;
    const CString folder = OCFileName::Join(FullPath(u"."), u"kept");
    OCFileName::DeleteDirectory(folder);
    OCFileName::CreateFolder(folder);
    info.prefs.SetExportWorkspaceFolder(folder);
    info.prefs.exportPathBaseName = u"film";
    host.Begin(nullptr, info);
    Job job;
    job.cancelsAt = -1;
    EXPECT_EQ(job.Run(), BurnProject::State::Failed);
    EXPECT_EQ(job.GetLastErrorCode(), BurnProject::ErrorCode::ExportError);
    EXPECT_FALSE(OCFileName::Exists(folder + u"/film[0].mpg"));

    ASSERT_TRUE(job.Reset());
    host.waitsForMedia = false;
    EXPECT_EQ(job.Run(), BurnProject::State::Failed);
    EXPECT_TRUE(job.WasCancelled());
    host.waitsForMedia = true;

    ASSERT_TRUE(job.Reset());
    host.needed = {{u"gone.mp4", CTPos(Seconds(1))}};
    EXPECT_EQ(job.Run(), BurnProject::State::Failed);
    EXPECT_THAT(job.GetErrorDetail().ToUtf8(), testing::HasSubstr("gone.mp4"));

    ASSERT_TRUE(job.Reset());
    host.needed.clear();
    EXPECT_EQ(job.Run(), BurnProject::State::Rendering);
    EXPECT_EQ(job.project.movies[0].path, folder + u"/film[0].mpg");
}

// A clip, or the picture behind the menu.
TEST_F(DiscOfAFilm, IsNotFinishedWhenAFileWentDuringTheExport) {
    TestInput::Start();
    ASSERT_EQ(std::system("convert -size 64x64 xc:red behind.png"), 0);
    host.Begin(nullptr, info);
    ASSERT_TRUE(host.OpenMenus());
    XmlUserResourceBackground behind;
    behind.SetLiteralPath(FullPath(u"behind.png"));
    CmdPageApplyXml(*host.GetDoc(), PagePart::Background, behind);
    for (const std::string gone : {"", "clip.mp4", "behind.png"}) {
        std::ofstream("clip.mp4") << "some film";
        host.present = {FullPath(u"clip.mp4")};
        Job job;
        job.places = {3};
        ASSERT_EQ(job.Run(), BurnProject::State::Rendering) << job.GetErrorDetail().ToUtf8();
        std::filesystem::remove(gone);
        job.RunUntil([&] { return job.GetState() == BurnProject::State::Failed || !job.project.menus.empty(); });
        EXPECT_EQ(job.project.menus.empty(), !gone.empty()) << gone;
        EXPECT_THAT(job.GetErrorDetail().ToUtf8(), testing::HasSubstr(gone));
    }
}

TEST_F(DiscOfAFilm, WaitsForADriveThatHasFallenAsleepDuringTheExport) {
    std::filesystem::create_directories("asleep");
    if (!SilentDrive("asleep").IsThere()) {
        GTEST_SKIP() << "may not mount anything here";
    }
    TestInput::Start();
    host.Begin(nullptr, info);
    ASSERT_TRUE(host.OpenMenus());
    std::ofstream("asleep/clip.mp4") << "some film";
    host.present = {FullPath(u"asleep/clip.mp4")};
    Job job;
    job.places = {3};
    ASSERT_EQ(job.Run(), BurnProject::State::Rendering) << job.GetErrorDetail().ToUtf8();
    {
        const SilentDrive drive("asleep");
        const DWORD begin = GetTickCount();
        job.RunUntil([&] { return job.GetState() == BurnProject::State::Failed || GetTickCount() - begin > 2'000; });
        EXPECT_TRUE(job.project.menus.empty());
    }
    job.RunUntil([&] { return job.GetState() == BurnProject::State::Failed || !job.project.menus.empty(); });
    EXPECT_FALSE(job.project.menus.empty()) << job.GetErrorDetail().ToUtf8();
}

TEST_F(DiscOfAFilm, GoesIntoAFolderThatIsMadeForIt) {
    host.Begin(nullptr, info);
    OCFileName::DeleteDirectory(u"discs");
    const std::pair<BurnProject::DiscImageType, const char16_t*> images[] = {
        {BurnProject::DiscImageType::QDI, u"discs/2026/summer"},
        {BurnProject::DiscImageType::ISO, u"discs/images/summer.iso"}};
    for (const auto& [type, path] : images) {
        Job job;
        job.SetBurnLabel(u"Summer");
        job.SetDiscImageWrite(type, path);
        EXPECT_TRUE(job.ValidateWriteDst());
        EXPECT_TRUE(job.questions.empty());
    }
    EXPECT_TRUE(OCFileName::ExistsAsDir(u"discs/2026/summer") && OCFileName::ExistsAsDir(u"discs/images"));
}

TEST_F(DiscOfAFilm, LeavesTheCueSheetOfAnotherImageAlone) {
    info.burnDocSize = DocSize(DocSize::PAL_VCD);
    host.Begin(nullptr, info);
    for (const auto& [image, isAlone] : {std::pair("party.bin", false), {"party.iso", true}}) {
        std::ofstream("party.cue") << "FILE \"" << image << "\" BINARY\n";
        Job job;
        job.SetDiscImageWrite(BurnProject::DiscImageType::ISO, u"party.iso");
        EXPECT_EQ(job.ValidateWriteDst(), isAlone);
        EXPECT_EQ(job.questions.empty(), isAlone);
    }
}

} // namespace
