#pragma once

// Two short films, a folder to make discs of them in, and a window that gets what the engine reports.

#include "platform/base/Messages.h"
#include "platform/base/Path.h"
#include "platform/discs/BurnEngine.h"
#include "platform/media/tests/TestMedia.h"

class DiscWork : public testing::Test, WindowProcedure {
protected:
    DiscWork() : folder(std::filesystem::absolute("discs")) {
        std::filesystem::remove_all(folder);
        std::filesystem::create_directories(folder / "scratch");
        project.label = u"Holiday";
        project.scratchFolder = Path("scratch");
        project.movies = {{MakeFilm("red"), {1.5}, {OrvanBurnAS::CDiscLink::Movie, 1}}, {MakeFilm("blue")}};
        project.first = {OrvanBurnAS::CDiscLink::Movie};
        engine.StartUp();
    }
    ~DiscWork() override {
        EXPECT_TRUE(std::filesystem::is_empty(folder / "scratch"));
        engine.ShutDown();
        RemoveWindow(window);
    }

    static CString MakeFilm(const std::string& colour) { // three seconds
        return MakeMedia(colour + ".mpg",
                         "-f lavfi -i color=" + colour +
                             ":s=720x576:r=25:d=3 -f lavfi -i sine=frequency=440:sample_rate=48000:d=3 "
                             "-target pal-dvd -aspect 4:3");
    }

    CString Path(const std::string& name) const { return FromNative((folder / name).native()); }
    void Write(const std::string& name, const std::string& text) const { std::ofstream(folder / name) << text; }
    std::string Read(const std::string& name) const {
        std::ifstream file(folder / name, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    // Empty, or why it failed.
    std::string WaitForEnd() {
        last = {};
        isStopped = false;
        for (MSG message; last.type == OrvanBurnAS::CProgressInfo::Progress;) {
            GetMessage(&message, nullptr, 0, 0);
            DispatchMessage(&message);
        }
        stopsAt = 1000;
        return last.message.ToUtf8();
    }

    const std::filesystem::path folder;
    OrvanBurnAS::CDiscProject project;
    OrvanBurnAS::CBurnEngine& engine = OrvanBurnAS::CBurnEngine::Instance();
    const HWND window = AddWindow(*this);
    int stopsAt = 1000; // percent

private:
    LRESULT WindowMessage(HWND, UINT message, WPARAM, LPARAM lParam) override {
        if (message == OrvanBurnAS::CProgressInfo::Message) {
            const int before = last.percent;
            last = *OrvanBurnAS::TakeProgress(lParam);
            EXPECT_TRUE(last.percent >= before || last.type == OrvanBurnAS::CProgressInfo::Failed);
            if (last.percent >= stopsAt && !std::exchange(isStopped, true)) {
                engine.AbortOperation();
            }
            if (isStopped && last.type == OrvanBurnAS::CProgressInfo::Done) {
                last.type = OrvanBurnAS::CProgressInfo::Progress; // now the failure must come
            }
        }
        return 0;
    }

    OrvanBurnAS::CProgressInfo last;
    bool isStopped = false;
};
