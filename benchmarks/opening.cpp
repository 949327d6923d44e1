// A film of 300 clips from 60 files, opened by the running program from a disk of 80 MB a second: until its window can
// be used, and until the picture at the caret is there. First as if nobody had opened it before, then again. All should
// stay below two seconds. "MB" was read in the first five: again only for small copies that are still to be made.
// Files are made in build/test-homes.

#include "app/document/AudioObjects.h"
#include "app/document/Film.h"
#include "app/document/KestravaDoc.h"
#include "app/document/VideoObjects.h"
#include "app/preview/PreviewPane.h"
#include "app/program/MainWindow.h"
#include "app/shell/KestravaApp.h"
#include "engine/mining/LateFiles.h"
#include "engine/playback/RenderEngine.h"
#include "platform/base/Path.h"
#include "platform/media/IndexStore.h"
#include "platform/media/StreamScan.h"
#include "platform/windows/TestInput.h"
#include "platform/windows/WindowPixels.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <filesystem>

std::int64_t CountBytesFromSlowDisk(); // see SlowDisk.cpp

using namespace OrvanAV;
using namespace Timeline;
namespace fs = std::filesystem;

namespace {

constexpr int FileCount = 60, ClipsOfEach = 5;

// Another name for the same recording is another file to the program.
CString GetFile(int number) {
    const fs::path recording = "slow-disk/recording.mp4";
    if (!fs::exists(recording)) {
        fs::create_directory("slow-disk");
        const std::string command = "ffmpeg -nostdin -v error -f lavfi -i testsrc2=s=1920x1080:r=30:d=10 "
                                    "-f lavfi -i sine=r=48000:d=10 -b:v 9M -minrate 9M -maxrate 9M -bufsize 3M "
                                    "-x264-params nal-hrd=cbr -g 30 -preset veryfast -pix_fmt yuv420p ";
        if (std::system((command + recording.string()).c_str()) != 0) {
            std::abort();
        }
    }
    const fs::path file = fs::absolute("slow-disk/clip" + std::to_string(number) + ".mp4");
    std::error_code exists;
    fs::create_hard_link(recording, file, exists);
    return FromNative(file.string());
}

template<class Clip>
void AddClip(CTimeObject& track, const CString& file, int firstSecond, int start, CRenderEngine* engine) {
    constexpr int Length = 2;
    auto* const clip = new Clip;
    track.AddChild(clip);
    clip->SetFileName(file);
    clip->RefreshFromFile(engine);
    clip->SetMediaRange({CTPos(Seconds(firstSecond)), CTPos(Seconds(firstSecond + Length))}, true);
    clip->SetRange(clip->GetMediaRange(false));
    clip->SetTimeMap({1, CTPos(Seconds(start - firstSecond)).GetSamples()});
}

CString GetFilm() {
    const CString path = FromNative(fs::absolute("many-clips.ksf").string());
    const std::unique_ptr<Film> film = CreateFilm();
    const FilmScope scope(film.get());
    CRenderEngine* const engine = GetOpenDocument()->GetRenderEngine();
    for (int clip = 0; clip < FileCount * ClipsOfEach; ++clip) {
        const CString file = GetFile(clip % FileCount);
        const int first = clip / FileCount, start = 2 * clip;
        AddClip<CVideoFileSource>(*film->timeline->GetVideoMaster()->GetChild(), file, first, start, engine);
        AddClip<CAudioFileSource>(*film->timeline->GetAudioMaster()->GetChild(), file, first, start, engine);
    }
    Report report;
    WriteFilm(*film, path, report);
    return path;
}

bool IsPictureShown() { // it has bars in all colours
    const auto window = PixelsOf(GetPreviewPane()->GetVideoWnd().m_hWnd);
    const std::lock_guard lock(window->lock);
    const PixelSurface& pixels = window->surface.pixels;
    for (int x = 0; x < pixels.width; ++x) {
        const BYTE* const pixel = pixels.At(x, pixels.height / 2);
        const auto [darkest, brightest] = std::minmax_element(pixel, pixel + 3);
        if (*brightest > *darkest + 100) {
            return true;
        }
    }
    return false;
}

void ForgetFiles() {
    GetOpenDocument()->GetRenderEngine()->FlushFormats();
    StreamScan::Release();
}

void Open(benchmark::State& state) {
    using Clock = std::chrono::steady_clock;
    static CKestravaApp* const app = [] {
        TestInput::Start();
        auto* const started = new CKestravaApp;
        started->InitInstance();
        return started;
    }();
    static const CString film = GetFilm();
    const bool isNew = state.range(0) == 0;
    for (auto _ : state) {
        ForgetFiles();
        if (isNew) {
            fs::remove_all(ToNative(IndexStore::GetFolder()));
            fs::create_directories(ToNative(IndexStore::GetFolder()));
        }
        const std::int64_t bytesBefore = CountBytesFromSlowDisk();
        const auto start = Clock::now();
        const auto getSeconds = [&] { return std::chrono::duration<double>(Clock::now() - start).count(); };
        app->OpenDocumentFile(film);
        state.counters["window"] = getSeconds();
        while (!IsPictureShown()) {
            TestInput::HandleMessages(2);
        }
        state.SetIterationTime(getSeconds());
        while (getSeconds() < 5) {
            TestInput::HandleMessages(50);
        }
        state.counters["MB"] = static_cast<double>(CountBytesFromSlowDisk() - bytesBefore) / 1e6;
        while (LateFiles::IsAnyBeingRead()) { // or the next time they would be read again
            TestInput::HandleMessages(50);
        }
        app->OpenDocumentFile({});
        TestInput::HandleMessages(500);
    }
}
BENCHMARK(Open)->ArgName("again")->Arg(0)->Arg(1)->Iterations(1)->Unit(benchmark::kMillisecond)->UseManualTime();

} // namespace
