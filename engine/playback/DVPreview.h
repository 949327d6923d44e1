#pragma once

// The film on a camcorder, and on the television behind it. It can also be the engine's sound device: then the film
// keeps the camcorder's time.
//
// The bus asks for data thousands of times a second and never waits, so some frames are kept ready. Each gets the
// picture of the moment at which it will be seen.

#include "engine/foundation/RenderOptions.h"
#include "engine/foundation/StreamInfo.h"
#include "engine/playback/AudioDevice.h"
#include "platform/common/WorkerThread.h"
#include "platform/devices/Camcorder.h"

#include <deque>
#include <optional>

class Resampler;

namespace OrvanAV {

class CClock;
class CVideoWarehouse;
class CVideoWindowDevice;

class CDVPreview : public CAudioDevice, private OCWorkerThread {
public:
    struct Pictures {
        Kernel::CPtr<CVideoWindowDevice> window;
        Kernel::CPtr<CVideoWarehouse> warehouse; // those to come
        Kernel::CPtr<CClock> clock;              // null: the sound comes here too, and is the time
    };

    // The dvFormat of the options. Who has chosen none gets the one that suits the film.
    enum Format : int { SuitsFilm, PAL, WidePAL, NTSC, WideNTSC };

    // Null: there is no camcorder, or it refuses. What it gets is seen and heard later, as the options say.
    static Kernel::CPtr<CDVPreview> Connect(const Pictures& pictures, const CVideoStreamInfo& film,
                                            const CPreviewOptions& options);
    ~CDVPreview() override;

    bool IsThere() const { return m_isSending && m_deck->GetState() != TapeState::Unknown; }
    bool SetFilm(const CVideoStreamInfo& film); // false: the camcorder refuses. Of the owner

    // --- The sound ---
    bool Open(const CPCMFormat& format) override;
    void Close() override;
    bool IsOpen() const override { return m_isOpen; }
    bool Render(CAudioFrame* frame) override;
    void Flush() override;
    std::uint64_t GetRenderedSamples() const override;

private:
    struct Picture {
        bool isPal, isWide;
        bool isTopFirst; // the upper field comes first, which DV has the other way round
        double shape;    // of the film: its width, when it is 1 high
        friend bool operator==(const Picture&, const Picture&) = default;
    };
    struct Buffer {
        CContextPtr<CAudioFrame> frame;
        std::int64_t end; // in samples since the last flush
    };

    CDVPreview(std::unique_ptr<Camcorder> deck, const Pictures& pictures, const CPreviewOptions& options);
    void Disconnect();
    void SetPaused(bool paused) override;

    void Go() override;
    bool MakeFrame(); // false: enough are ready
    const std::vector<BYTE>& GetPicture(CTPos playback);
    std::vector<BYTE> Encode(const CVideoFrame* frame) const; // null: black
    CTPos GetNextTime() const;
    void ReleasePlayed();
    void DropReady();

    bool Feed(std::span<BYTE> data); // on the port's thread
    void TakeNext();

    const std::unique_ptr<Camcorder> m_deck;
    const Pictures m_pictures;
    const int m_delay;        // milliseconds
    const int m_chosenFormat; // a Format
    std::optional<Picture> m_format;
    bool m_isSending = false;
    std::atomic<bool> m_isOpen = false;
    std::unique_ptr<Resampler> m_resampler; // while it is open
    CEvent m_changed;

    // Of its thread.
    Kernel::CPtr<CVideoFrame> m_encoded;
    std::vector<BYTE> m_picture; // made of it

    // Of the port's thread.
    std::vector<BYTE> m_current;
    std::size_t m_place = 0; // in it
    int m_frames = 0;        // that have begun

    mutable std::mutex m_lock;             // guards what follows
    std::deque<std::vector<BYTE>> m_ready; // without sound
    int m_drops = 0;                       // how often they were dropped
    bool m_isPaused = false;
    std::deque<Buffer> m_buffers;
    std::vector<SHORT> m_sound;   // pairs that have not been sent
    std::int64_t m_sent = 0;      // samples since the last flush
    std::int64_t m_heard = 0;     // the same, less those under way
    std::deque<int> m_underWay;   // samples in each frame that has been sent and is not over yet
    std::int64_t m_heardTime = 0; // when the first of these began
};

} // namespace OrvanAV
