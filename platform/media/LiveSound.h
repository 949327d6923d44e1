#pragma once

// Lets people hear what a device delivers now. Who hands it in never waits: while the loudspeaker is late or absent,
// sound is left out, so that it stays close to what is seen.

#include "platform/media/WaveOut.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <span>
#include <thread>
#include <vector>

class LiveSound {
public:
    LiveSound();
    ~LiveSound();
    LiveSound(const LiveSound&) = delete;

    void Play(std::span<const std::int16_t> pairs, int sampleRate); // left and right in turn; any thread

private:
    struct Piece;
    void Run(const std::stop_token& stop);
    void Write(std::unique_ptr<Piece> piece);
    void Open(int sampleRate);
    void Close();
    static void OnDone(HWAVEOUT device, UINT message, DWORD_PTR self, WAVEHDR* header);

    // Of its thread.
    HWAVEOUT m_device = nullptr;
    int m_sampleRate = 0;

    std::atomic<int> m_ahead = 0; // pairs that the loudspeaker still has to play

    std::mutex m_lock; // guards what follows
    std::condition_variable_any m_hasPiece;
    std::deque<std::unique_ptr<Piece>> m_pieces;

    std::jthread m_thread;
};
