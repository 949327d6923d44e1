// What the makers of pictures and sound put into their warehouses.

#include "engine/playback/RenderEngine.h"
#include "engine/playback/Warehouse.h"

#include <gtest/gtest.h>

using namespace OrvanAV;

namespace {

constexpr DWORD Soon = 20'000;
constexpr std::int64_t Frame = TicksPerSecond / 25;

// An engine without outputs: the test takes what is made.
class ManufactureTest : public testing::Test {
protected:
    ManufactureTest() {
        CVideoStreamInfo video;
        video.SetFrameRate(25);
        video.GetDIBFormat().SetFrameSize({64, 48});
        const CAudioStreamInfo audio(CPCMFormat(48'000, 16, 2));
        m_engine->SetFormats(&audio, &video);
        m_engine->Init(true);
    }
    ~ManufactureTest() override { m_engine->Exit(Soon); }

    void Start(const CTRange& film, CTPos position, double rate = 1) {
        m_engine->SetPlayRate(rate);
        m_engine->CloseAndSeek(nullptr, nullptr, position, &film);
        m_engine->Pause();
        ASSERT_TRUE(m_engine->WaitForState(PlayState::Pause, Soon));
    }

    // The starts of what is made, up to the end of the film or so many.
    std::vector<std::int64_t> Take(CWarehouse& warehouse, std::size_t count) {
        std::vector<std::int64_t> starts;
        CContextPtr<CMediaFrame> taken;
        while (starts.size() < count && warehouse.GetFrame(taken, &m_last, Soon)) {
            warehouse.ReturnFrame(taken);
            if (!taken) {
                starts.push_back(-1);
                break;
            }
            starts.push_back(m_last.GetLeft().GetSamples());
        }
        return starts;
    }
    static std::vector<std::int64_t> Frames(int count, bool end) {
        std::vector<std::int64_t> starts;
        for (int i = 0; i < count; ++i) {
            starts.push_back(i * Frame);
        }
        if (end) {
            starts.push_back(-1);
        }
        return starts;
    }

    const Kernel::CPtr<CRenderEngine> m_engine{new CRenderEngine(CRenderEngine::Use::Export)};
    CTRange m_last;
};

} // namespace

TEST_F(ManufactureTest, FramesComeInOrderUpToTheEnds) {
    const CTRange film(0, CTPos(Seconds(2)));
    CWarehouse& pictures = *m_engine->GetVideoWarehouse();
    Start(film, CTPos(Seconds(1)));
    EXPECT_EQ(Take(pictures, 100), Frames(25, true));
    m_engine->Seek(CTPos(Seconds(1.8)));
    m_engine->Pause();
    m_engine->WaitForState(PlayState::Pause, Soon);
    EXPECT_EQ(Take(pictures, 100), Frames(5, true));
    m_engine->SetPlayRate(-1);
    m_engine->Seek(CTPos(Seconds(0.4)));
    m_engine->Pause();
    m_engine->WaitForState(PlayState::Pause, Soon);
    EXPECT_EQ(Take(pictures, 100), Frames(10, true));
}

TEST_F(ManufactureTest, BeyondTheFilmThereIsNoEnd) {
    Start({0, CTPos(Seconds(1))}, CTPos(Seconds(1)));
    EXPECT_EQ(Take(*m_engine->GetVideoWarehouse(), 40), Frames(40, false));
}

TEST_F(ManufactureTest, TheLastSoundEndsWithTheFilm) {
    Start({0, CTPos(Seconds(0.25))}, 0);
    const std::int64_t buffer = 8192 * (TicksPerSecond / 48'000);
    EXPECT_EQ(Take(*m_engine->GetAudioWarehouse(), 100), (std::vector<std::int64_t>{0, buffer, -1}));
}
