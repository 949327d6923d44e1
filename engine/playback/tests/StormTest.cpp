// Everything that can be asked of the engine, by several threads at once and at random. It must end in the state asked
// for last, whatever came before. KESTRAVA_STORM_SECONDS makes it last longer.

#include "engine/description/Recorders.h"
#include "engine/playback/RenderEngine.h"

#include <cstdlib>
#include <gtest/gtest.h>
#include <random>
#include <thread>

using namespace OrvanAV;

namespace {

constexpr DWORD soon = 60'000;

void Describe(CRenderEngine& engine, double seconds) {
    const CTRange range(0, CTPos(seconds));
    CVideoRenderUser* const video = engine.OpenVideoRender();
    CAudioRenderUser* const audio = engine.OpenAudioRender();
    engine.CloseAndSeek(audio, video, CTPos(seconds / 2), &range);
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
        engine.Seek(CTPos(seconds), random() % 2 == 0);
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

TEST(Storm, EndsInTheStateAskedForLast) {
    const char* const wanted = std::getenv("KESTRAVA_STORM_SECONDS");
    const DWORD duration = wanted ? static_cast<DWORD>(std::atoi(wanted)) * 1000 : 300;
    const Kernel::CPtr<CRenderEngine> engine(new CRenderEngine);
    CVideoStreamInfo video;
    video.SetFrameRate(25);
    video.GetDIBFormat().SetFrameSize({64, 48});
    const CAudioStreamInfo audio;
    engine->SetFormats(&audio, &video);
    engine->Init(true);

    std::mt19937 random(1);
    const DWORD start = GetTickCount();
    while (GetTickCount() - start < duration) {
        std::vector<std::thread> threads;
        for (int i = 0; i < 3; ++i) {
            threads.emplace_back([&engine, seed = random()] {
                std::mt19937 own(seed);
                for (int request = 0; request < 40; ++request) {
                    Request(*engine, own);
                    std::this_thread::sleep_for(std::chrono::microseconds(own() % 2000));
                }
            });
        }
        for (int i = 0; i < 10; ++i) {
            Describe(*engine, 1 + i % 3);
            std::this_thread::sleep_for(std::chrono::milliseconds(random() % 8));
        }
        for (std::thread& thread : threads) {
            thread.join();
        }
        const auto state = static_cast<PlayState>(random() % 3);
        engine->SetState(state);
        ASSERT_TRUE(engine->WaitForState(state, soon)) << static_cast<int>(state);
    }
    engine->Exit(soon);
}
