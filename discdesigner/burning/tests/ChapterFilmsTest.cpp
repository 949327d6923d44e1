#include "discdesigner/burning/ChapterFilms.h"

#include "platform/base/Wait.h"

#include <gtest/gtest.h>

#include <set>

namespace {

constexpr CSize Size(64, 64);

ChapterFilms::Picture MakePicture(std::int64_t frame) { // as wide as its number
    return new OrvanGDI::CLtBitmap(static_cast<int>(frame), 1, 32);
}

TEST(ChapterFilms, HaveEveryPictureForWhoeverWaits) {
    std::mutex lock;
    std::map<std::uint32_t, std::set<std::int64_t>> read; // by each reader
    ChapterFilms films([&](std::int64_t frame, const CSize&, std::uint32_t reader) {
        const std::lock_guard guard(lock);
        read[reader].insert(frame / 1000);
        return MakePicture(frame);
    });
    for (int round = 0; round < 2; ++round) { // the menu begins again
        for (int played = 1; played < 60; ++played) {
            for (const std::int64_t first : {1000, 2000, 3000}) {
                ASSERT_EQ(films.GetFrame(first, played, Size, true)->Width(), first + played);
            }
        }
    }
    EXPECT_EQ(read.size(), 3u);
    for (const auto& [reader, chapters] : read) {
        EXPECT_EQ(chapters.size(), 1u) << reader;
    }
}

TEST(ChapterFilms, LeaveOutWhatIsLate) {
    std::atomic<bool> isHeldUp = true;
    ChapterFilms films([&](std::int64_t frame, const CSize&, std::uint32_t) {
        while (frame > 10 && isHeldUp) {
            Sleep(1);
        }
        return MakePicture(frame);
    });
    while (!films.GetFrame(0, 10, Size, false)) {
        Sleep(1);
    }
    EXPECT_EQ(films.GetFrame(0, 15, Size, false)->Width(), 10);
    isHeldUp = false;
    EXPECT_EQ(films.GetFrame(0, 15, Size, true)->Width(), 15);
}

} // namespace
