// Everything that can be asked of the engine, by several threads at once and at random. It must end in the state asked
// for last, whatever came before. KESTRAVA_STORM_SECONDS makes it last longer.

#include "engine/playback/tests/NumberedFilm.h"

#include <cstdlib>
#include <random>
#include <thread>

using namespace OrvanAV;

namespace {

void Describe(CRenderEngine& engine, const CString& clip, double seconds) {
    const CTRange range(0, CTPos(Seconds(seconds)));
    CVideoRenderUser* const video = engine.OpenVideoRender();
    CAudioRenderUser* const audio = engine.OpenAudioRender();
    Place(*video, 0, clip, 0, seconds, seconds);
    Place(*audio, 0, clip, 1, seconds, seconds);
    engine.CloseAndSeek(audio, video, CTPos(Seconds(seconds / 2)), &range);
}

void Request(CRenderEngine& engine, std::mt19937& random) {
    const double seconds = std::uniform_real_distribution(0.1, 3.0)(random);
    switch (random() % 12) {
    case 0:
        engine.Stop();
        break;
    case 1:
    case 2:
        engine.Pause();
        break;
    case 3:
    case 4:
        engine.Play();
        break;
    case 5:
    case 6:
        engine.Seek(CTPos(Seconds(seconds)), random() % 2 == 0);
        break;
    case 7:
        engine.SeekFrames(static_cast<int>(random() % 9) - 4);
        break;
    case 8:
        engine.SetPlayRate(seconds - 1.5);
        break;
    case 9:
        engine.Refresh();
        break;
    case 10:
        engine.StartFlush();
        engine.EndFlush(5);
        break;
    case 11:
        engine.GetTimelineTime();
        engine.GetVideoManufactureRate();
        break;
    }
}

} // namespace

using Storm = NumberedFilm;

TEST_F(Storm, EndsInTheStateAskedForLast) {
    const char* const wanted = std::getenv("KESTRAVA_STORM_SECONDS");
    const DWORD duration = wanted ? static_cast<DWORD>(std::atoi(wanted)) * 1000 : 300;
    const CString clip = MakeClip();
    std::mt19937 random(1);
    const DWORD start = GetTickCount();
    while (GetTickCount() - start < duration) {
        std::vector<std::thread> threads;
        for (int i = 0; i < 3; ++i) {
            threads.emplace_back([this, seed = random()] {
                std::mt19937 own(seed);
                for (int request = 0; request < 40; ++request) {
                    Request(*m_engine, own);
                    std::this_thread::sleep_for(std::chrono::microseconds(own() % 2000));
                }
            });
        }
        for (int i = 0; i < 10; ++i) {
            Describe(*m_engine, clip, 1 + i % 3);
            std::this_thread::sleep_for(std::chrono::milliseconds(random() % 8));
        }
        for (std::thread& thread : threads) {
            thread.join();
        }
        const auto state = static_cast<PlayState>(random() % 3);
        m_engine->SetState(state);
        ASSERT_TRUE(m_engine->WaitForState(state, 60'000)) << static_cast<int>(state);
    }
}
