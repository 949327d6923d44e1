// The export that people compare editors by: two clips of 20 s, one second of cross-fade, sound, into MPEG-2 or MP4.
// The same job is done by melt and by ffmpeg, when they are installed. Files are made in the current folder. Start it
// with OMP_WAIT_POLICY=passive, as the program runs.

#include "engine/description/RenderUsers.h"
#include "engine/exporting/ExportConfig.h"
#include "engine/parameters/NumberEnvelope.h"
#include "engine/playback/RenderEngine.h"
#include "engine/templates/CodecTables.h"
#include "engine/templates/OptionIds.h"

#include <benchmark/benchmark.h>
#include <filesystem>
#include <functional>
#include <sys/resource.h>

using namespace OrvanAV;

namespace {

void Run(benchmark::State& state, const std::string& command) {
    if (std::system((command + " >/dev/null 2>&1").c_str()) != 0) {
        state.SkipWithError("it failed, or is not installed");
    }
}

bool MakeClip(const std::string& name, const std::string& pictures, const std::string& sound) {
    return std::filesystem::exists(name) ||
           std::system(("ffmpeg -nostdin -v error -y -f lavfi -i " + pictures + " -f lavfi -i " + sound +
                        " -pix_fmt yuv420p -c:v libx264 -b:v 8M -maxrate 10M -bufsize 16M -g 50 -bf 3"
                        " -c:a aac -b:a 160k -ac 2 " +
                        name)
                           .c_str()) == 0;
}

bool MakeClips() {
    return MakeClip("a.mp4", "testsrc2=s=1280x720:r=25:d=20", "sine=f=440:r=48000:d=20:b=4") &&
           MakeClip("b.mp4",
                    "mandelbrot=s=1280x720:r=25:start_scale=2:end_scale=0.01:end_pts=800,trim=duration=20,"
                    "noise=alls=14:allf=t",
                    "anoisesrc=r=48000:d=20:a=0.3:c=pink");
}

// A part of a clip of 20 s; its envelope begins with it.
template<class User>
void Place(User& user, double start, const char16_t* file, int stream, double from = 0, double length = 20) {
    static int tag = 0; // each clip of a film has its own
    user.PushTimelineTransform(CTimeXForm(1, CDouble128(CTPos(Seconds(start)).GetSamples())));
    user.PushClipRange(CTRange(CTPos(0), CTPos(Seconds(length))));
    user.Compose(std::filesystem::absolute(CString(file).ToUtf8()).u16string().c_str(), stream, CTPos(Seconds(from)),
                 CTPos(Seconds(from + length)), false, nullptr, ++tag, false);
    user.PopClipRange();
    user.PopTimelineTransform();
}

CVolumeEnvelope<double> Ramp(double begin, double end, double from, double to) {
    CVolumeEnvelope<double> envelope(1, false);
    envelope.AddKey(CTPos(Seconds(begin)), from);
    envelope.AddKey(CTPos(Seconds(end)), to);
    return envelope;
}

Kernel::CPtr<CExportConfig> Configure(CExportOptions::FileType type, const CSize& size) {
    const Kernel::CPtr<CExportConfig> config(new CExportConfig);
    config->CreateExportOptions(type);
    CExportOptions& options = *config->GetExportOptions();
    options.Set(GUID_OptionVideoExport, true);
    options.Set(GUID_OptionAudioExport, true);
    options.Set(GUID_OptionSize, size);
    options.Set(GUID_OptionPixelAspectRatio, 1.0);
    options.Set(GUID_OptionFramerate, 25.0);
    options.Set(GUID_OptionVideoBitrate, 8e6);
    options.Set(GUID_OptionSamplingRate, 48'000);
    options.Set(GUID_OptionBitdepth, 16);
    options.Set(GUID_OptionChannels, 2);
    if (type == CExportOptions::Mpeg) {
        options.Set(GUID_OptionFileName, CString(u"ours.mpg"));
        options.Set(GUID_OptionMpgType, Mpeg_2);
        options.Set(GUID_OptionMpgAudioType, MpegAudio_Layer2);
        options.Set(GUID_OptionAudioBitrate, 224e3);
    } else {
        options.Set(GUID_OptionFileName, CString(u"ours.mp4"));
        options.Set(GUID_OptionProfile, H264_High);
        options.Set(GUID_OptionAudioBitrate, 192'000);
    }
    return config;
}

// Describes a film, and answers its length in seconds.
using Film = std::function<double(CVideoRenderUser* pictures, CAudioRenderUser* sound)>;

double CrossFade(CVideoRenderUser* pictures, CAudioRenderUser* sound) {
    const CVolumeEnvelope<double> up = Ramp(19, 20, 0, 1), down = Ramp(19, 20, 1, 0);
    Place(*pictures, 0, u"a.mp4", 0);
    pictures->PushOpacityEnvelope(&up);
    CVideoRenderUser* const above = pictures->BeginComposite(nullptr);
    Place(*above, 19, u"b.mp4", 0);
    above->EndComposite();
    pictures->PopOpacityEnvelope();
    sound->PushVolumeEnvelope(&down);
    Place(*sound, 0, u"a.mp4", 1);
    sound->PopVolumeEnvelope();
    sound->PushVolumeEnvelope(&up);
    Place(*sound, 19, u"b.mp4", 1);
    sound->PopVolumeEnvelope();
    return 39;
}

// Cut after cut, from places all over both files.
Film Cuts(int count) {
    return [count](CVideoRenderUser* pictures, CAudioRenderUser* sound) {
        constexpr double Length = 4;
        for (int i = 0; i < count; ++i) {
            const char16_t* const file = i % 2 ? u"b.mp4" : u"a.mp4";
            Place(*pictures, i * Length, file, 0, i * 7 % 16, Length);
            Place(*sound, i * Length, file, 1, i * 7 % 16, Length);
        }
        return count * Length;
    };
}

// Photos of twelve million pixels, two seconds each.
double Photos(CVideoRenderUser* pictures, CAudioRenderUser*) {
    constexpr int Count = 10;
    for (int i = 0; i < Count; ++i) {
        const std::string name = "photo" + std::to_string(i) + ".jpg";
        if (std::filesystem::exists(name) || std::filesystem::copy_file("photo.jpg", name)) {
            Place(*pictures, i * 2, CString::FromUtf8(name), 0, 0, 2);
        }
    }
    return Count * 2;
}

HRESULT Export(CRenderEngine& engine, CExportConfig* config, const Film& film) {
    CVideoRenderUser* const pictures = engine.OpenVideoRender();
    CAudioRenderUser* const sound = engine.OpenAudioRender();
    const CTRange all(CTPos(0), CTPos(Seconds(film(pictures, sound))));
    engine.CloseAndSeek(sound, pictures, 0, &all);

    std::atomic<HRESULT> result = E_PENDING;
    const auto onDone = [](CPlayable*, NotifyMsg message, std::int64_t value, std::uintptr_t key) {
        if (message == NotifyMsg::JobFinished) {
            auto& done = *reinterpret_cast<std::atomic<HRESULT>*>(key);
            done = static_cast<HRESULT>(value);
            done.notify_all();
        }
    };
    engine.AddObserver(onDone, reinterpret_cast<std::uintptr_t>(&result));
    engine.EnterExportMode();
    if (!config->Start() || !engine.ConfigureExport(config, config->GetExportOptions())) {
        return E_FAIL;
    }
    engine.Seek(0);
    engine.Play();
    result.wait(E_PENDING);
    engine.LeaveExportMode();
    engine.RemoveObserver(onDone, reinterpret_cast<std::uintptr_t>(&result));
    return result;
}

void Time(benchmark::State& state, CExportOptions::FileType type, const CSize& size, const Film& film = CrossFade) {
    if (!MakeClips()) {
        return state.SkipWithError("the clips cannot be made");
    }
    for ([[maybe_unused]] auto _ : state) {
        const Kernel::CPtr<CRenderEngine> engine(new CRenderEngine);
        engine->Init(true);
        if (Export(*engine, Configure(type, size), film) != S_OK) {
            state.SkipWithError("the export failed");
        }
        engine->Exit(20'000);
    }
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    state.counters["MB"] = static_cast<double>(usage.ru_maxrss) / 1'024; // the most so far: run one at a time
}

void Ours(benchmark::State& state) {
    Time(state, CExportOptions::Mpeg, {1280, 720});
}

// The same film into the type that most people choose, with so many lines.
void Mp4(benchmark::State& state) {
    const int lines = static_cast<int>(state.range());
    Time(state, CExportOptions::Mp4, {lines * 16 / 9, lines});
}

// Memory must not grow with the film: so many minutes, with a cut every four seconds.
void Long(benchmark::State& state) {
    Time(state, CExportOptions::Mpeg, {1280, 720}, Cuts(static_cast<int>(state.range()) * 15));
}

void SlideShow(benchmark::State& state) {
    Run(state, "test -f photo.jpg || ffmpeg -nostdin -f lavfi -i mandelbrot=s=4000x3000 -frames:v 1 -q:v 2 photo.jpg");
    Time(state, CExportOptions::Mpeg, {1280, 720}, Photos);
}

void Melt(benchmark::State& state) {
    for ([[maybe_unused]] auto _ : state) {
        Run(state,
            "melt -silent -profile atsc_720p_25 a.mp4 b.mp4 -mix 25 -mixer luma -mixer mix:-1 -consumer "
            "avformat:melt.mpg f=vob vcodec=mpeg2video vb=8M acodec=mp2 ab=224k ar=48000 real_time=-1 threads=2");
    }
}

void Ffmpeg(benchmark::State& state) {
    for ([[maybe_unused]] auto _ : state) {
        Run(state, "ffmpeg -nostdin -v error -y -i a.mp4 -i b.mp4 -filter_complex "
                   "'[0:v][1:v]xfade=transition=fade:duration=1:offset=19[v];[0:a][1:a]acrossfade=d=1[a]' "
                   "-map '[v]' -map '[a]' -c:v mpeg2video -threads 4 -b:v 8M -maxrate 9M -bufsize 1835k -c:a mp2 "
                   "-b:a 224k -f vob ffmpeg.mpg");
    }
}

// With 1080 lines, as our Mp4/1080: the encoder has the same preset.
constexpr char Preset[] = "faster";

void Mp4ByMelt(benchmark::State& state) {
    for ([[maybe_unused]] auto _ : state) {
        Run(state, std::string("melt -silent -profile atsc_1080p_25 a.mp4 b.mp4 -mix 25 -mixer luma -mixer mix:-1 "
                               "-consumer avformat:melt.mp4 vcodec=libx264 vprofile=high vb=8M vmaxrate=10M "
                               "vbufsize=16M acodec=aac ab=192k ar=48000 real_time=-2 threads=0 preset=") +
                       Preset);
    }
}

void Mp4ByFfmpeg(benchmark::State& state) {
    for ([[maybe_unused]] auto _ : state) {
        Run(state, std::string("ffmpeg -nostdin -v error -y -i a.mp4 -i b.mp4 -filter_complex "
                               "'[0:v][1:v]xfade=transition=fade:duration=1:offset=19,scale=1920:1080[v];"
                               "[0:a][1:a]acrossfade=d=1[a]' -map '[v]' -map '[a]' -c:v libx264 -b:v 8M -maxrate 10M "
                               "-bufsize 16M -profile:v high -pix_fmt yuv420p -c:a aac -b:a 192k -preset ") +
                       Preset + " ffmpeg.mp4");
    }
}

} // namespace

BENCHMARK(Ours)->Iterations(1)->Unit(benchmark::kSecond)->UseRealTime();
BENCHMARK(Mp4)->Arg(720)->Arg(1080)->Iterations(1)->Unit(benchmark::kSecond)->UseRealTime();
BENCHMARK(Long)->Arg(1)->Arg(10)->Iterations(1)->Unit(benchmark::kSecond)->UseRealTime();
BENCHMARK(SlideShow)->Iterations(1)->Unit(benchmark::kSecond)->UseRealTime();
BENCHMARK(Melt)->Iterations(1)->Unit(benchmark::kSecond)->UseRealTime();
BENCHMARK(Ffmpeg)->Iterations(1)->Unit(benchmark::kSecond)->UseRealTime();
BENCHMARK(Mp4ByMelt)->Iterations(1)->Unit(benchmark::kSecond)->UseRealTime();
BENCHMARK(Mp4ByFfmpeg)->Iterations(1)->Unit(benchmark::kSecond)->UseRealTime();
