// The engine as a person meets it: from a seek to its picture, from Play to the first step of the clock, frames left
// out while a demanding film plays, and the memory of a film from 50 files. Files are made in the current folder. Start
// it with OMP_WAIT_POLICY=passive, as the program runs.

#include "engine/effects/colour/Adjustments.h"
#include "engine/effects/colour/ChromaKey.h"
#include "engine/effects/filters/tests/Examples.h"
#include "engine/playback/RenderEngine.h"
#include "engine/video/tests/Scene.h"

#include <benchmark/benchmark.h>
#include <filesystem>
#include <random>
#include <sys/resource.h>
#include <thread>

using namespace OrvanAV;
using namespace std::chrono_literals;

namespace {

constexpr int FilmSeconds = 10, Rate = 25;

// Another name for the same pictures is another file to the engine.
CString GetClip(const CSize& size, int copy) {
    const std::string name = "playing-" + std::to_string(size.cy) + ".mp4";
    if (!std::filesystem::exists(name)) {
        const std::string command =
            "ffmpeg -nostdin -v error -f lavfi -i testsrc2=r=25:d=10:s=" + std::to_string(size.cx) + "x" +
            std::to_string(size.cy) +
            " -f lavfi -i sine=r=48000:d=10 -ac 2 -preset fast -b:v 8M -g 50 -pix_fmt yuv420p ";
        if (std::system((command + name).c_str()) != 0) {
            std::abort();
        }
    }
    const std::filesystem::path other = std::filesystem::absolute(std::to_string(copy) + name);
    std::error_code exists;
    std::filesystem::create_hard_link(name, other, exists);
    return CString::FromUtf8(other.string());
}

rusage GetUsage() {
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    return usage;
}

// An engine that stands at the start of a film, and counts the pictures that it shows.
class Player {
public:
    template<class Describe>
    Player(const CSize& size, double length, Describe describe) {
        CVideoStreamInfo video;
        video.SetFrameRate(Rate);
        video.GetDIBFormat().SetFrameSize(size);
        const CAudioStreamInfo audio(CPCMFormat(48'000, 16, 2));
        engine->Init(true);
        engine->SetFormats(&audio, &video);
        engine->AddObserver(OnNotify, reinterpret_cast<std::uintptr_t>(this));
        CVideoRenderUser* const pictures = engine->OpenVideoRender();
        CAudioRenderUser* const sound = engine->OpenAudioRender();
        describe(*pictures);
        Place(*sound, 0, GetClip(size, 0), 1, 0, FilmSeconds);
        const CTRange film(CTPos(0), CTPos(Seconds(length)));
        engine->CloseAndSeek(sound, pictures, 0, &film);
        engine->Pause();
        shown.wait(0);
    }
    ~Player() { engine->Exit(20'000); }

    void Show(CTPos position) {
        const int before = shown;
        engine->Seek(position);
        shown.wait(before);
    }

    const Kernel::CPtr<CRenderEngine> engine{new CRenderEngine};
    std::atomic<int> shown = 0;
    std::atomic<bool> ended = false;

private:
    static void OnNotify(CPlayable*, NotifyMsg message, std::int64_t, std::uintptr_t key) {
        auto& player = *reinterpret_cast<Player*>(key);
        player.shown += message == NotifyMsg::FramePainted;
        player.ended = player.ended || message == NotifyMsg::EndOfStream;
        player.shown.notify_all();
        player.ended.notify_all();
    }
};

// As telephones record them: 3840 x 2160, a key frame each second, and so much detail that decoding takes its time.
CString GetLargeClip(const std::string& encoder) {
    const std::string name = "playing-" + encoder + ".mp4";
    if (!std::filesystem::exists(name)) {
        const std::string command =
            "ffmpeg -nostdin -v error -f lavfi -i testsrc2=s=1920x1080:r=25:d=10,noise=alls=10:allf=t,scale=3840:2160 "
            "-f lavfi -i sine=r=48000:d=10 -ac 2 -pix_fmt yuv420p -b:v 45M -maxrate 50M -bufsize 25M -g 25 -bf 2 "
            "-x265-params keyint=25:log-level=none -preset ultrafast -c:v " +
            encoder + " ";
        if (std::system((command + name).c_str()) != 0) {
            std::abort();
        }
    }
    return CString::FromUtf8(std::filesystem::absolute(name).string());
}

auto OneClip(const CSize& size) {
    return [size](CVideoRenderUser& user) { Place(user, 0, GetClip(size, 0), 0, 0, FilmSeconds); };
}

void Seek(benchmark::State& state, const CSize& size, const CString& clip) {
    Player player(size, FilmSeconds, [&](CVideoRenderUser& user) { Place(user, 0, clip, 0, 0, FilmSeconds); });
    std::mt19937 random(3);
    for ([[maybe_unused]] auto _ : state) {
        player.Show(CTPos(Seconds(static_cast<double>(random() % (FilmSeconds * Rate)) / Rate)));
        state.PauseTiming();
        std::this_thread::sleep_for(150ms); // a person's next click
        state.ResumeTiming();
    }
}

void Start(benchmark::State& state, const CSize& size) {
    Player player(size, FilmSeconds, OneClip(size));
    for ([[maybe_unused]] auto _ : state) {
        player.engine->Play();
        while (player.engine->GetPlaybackTime() == CTPos()) {
            std::this_thread::sleep_for(200us);
        }
        state.PauseTiming();
        player.engine->Pause();
        player.engine->WaitForState(PlayState::Pause, INFINITE);
        player.Show(0);
        state.ResumeTiming();
    }
}

// Half of the film is a cross-fade, with a turned and moving overlay on top.
void Layers(CVideoRenderUser& user, const CSize& size) {
    PlaceCrossFade(user, GetClip(size, 0), GetClip(size, 1), 0.75 * FilmSeconds, 0.5 * FilmSeconds);
    PlaceOverlay(user, GetClip(size, 2), FilmSeconds);
}

// A chroma key with soft edges over a clip with other colours.
void Keyed(CVideoRenderUser& user, const CSize& size) {
    const Kernel::CPtr<Effects::CHSLParams> colours = new Effects::CHSLParams;
    colours->SetHue(0.2);
    const Kernel::CPtr<Effects::CChromaKeyParams> key = new Effects::CChromaKeyParams;
    key->SetLow(0.3);
    key->SetHigh(0.4);
    key->SetFeather(2);
    PlaceWithEffects(user, GetClip(size, 0), FilmSeconds, {colours});
    PlaceWithEffects(user, GetClip(size, 1), FilmSeconds, {key});
}

using Description = std::function<void(CVideoRenderUser&, const CSize&)>;

Description Filtered(const std::string& filter) {
    return [filter](CVideoRenderUser& user, const CSize& size) {
        const std::vector<Effects::Example> all = Effects::MakeExamples();
        const auto example = std::ranges::find(all, filter, &Effects::Example::name);
        PlaceWithEffects(user, GetClip(size, 0), FilmSeconds, {example->params});
    };
}

// Memory that is taken from the system while it plays shows as fresh pages.
void Play(benchmark::State& state, const CSize& size, const Description& describe) {
    Player player(size, FilmSeconds, [&](CVideoRenderUser& user) { describe(user, size); });
    for ([[maybe_unused]] auto _ : state) {
        player.engine->Play();
        std::this_thread::sleep_for(FilmSeconds * 500ms);
        const long pages = GetUsage().ru_minflt;
        player.ended.wait(false);
        state.counters["fresh KB/frame"] =
            4.0 * static_cast<double>(GetUsage().ru_minflt - pages) / (FilmSeconds * Rate / 2);
    }
    state.counters["left out"] = FilmSeconds * Rate - player.shown;
}

// Run it by itself: the most memory is that of the whole process.
void FiftyFiles(benchmark::State& state, const CSize& size) {
    constexpr int Files = 50;
    Player player(size, Files, [&](CVideoRenderUser& user) {
        for (int file = 0; file < Files; ++file) {
            Place(user, file, GetClip(size, file), 0, 1, 1);
        }
    });
    int file = 0;
    for ([[maybe_unused]] auto _ : state) {
        player.Show(CTPos(Seconds(++file % Files + 0.2)));
    }
    state.counters["most MB"] = static_cast<double>(GetUsage().ru_maxrss) / 1024;
}

void Once(benchmark::internal::Benchmark* run) {
    run->Iterations(1)->Unit(benchmark::kSecond)->UseRealTime()->MeasureProcessCPUTime();
}

constexpr CSize Hd(1280, 720), FullHd(1920, 1080);

} // namespace

BENCHMARK_CAPTURE(Seek, 720, Hd, GetClip(Hd, 0))->Iterations(40)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(Seek, 1080, FullHd, GetClip(FullHd, 0))->Iterations(40)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(Seek, 2160, Hd, GetLargeClip("libx264"))
    ->Iterations(40)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();
BENCHMARK_CAPTURE(Seek, 2160 HEVC, Hd, GetLargeClip("libx265"))
    ->Iterations(40)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();
BENCHMARK_CAPTURE(Start, 720, Hd)->Iterations(20)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(Play, 1080, FullHd, Layers)->Apply(Once);
BENCHMARK_CAPTURE(Play, 1080 keyed, FullHd, Keyed)->Apply(Once);
BENCHMARK_CAPTURE(Play, 1080 blurred, FullHd, Filtered("blur"))->Apply(Once);
BENCHMARK_CAPTURE(Play, 1080 worn, FullHd, Filtered("old-film"))->Apply(Once);
BENCHMARK_CAPTURE(Play, 1080 with trails, FullHd, Filtered("motion-blur"))->Apply(Once);
BENCHMARK_CAPTURE(Play, 1080 bevelled, FullHd, Filtered("layer-effects"))->Apply(Once);
BENCHMARK_CAPTURE(FiftyFiles, 1080, FullHd)->Iterations(100)->Unit(benchmark::kMillisecond)->UseRealTime();
