// Films of known shots.

#include "engine/servers/ShotDetect.h"
#include "engine/servers/ShotDetector.h"
#include "platform/base/Wait.h"
#include "platform/media/tests/TestMedia.h"

using namespace OrvanAV;

namespace {

struct Shots : testing::Test, CShotDetectorObserver {
    Shots() {
        CShotDetector::Instance().Initialise(CString::FromUtf8((std::filesystem::current_path() / "shots").string()));
        CShotDetector::Instance().Register(this);
    }
    ~Shots() override {
        CShotDetector::Instance().Unregister(this);
        CShotDetector::Instance().ShutDown();
    }
    void OnShotsReady(const CString&, int, HRESULT ended) override {
        result = ended;
        ready.SetEvent();
    }
    void OnShotProgress(const CString&, int, int) override {}

    std::vector<std::int64_t> Find(const CString& path) {
        std::vector<ShotChange> changes;
        EXPECT_EQ(CShotDetector::Instance().GetShots(path, 0, changes, true), E_PENDING);
        EXPECT_EQ(WaitForSingleObject(ready, 60'000), WAIT_OBJECT_0);
        EXPECT_EQ(result, S_OK);
        EXPECT_EQ(CShotDetector::Instance().GetShots(path, 0, changes, false), S_OK);
        return ChooseShots(changes, 0.5, 10);
    }

    std::atomic<HRESULT> result = E_PENDING;
    CEvent ready;
};

TEST_F(Shots, BeginWhereTheColoursChange) {
    const CString film = MakeMedia(
        "shots.mp4", "-f lavfi -i mandelbrot=s=320x240:r=25,trim=duration=1.2 -f lavfi -i testsrc2=s=320x240:r=25:d=2 "
                     "-f lavfi -i smptebars=s=320x240:r=25:d=1 -filter_complex concat=n=3 -pix_fmt yuv420p -g 100");
    EXPECT_EQ(Find(film), (std::vector<std::int64_t>{30, 80}));
}

// Both shots show the same.
TEST_F(Shots, OfATapeBeginWhereItsClockJumps) {
    const std::string pictures = "-f lavfi -i color=red:s=720x576:r=25:d=1 -f lavfi -i anullsrc=r=48000:d=1 ";
    const std::string first = MakeMedia("first.dv", pictures + "-metadata creation_time=2026-05-01T10:00:00Z -target "
                                                               "pal-dv")
                                  .ToUtf8();
    const std::string second = MakeMedia("second.dv", pictures + "-metadata creation_time=2026-05-01T11:00:00Z -target "
                                                                 "pal-dv")
                                   .ToUtf8();
    std::ofstream tape("tape.dv", std::ios::binary);
    tape << std::ifstream(first, std::ios::binary).rdbuf() << std::ifstream(second, std::ios::binary).rdbuf();
    tape.close();
    EXPECT_EQ(Find(CString::FromUtf8(std::filesystem::absolute("tape.dv").string())), std::vector<std::int64_t>{25});
}

TEST(RecordingClock, GoesOnAtMidnight) {
    RecordingClock clock;
    clock.Compare(24 * 60 * 60 - 1);
    EXPECT_EQ(clock.Compare(0), 0.0);
    EXPECT_EQ(clock.Compare(2), 1.0);
}

TEST(ShotFile, ShotsBeginAtTheHighestScoreAround) {
    const std::vector<ShotChange> changes{{40, 0.6},  {44, 0.9},  {46, 0.7}, {90, 0.4},
                                          {100, 0.6}, {101, 0.8}, {102, 0.7}};
    EXPECT_EQ(ChooseShots(changes, 0.5, 10), (std::vector<std::int64_t>{44, 101}));
    EXPECT_EQ(ChooseShots(changes, 0.3, 10), (std::vector<std::int64_t>{44, 90, 101}));
    ASSERT_TRUE(SaveShotFile(u"some.sht", changes));
    EXPECT_EQ(LoadShotFile(u"some.sht")->size(), changes.size());
    std::filesystem::resize_file("some.sht", 60);
    EXPECT_FALSE(LoadShotFile(u"some.sht"));
}

} // namespace
