#pragma once

// Who reads first. A slow drive gives each reader only its share, so others pause while one reads that somebody waits
// for. Where a drive is fast, nobody notices. Any thread may call it.

#include <atomic>
#include <chrono>

class ReadingOrder {
public:
    enum Rank {
        NobodyWaits = -2, // for an index, say. Of these one reads at a time
        NotInSight = -1,  // but somebody may scroll there
        Usual = 0,        // whoever says nothing
        Film = 1,
        PictureAlone = 2 // that somebody has just asked for
    };

    // Of what this thread reads from now on. It may change meanwhile.
    explicit ReadingOrder(const std::atomic<int>& rank);
    ~ReadingOrder();
    ReadingOrder(const ReadingOrder&) = delete;
    ReadingOrder& operator=(const ReadingOrder&) = delete;
    static int GetRank();

    // Around each piece that is read. It waits for its turn, but not long: the others may go on for hours.
    class Turn {
    public:
        explicit Turn(const std::atomic<bool>& stop);
        ~Turn();
        Turn(const Turn&) = delete;
        Turn& operator=(const Turn&) = delete;

    private:
        const int m_rank;
        bool m_isOwn; // or else it could not wait any longer
        std::chrono::steady_clock::time_point m_begin;
    };

private:
    const std::atomic<int>* const m_outer;
};
