#include "engine/playback/tests/NumberedFilm.h"
#include "engine/servers/WaveformFile.h"
#include "engine/servers/WaveformServer.h"
#include "platform/common/KnownFiles.h"

using namespace OrvanAV;

namespace {

class WaveformTest : public testing::Test {
protected:
    WaveformTest() {
        CWaveformServer::SetFolder(u"waveforms");
        m_engine->Init(false);
    }
    ~WaveformTest() override { m_engine->Exit(Soon); }

    // Orders until the tile is there, as a window does that paints again.
    Kernel::CPtr<CWaveform> GetTile(const CString& path, double scale, std::int64_t pixel) {
        std::vector<Kernel::CPtr<CWaveform>> tiles;
        std::int32_t id = -1;
        CWaveformServer& server = *m_engine->GetWaveformServer();
        for (int i = 0; i < 6'000 && !server.Order(tiles, path, scale, pixel, 1, i == 0, {}, id); ++i) {
            Sleep(10);
        }
        return tiles.empty() ? nullptr : tiles.front();
    }

    const Kernel::CPtr<CRenderEngine> m_engine{new CRenderEngine};
};

} // namespace

// One silent second, then a tone.
TEST_F(WaveformTest, SoundIsWhereItBelongsFromNearAndFar) {
    const CString path =
        MakeMedia("tone.wav", "-f lavfi -i \"aevalsrc=if(gte(t\\,1)\\,0.5*sin(2*PI*t*440)\\,0):s=48000:"
                              "d=20\" -ac 1 -c:a pcm_s16le");
    for (const double scale : {100.0, 256.0, 1'000.0, 5'000.0}) {
        const auto firstLoud = static_cast<std::int64_t>(std::ceil(48'000 / scale));
        for (const std::int64_t pixel : {std::int64_t{0}, firstLoud - 2, firstLoud + 1}) {
            const auto tile = GetTile(path, scale, pixel);
            const auto* const peaks = dynamic_cast<const CPeakWaveform*>(tile.Get());
            ASSERT_TRUE(peaks) << scale;
            const CPeakWaveform::Peak peak = peaks->GetChannels().at(0).at(static_cast<std::size_t>(pixel % 128));
            EXPECT_NEAR(peak.high, pixel < firstLoud ? 0 : 16'384, 100) << scale << " " << pixel;
            EXPECT_NEAR(peak.low, pixel < firstLoud ? 0 : -16'384, 100) << scale << " " << pixel;
        }
    }
    EXPECT_TRUE(dynamic_cast<const CSampleWaveform*>(GetTile(path, 0.5, 200'000).Get()));
}

TEST_F(WaveformTest, ADiskWithoutRoomDoesNoHarm) {
    const CWaveformFileBuilder builder(2);
    EXPECT_FALSE(builder.Save(u"missing/folder/peaks"));
    EXPECT_TRUE(builder.Save(u"peaks"));
}

TEST_F(WaveformTest, APeakFileIsKeptUntilItsSoundChanges) {
    const auto make = [](double level) {
        std::remove("changing.wav");
        return MakeMedia("changing.wav", "-f lavfi -i aevalsrc=" + std::to_string(level) + ":d=1 -c:a pcm_s16le");
    };
    const auto levelOf = [&](const CString& path, double scale) {
        const auto tile = GetTile(path, scale, 0);
        return tile ? dynamic_cast<const CPeakWaveform&>(*tile).GetChannels().at(0).at(1).high : -1;
    };
    const CString path = make(0.25);
    EXPECT_NEAR(levelOf(path, 1'000), 8'192, 2);
    m_engine->GetWaveformServer()->GetFileWriter().Pause(); // it is not needed again
    EXPECT_NEAR(levelOf(path, 2'000), 8'192, 2);
    m_engine->GetWaveformServer()->GetFileWriter().Resume();
    make(0.5);
    KnownFiles::Ask(path); // as whoever watches the film's files does
    EXPECT_NEAR(levelOf(path, 1'000), 16'384, 2);
}

// A task that never hears of its file would keep the program from ending.
TEST_F(WaveformTest, EveryFileIsAnsweredThoughTheWriterIsHeld) {
    struct Task : CWaveformTaskNotify {
        void OnWaveformFile(const CString&, bool isCreated) override { created = isCreated, ended.SetEvent(); }
        bool Ends() { return WaitForSingleObject(ended, Soon) == WAIT_OBJECT_0; }
        std::atomic<bool> created = true;
        CEvent ended;
    } begun, waiting, again;
    const CString first = MakeMedia("first.wav", "-f lavfi -i sine=d=1");
    const CString second = MakeMedia("second.wav", "-f lavfi -i sine=d=1");
    CWaveformFileWriter& writer = m_engine->GetWaveformServer()->GetFileWriter();
    writer.Pause();
    ASSERT_TRUE(writer.AddFile(first, &begun));
    ASSERT_TRUE(writer.AddFile(second, &waiting));
    EXPECT_FALSE(writer.AddFile(second, nullptr));
    writer.MarkFailed(second);
    EXPECT_TRUE(waiting.Ends() && !waiting.created);
    writer.MarkFailed(first);
    EXPECT_TRUE(begun.Ends() && !begun.created);
    EXPECT_TRUE(writer.IsFailed(first));

    writer.ClearFailed(first);
    writer.Resume();
    ASSERT_TRUE(writer.AddFile(first, &again));
    EXPECT_TRUE(again.Ends() && again.created);
    EXPECT_TRUE(CWaveformFile().Open(CWaveformServer::GetWaveformFilePath(first)));
}

TEST(WaveformFile, KeepsThePeaksOfBothLevels) {
    CWaveformFileBuilder builder(1);
    constexpr std::uint32_t Length = 300'000, Loud = 299'900;
    CAudioBuffer sound;
    ASSERT_TRUE(sound.Create(Length, 1, AudioSample_16i, AudioLayout_Interleaved, true));
    *sound.GetData16i(0, Loud) = 1'000;
    builder.Add(sound);
    ASSERT_TRUE(builder.Save(u"peaks.mwf"));
    CFileStatus status;
    ASSERT_TRUE(CFile::GetStatus(u"peaks.mwf", status));
    EXPECT_EQ(status.m_size, 77u + 3 * 4'096); // a full block, and the last ones of both levels

    CWaveformFile file;
    ASSERT_TRUE(file.Open(u"peaks.mwf"));
    for (const double scale : {300.0, 65'536.0, 70'000.0}) {
        const auto pixel = static_cast<std::int64_t>(Loud / scale);
        const auto tile = file.ReadTile(scale, 0, static_cast<int>(pixel) + 2);
        ASSERT_TRUE(tile);
        EXPECT_EQ(tile->GetChannels()[0][static_cast<std::size_t>(pixel)].high, 1'000) << scale;
        EXPECT_EQ(tile->GetChannels()[0][static_cast<std::size_t>(pixel) - 2].high, 0) << scale;
    }
    EXPECT_FALSE(file.ReadTile(300, 2'000, 128)); // after its end
    EXPECT_FALSE(file.ReadTile(300, -1'000'000, 128));
}
