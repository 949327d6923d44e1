#include "app/document/MediaWatch.h"

#include <chrono>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <thread>

namespace {

using namespace std::chrono_literals;

FileVersion GetVersion(const CString& path) {
    CFileStatus status;
    CFile::GetStatus(path, status);
    return FileVersion(status);
}

TEST(MediaWatch, TellsOfFilesThatAreWrittenGoAndComeBack) {
    std::ofstream("watched.mp4") << "first";
    std::ofstream("other.mp4") << "stays";
    MediaWatch::Versions files{{u"watched.mp4", MediaWatch::Unread}, {u"other.mp4", GetVersion(u"other.mp4")}};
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
    files[u"watched.mp4"] = std::nullopt; // while it was copied it could not be read
    EXPECT_EQ(waitForChange(), onlyOne);
    std::filesystem::last_write_time("watched.mp4", std::filesystem::file_time_type::clock::now() + 10s);
    EXPECT_EQ(waitForChange(), onlyOne);
    const auto time = std::filesystem::last_write_time("watched.mp4");
    std::ofstream("watched.mp4") << "another, with the time of the first";
    std::filesystem::last_write_time("watched.mp4", time);
    EXPECT_EQ(waitForChange(), onlyOne);
    std::filesystem::rename("watched.mp4", "elsewhere.mp4");
    EXPECT_EQ(waitForChange(), onlyOne);
    std::filesystem::rename("elsewhere.mp4", "watched.mp4");
    EXPECT_EQ(waitForChange(), onlyOne);
}

TEST(MediaWatch, SomethingNewBesideAFolderThatIsGoneMayBeIt) {
    std::filesystem::remove_all("trips");
    std::filesystem::create_directories("trips/one");
    const std::set<CString> files{u"trips/one/a.mp4"};
    MediaWatch watch;
    EXPECT_FALSE(watch.HasNewNeighbours(files)) << "the folder is there";
    std::filesystem::rename("trips/one", "trips/two");
    for (const bool isNew : {true, true, false}) {
        EXPECT_EQ(watch.HasNewNeighbours(files), isNew);
    }
}

} // namespace
