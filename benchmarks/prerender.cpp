// What it brings to render a heavy film beforehand: 12 s in HD with blur, motion blur, old film and an overlay. Without
// files (0) and with them (1): how many of its frames are shown while it plays, how long a seek takes, and its exports;
// that to a DVD is of the same film with a DVD's frame and fields.
// Files are made in the current folder. Start it with OMP_WAIT_POLICY=passive, as the program runs.

#include "engine/effects/filters/FilterParams.h"
#include "engine/effects/filters/OldFilm.h"
#include "engine/exporting/FilmWriter.h"
#include "engine/playback/PreviewFileManager.h"
#include "engine/playback/RenderEngine.h"
#include "engine/templates/CodecTables.h"
#include "engine/templates/OptionIds.h"
#include "engine/video/tests/Scene.h"

#include <benchmark/benchmark.h>
#include <filesystem>
#include <future>

using namespace OrvanAV;

namespace {

constexpr int FilmSeconds = 12, Rate = 25;
struct Frame {
    CSize size;
    InterlaceType fields;
};
const Frame hd{{1920, 1080}, Interlace_None}, dvd{{720, 576}, Interlace_BottomFirst};
const CTRange all(CTPos(0), CTPos(Seconds(FilmSeconds)));

CString GetClip(const std::string& pictures) {
    const std::string name = "heavy-" + pictures + ".mp4";
    if (!std::filesystem::exists(name) &&
        std::system(("ffmpeg -nostdin -v error -f lavfi -i " + pictures + "=r=25:s=1920x1080 -t " +
                     std::to_string(FilmSeconds) + " -preset fast -b:v 12M -g 50 -pix_fmt yuv420p " + name)
                        .c_str()) != 0) {
        std::abort();
    }
    return CString::FromUtf8(std::filesystem::absolute(name).string());
}

Kernel::CPtr<Rec::CRecList> MakeFilm() {
    Rec::AV::Video::CRecTree film;
    PlaceWithEffects(film, GetClip("testsrc2"), FilmSeconds,
                     {new Effects::CGaussianBlurParams, new Effects::CMotionBlurParams, new Effects::COldFilmParams});
    PlaceOverlay(film, GetClip("mandelbrot"), FilmSeconds);
    return film.GetRecList();
}

const Kernel::CPtr<Rec::CRecList>& GetFilm() {
    static const Kernel::CPtr<Rec::CRecList> film = MakeFilm(); // each one would be scratched in another way
    return film;
}

// An engine with that film, and with a file of it when wanted.
struct Player {
    explicit Player(bool withFile, const Frame& frame = hd) {
        format.SetFrameRate(Rate);
        format.SetInterlacingType(frame.fields);
        format.GetDIBFormat().SetFrameSize(frame.size);
        engine->Init(true);
        engine->SetFormats(nullptr, &format);
        engine->AddObserver(OnNotify, reinterpret_cast<std::uintptr_t>(this));
        CPreviewFileManager& files = *engine->GetPreviewFileManager();
        files.SetRootFolders({CString::FromUtf8(std::filesystem::absolute("prerendered").string())});
        files.SetFilm(GetFilm());
        if (withFile) {
            Render(files);
        }
        CVideoRenderUser* const pictures = engine->OpenVideoRender();
        GetFilm()->Replay(pictures);
        engine->CloseAndSeek(engine->OpenAudioRender(), pictures, 0, &all);
    }
    ~Player() {
        engine->GetPreviewFileManager()->Clear();
        engine->RemoveObserver(OnNotify, reinterpret_cast<std::uintptr_t>(this));
        engine->Exit(20'000);
    }

    static void Render(CPreviewFileManager& files) {
        const std::optional<CPreviewFileManager::Job> job = files.Plan(all);
        std::promise<HRESULT> result;
        CPreviewFileWriter writer([&](HRESULT done) { result.set_value(done); });
        if (!writer.Start(*job->film, job->format, job->range, job->file->GetPath()) ||
            result.get_future().get() != S_OK) {
            std::abort();
        }
        files.Add(job->file);
    }

    const Kernel::CPtr<CRenderEngine> engine{new CRenderEngine};
    CVideoStreamInfo format;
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

void Write(benchmark::State& state) {
    Player player(false);
    for ([[maybe_unused]] auto _ : state) {
        Player::Render(*player.engine->GetPreviewFileManager());
    }
}

void Play(benchmark::State& state) {
    Player player(state.range() != 0);
    player.engine->Pause();
    player.shown.wait(0);
    const int before = player.shown;
    for ([[maybe_unused]] auto _ : state) {
        player.engine->Play();
        player.ended.wait(false);
    }
    state.counters["frames"] = player.shown - before; // of 300
}

void Seek(benchmark::State& state) {
    Player player(state.range() != 0);
    player.engine->Pause();
    player.shown.wait(0);
    int step = 0;
    for ([[maybe_unused]] auto _ : state) {
        const int before = player.shown;
        player.engine->Seek(CTPos(Seconds(1 + ++step * 7 % 10)));
        player.shown.wait(before);
    }
}

void Export(benchmark::State& state, CExportOptions::FileType type, const Frame& frame) {
    Player player(state.range() != 0, frame);
    const Kernel::CPtr<CExportConfig> config(new CExportConfig);
    config->CreateExportOptions(type);
    CExportOptions& options = *config->GetExportOptions();
    options.Set(GUID_OptionVideoExport, true);
    options.Set(GUID_OptionSize, frame.size);
    options.Set(GUID_OptionInterlacing, std::int32_t{frame.fields});
    options.Set(GUID_OptionPixelAspectRatio, 1.0);
    options.Set(GUID_OptionFramerate, double{Rate});
    options.Set(GUID_OptionVideoBitrate, 12e6);
    if (type == CExportOptions::Mpeg) {
        options.Set(GUID_OptionMpgType, frame.fields == Interlace_None ? Mpeg_2 : Mpeg_DVD);
    } else {
        options.Set(GUID_OptionProfile, H264_High);
    }
    for ([[maybe_unused]] auto _ : state) {
        std::promise<HRESULT> result;
        CExportFile file(config, u"prerendered-export");
        file.Init(player.engine, all, 4, false);
        const bool isStarted = file.Start([&](CExportFile::Notice notice, HRESULT done) {
            if (notice == CExportFile::Notice_Status) {
                result.set_value(done);
            }
        });
        if (!isStarted || result.get_future().get() != S_OK) {
            state.SkipWithError(file.GetReason().ToUtf8().c_str());
        }
    }
}

} // namespace

BENCHMARK(Write)->Iterations(1)->Unit(benchmark::kSecond)->UseRealTime();
BENCHMARK(Play)->Arg(0)->Arg(1)->Iterations(1)->Unit(benchmark::kSecond)->UseRealTime();
BENCHMARK(Seek)->Arg(0)->Arg(1)->Iterations(10)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(Export, Mpeg, CExportOptions::Mpeg, hd)
    ->Arg(0)
    ->Arg(1)
    ->Iterations(1)
    ->Unit(benchmark::kSecond)
    ->UseRealTime();
BENCHMARK_CAPTURE(Export, Dvd, CExportOptions::Mpeg, dvd)
    ->Arg(0)
    ->Arg(1)
    ->Iterations(1)
    ->Unit(benchmark::kSecond)
    ->UseRealTime();
BENCHMARK_CAPTURE(Export, Mp4, CExportOptions::Mp4, hd)
    ->Arg(0)
    ->Arg(1)
    ->Iterations(1)
    ->Unit(benchmark::kSecond)
    ->UseRealTime();
