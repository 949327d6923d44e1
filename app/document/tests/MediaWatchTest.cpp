#include "app/document/MediaWatch.h"

#include <chrono>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <thread>

namespace {

using namespace std::chrono_literals;

TEST(MediaWatch, TellsOfFilesThatAreWrittenGoAndComeBack) {
    const std::set<CString> files{u"watched.mp4", u"other.mp4"};
    std::ofstream("watched.mp4") << "first";
    std::ofstream("other.mp4") << "stays";
    MediaWatch watch;
    const auto waitForChange = [&] {
        std::set<CString> changed;
        for (int i = 0; i < 2'000 && changed.empty(); ++i) {
            changed = watch.Look(files);
            std::this_thread::sleep_for(5ms);
        }
        return changed;
    };
    for (int i = 0; i < 20; ++i) { // it gets to know them
        EXPECT_TRUE(watch.Look(files).empty());
        std::this_thread::sleep_for(5ms);
    }
    const std::set<CString> onlyOne{u"watched.mp4"};
    std::filesystem::last_write_time("watched.mp4", std::filesystem::file_time_type::clock::now() + 10s);
    EXPECT_EQ(waitForChange(), onlyOne);
    std::filesystem::rename("watched.mp4", "elsewhere.mp4");
    EXPECT_EQ(waitForChange(), onlyOne);
    std::filesystem::rename("elsewhere.mp4", "watched.mp4");
    EXPECT_EQ(waitForChange(), onlyOne);
}

} // namespace
