// Recordings of a gigabyte that nobody has opened before, on a disk of 80 MB a second: until the program knows them,
// and until a click in the middle shows its picture; beside `ffmpeg -ss`, which has to open them for that. All should
// stay below two seconds. Files are made in the folder slow-disk; they take 6 GB.

#include "benchmarks/MinedFilm.h"

#include <chrono>
#include <filesystem>

namespace {

constexpr const char* Containers[] = {"mp4", "mov", "mkv", "avi", "mts", "mpg"};

void Run(const std::string& command) {
    if (std::system(("ffmpeg -nostdin -v error -y " + command).c_str()) != 0) {
        std::abort();
    }
}

std::string GetFile(const benchmark::State& state) {
    const std::string ending = Containers[state.range(0)], name = "slow-disk/recording." + ending;
    const bool isOld = ending == "mpg";
    const std::string piece = isOld ? "piece.mpg" : "piece.mts";
    std::filesystem::create_directory("slow-disk");
    if (!std::filesystem::exists(piece)) {
        Run("-f lavfi -i testsrc2=s=1920x1080:r=25:d=20,noise=alls=30:allf=t -f lavfi -i sine=r=48000:d=20 "
            "-b:v 26M -maxrate 28M -bufsize 14M -g 15 -bf 2 -pix_fmt yuv420p " +
            std::string(isOld ? "-c:v mpeg2video -c:a mp2 " : "-c:v libx264 -preset veryfast -c:a ac3 ") + piece);
    }
    if (!std::filesystem::exists(name)) {
        Run("-stream_loop 15 -i " + piece + " -c copy " + (isOld ? "-f vob " : "") + name);
    }
    return std::filesystem::absolute(name).string();
}

// Only this, not what is opened before and closed after it.
template<class Work>
void Measure(benchmark::State& state, Work work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    state.SetLabel(Containers[state.range(0)]);
}

void Describe(benchmark::State& state) {
    const CString file = CString::FromUtf8(GetFile(state));
    for (auto _ : state) {
        std::unique_ptr<MinedFilm> film;
        Measure(state, [&] { film = std::make_unique<MinedFilm>(file); });
        OrvanAV::InvalidateCachedFormats(file);
    }
}

void ShowTheMiddle(benchmark::State& state) {
    constexpr BYTE SomebodyWaits = 2;
    const CString file = CString::FromUtf8(GetFile(state));
    for (auto _ : state) {
        MinedFilm film(file, SomebodyWaits);
        Measure(state, [&] { film.Show(film.CountFrames() / 2); });
        OrvanAV::InvalidateCachedFormats(file);
    }
}

void ShowTheMiddleByFfmpeg(benchmark::State& state) {
    const std::string command = "LD_PRELOAD=" SLOW_DISK " ffmpeg -nostdin -v fatal -ss 160 -i " + GetFile(state) +
                                " -map 0:v -frames:v 1 -f null -";
    for (auto _ : state) {
        Measure(state, [&] {
            if (std::system(command.c_str()) != 0) {
                state.SkipWithError("ffmpeg failed");
            }
        });
    }
}

void ForEachContainer(benchmark::internal::Benchmark* benchmark) {
    benchmark->DenseRange(0, std::ssize(Containers) - 1)->Iterations(1)->Unit(benchmark::kMillisecond)->UseManualTime();
}
BENCHMARK(Describe)->Apply(ForEachContainer);
BENCHMARK(ShowTheMiddle)->Apply(ForEachContainer);
BENCHMARK(ShowTheMiddleByFfmpeg)->Apply(ForEachContainer);

} // namespace
