// Reading films: all frames as the engine's bitmaps, beside what ffmpeg takes for the same pixels; frames at random;
// steps backwards, as a person makes them.

#include "benchmarks/MinedFilm.h"

#include <array>
#include <filesystem>
#include <random>
#include <thread>

namespace {

using namespace OrvanAV;

constexpr int Frames = 500;
constexpr char FilmFile[] = "/tmp/kestrava-benchmark.mp4"; // 1280 x 720, 50 frames between key frames

class Film : public MinedFilm {
public:
    Film() : MinedFilm(GetFile()) {}

private:
    static CString GetFile() {
        if (!std::filesystem::exists(FilmFile)) {
            const std::string command =
                "ffmpeg -nostdin -v error -f lavfi -i testsrc2=s=1280x720:r=25:d=20,noise=alls=12 "
                "-c:v libx264 -preset fast -g 50 -bf 2 -pix_fmt yuv420p ";
            if (std::system((command + FilmFile).c_str()) != 0) {
                std::abort();
            }
        }
        return CString::FromUtf8(FilmFile);
    }
};

void AllFrames(benchmark::State& state) {
    const Film made; // before the clock runs
    for (auto _ : state) {
        Film file;
        constexpr int Ahead = 16; // as playing asks for them
        std::array<Waiter, Frames> waiters;
        std::array<int, Frames> ids{};
        for (int frame = 0; frame < Frames + Ahead; ++frame) {
            if (frame < Frames) {
                ids[frame] = file.Ask(frame, waiters[frame]);
            }
            if (frame >= Ahead) {
                file.Fetch(ids[frame - Ahead], waiters[frame - Ahead]);
            }
        }
    }
    state.counters["frames/s"] = benchmark::Counter(Frames, benchmark::Counter::kIsIterationInvariantRate);
}
BENCHMARK(AllFrames)->Unit(benchmark::kMillisecond)->UseRealTime();

void AllFramesByFfmpeg(benchmark::State& state) {
    Film file;
    for (auto _ : state) {
        if (std::system(
                (std::string("ffmpeg -nostdin -v error -i ") + FilmFile + " -pix_fmt bgra -f null -").c_str())) {
            state.SkipWithError("ffmpeg failed");
        }
    }
}
BENCHMARK(AllFramesByFfmpeg)->Unit(benchmark::kMillisecond)->UseRealTime();

void RandomFrame(benchmark::State& state) {
    Film file;
    std::mt19937 random(3);
    for (auto _ : state) {
        file.Show(static_cast<int>(random() % Frames));
    }
}
BENCHMARK(RandomFrame)->Unit(benchmark::kMillisecond)->UseRealTime();

void StepBackwards(benchmark::State& state) {
    Film file;
    int frame = Frames - 1;
    file.Show(frame);
    for (auto _ : state) {
        frame = frame > 0 ? frame - 1 : Frames - 1;
        const auto start = std::chrono::steady_clock::now();
        file.Show(frame);
        const std::chrono::duration<double> taken = std::chrono::steady_clock::now() - start;
        if (frame != Frames - 2) { // the first has to decode the group
            state.SetIterationTime(taken.count());
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(33)); // a key held down
    }
}
BENCHMARK(StepBackwards)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(400);

} // namespace
