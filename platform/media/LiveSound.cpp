#include "platform/media/LiveSound.h"

#include <utility>

struct LiveSound::Piece : WAVEHDR {
    Piece(std::span<const std::int16_t> pairs, int rate) : samples(pairs.begin(), pairs.end()), sampleRate(rate) {}

    int CountPairs() const { return static_cast<int>(samples.size() / 2); }

    std::vector<std::int16_t> samples;
    int sampleRate;
};

LiveSound::LiveSound() : m_thread([this](const std::stop_token& stop) { Run(stop); }) {}

LiveSound::~LiveSound() {
    m_thread.request_stop();
    m_thread.join();
}

void LiveSound::Play(std::span<const std::int16_t> pairs, int sampleRate) {
    constexpr std::size_t MostWaiting = 100; // while a sound system stands still
    const std::lock_guard lock(m_lock);
    if (!pairs.empty() && m_pieces.size() < MostWaiting) {
        m_pieces.push_back(std::make_unique<Piece>(pairs, sampleRate));
        m_hasPiece.notify_one();
    }
}

void LiveSound::Run(const std::stop_token& stop) {
    std::unique_lock lock(m_lock);
    while (m_hasPiece.wait(lock, stop, [this] { return !m_pieces.empty(); }) && !stop.stop_requested()) {
        std::unique_ptr<Piece> piece = std::move(m_pieces.front());
        m_pieces.pop_front();
        lock.unlock();
        Write(std::move(piece));
        lock.lock();
    }
    lock.unlock();
    Close();
}

void LiveSound::Write(std::unique_ptr<Piece> piece) {
    const int rate = piece->sampleRate;
    const int most = rate / 4, cushion = rate / 20;
    if (rate != m_sampleRate) {
        Close();
        Open(rate);
    }
    if (!m_device || m_ahead > most) {
        return;
    }
    if (m_ahead == 0) { // the next pieces may be a little late, and each hole would be heard
        piece->samples.insert(piece->samples.begin(), static_cast<std::size_t>(cushion) * 2, 0);
    }
    piece->lpData = piece->samples.data();
    piece->dwBufferLength = static_cast<DWORD>(piece->samples.size() * sizeof(std::int16_t));
    m_ahead += piece->CountPairs();
    if (waveOutWrite(m_device, piece.get()) == MMSYSERR_NOERROR) {
        piece.release(); // OnDone has it
    } else {
        m_ahead -= piece->CountPairs();
    }
}

void LiveSound::OnDone(HWAVEOUT, UINT message, DWORD_PTR self, WAVEHDR* header) {
    if (message == WOM_DONE) {
        const std::unique_ptr<Piece> piece(static_cast<Piece*>(header));
        reinterpret_cast<LiveSound*>(self)->m_ahead -= piece->CountPairs();
    }
}

void LiveSound::Open(int sampleRate) {
    m_sampleRate = sampleRate;
    WAVEFORMATEX format{};
    format.wFormatTag = WAVEFORMATEX::Pcm;
    format.nChannels = 2;
    format.nSamplesPerSec = static_cast<DWORD>(sampleRate);
    format.wBitsPerSample = 16;
    format.nBlockAlign = 4;
    format.nAvgBytesPerSec = format.nSamplesPerSec * format.nBlockAlign;
    if (waveOutOpen(&m_device, WAVE_MAPPER, format, OnDone, reinterpret_cast<DWORD_PTR>(this)) != MMSYSERR_NOERROR) {
        m_device = nullptr;
    }
}

void LiveSound::Close() {
    if (m_device) {
        waveOutReset(m_device);
        waveOutClose(std::exchange(m_device, nullptr));
    }
}
