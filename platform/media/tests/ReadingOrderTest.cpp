#include "platform/media/ReadingOrder.h"

#include <gtest/gtest.h>
#include <thread>
#include <vector>

namespace {

using namespace std::chrono_literals;

// From a drive that needs 2 ms for each piece.
int ReadFor(std::chrono::milliseconds time, ReadingOrder::Rank rank, std::chrono::milliseconds pause = 0ms) {
    static const std::atomic<bool> goOn = false;
    const std::atomic<int> ownRank = rank;
    const ReadingOrder order(ownRank);
    const auto end = std::chrono::steady_clock::now() + time;
    int pieces = 0;
    for (; std::chrono::steady_clock::now() < end; ++pieces) {
        {
            const ReadingOrder::Turn turn(goOn);
            std::this_thread::sleep_for(2ms);
        }
        std::this_thread::sleep_for(pause);
    }
    return pieces;
}

TEST(ReadingOrder, ASlowDriveReadsFirstForWhomSomebodyWaits) {
    int besides = 0;
    std::thread other([&] { besides = ReadFor(1s, ReadingOrder::NobodyWaits); });
    const int shown = ReadFor(1s, ReadingOrder::PictureAlone);
    other.join();
    EXPECT_GT(shown, besides * 3);
    EXPECT_GT(besides, 1); // nobody waits for ever
}

TEST(ReadingOrder, AFilmThatPlaysLeavesTimeToOthers) {
    std::jthread film([] { ReadFor(1s, ReadingOrder::Film, 10ms); });
    EXPECT_GT(ReadFor(1s, ReadingOrder::Usual), 30); // one in each pause of 100 ms would be 10
}

TEST(ReadingOrder, ThoseForWhomNobodyWaitsDoNotHoldUpEachOther) {
    const int alone = ReadFor(300ms, ReadingOrder::NobodyWaits);
    std::atomic<int> together = 0;
    {
        std::vector<std::jthread> readers;
        for (int i = 0; i < 4; ++i) {
            readers.emplace_back([&] { together += ReadFor(300ms, ReadingOrder::NobodyWaits); });
        }
    }
    EXPECT_GT(together * 2, alone);
}

} // namespace
