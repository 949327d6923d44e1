// A project of 25,000 photos, opened by the running program: the longest pause of its window once it is open, while
// somebody scrolls through them and while one of them changes, and how much of a core it takes when it is left alone.
// Good are less than 0.3 s and 2 %. Files are made in build/test-homes.

#include "app/document/KestravaDoc.h"
#include "app/panes/MediaBinGallery.h"
#include "app/panes/MediaPane.h"
#include "app/program/MainWindow.h"
#include "app/shell/KestravaApp.h"
#include "engine/playback/RenderEngine.h"
#include "platform/base/Path.h"
#include "platform/windows/TestInput.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <ctime>
#include <filesystem>
#include <thread>

namespace fs = std::filesystem;

namespace {

constexpr int PhotoCount = 25'000;

std::vector<CString> GetPhotos() {
    const std::string photo = "photos/first.jpg";
    fs::create_directory("photos");
    if (!fs::exists(photo) &&
        std::system(("ffmpeg -nostdin -v error -f lavfi -i testsrc2=s=640x480 -frames:v 1 " + photo).c_str()) != 0) {
        std::abort();
    }
    std::vector<CString> paths;
    for (int number = 0; number < PhotoCount; ++number) {
        const fs::path file = fs::absolute("photos/IMG_" + std::to_string(number) + ".jpg");
        std::error_code exists;
        fs::create_hard_link(photo, file, exists);
        paths.push_back(FromNative(file.string()));
    }
    return paths;
}

class PauseMeter : public CWnd {
public:
    PauseMeter() {
        CreateEx(0, nullptr, u"", WS_POPUP, CRect(), nullptr, 0);
        SetTimer(1, 10);
    }
    ~PauseMeter() override { DestroyWindow(); }
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message == WM_TIMER) {
            const auto now = Clock::now();
            m_longest = std::max(m_longest, std::chrono::duration<double>(now - m_last).count());
            m_last = now;
        }
        return CWnd::WindowProc(message, wParam, lParam);
    }
    double GetLongest() const { return m_longest; } // in seconds

private:
    using Clock = std::chrono::steady_clock;
    Clock::time_point m_last = Clock::now();
    double m_longest = 0;
};

bool IsAnyBeingRead() {
    return std::ranges::any_of(GetMediaPane()->GetMediaBinGallery().GetFileCells(), &CFileCell::IsBeingRead);
}

void Photos(benchmark::State& state) {
    TestInput::Start();
    CKestravaApp app;
    app.InitInstance();
    CMediaBinGallery& gallery = GetMediaPane()->GetMediaBinGallery();
    const CString film = FromNative(fs::absolute("photos.ksf").string());
    gallery.AddFiles(GetPhotos());
    GetOpenDocument()->OnSaveDocument(film);
    GetOpenDocument()->SetModifiedFlag(false);
    app.OpenDocumentFile({});
    GetOpenDocument()->GetRenderEngine()->FlushFormats();
    for (auto _ : state) {
        app.OpenDocumentFile(film);
    }
    CRect place;
    gallery.GetWindowRect(&place);
    TestInput::Move(place.CenterPoint());
    {
        const PauseMeter pauses;
        for (int i = 0; i < 200; ++i) {
            TestInput::Wheel(i < 100 ? -10 : 10);
            TestInput::HandleMessages(50);
        }
        state.counters["scrolling"] = pauses.GetLongest();
    }
    {
        const PauseMeter pauses;
        while (IsAnyBeingRead()) {
            TestInput::HandleMessages(1'000);
        }
        state.counters["reading"] = pauses.GetLongest();
    }
    {
        const PauseMeter pauses;
        fs::remove("photos/IMG_0.jpg");
        TestInput::HandleMessages(10'000);
        state.counters["changing"] = pauses.GetLongest();
    }
    constexpr int Rest = 20; // seconds
    const std::clock_t before = std::clock();
    for (int i = 0; i < 10 * Rest; ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(100)); // handling messages all the time is work
        TestInput::HandleMessages();
    }
    state.counters["percent"] = 100.0 * static_cast<double>(std::clock() - before) / CLOCKS_PER_SEC / Rest;
}
BENCHMARK(Photos)->Iterations(1)->Unit(benchmark::kMillisecond);

} // namespace
