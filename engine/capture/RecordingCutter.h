#pragma once

// Cuts recordings out of what devices deliver without end:
//
//   pictures  | | | | | | | | | | | | | | | | |
//   sound     ~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~
//   files          [ first   ][ second  ]
//
// All is cut by time, so the pictures and the sound of a file begin together, whichever arrives first, and nothing is
// lost between one file and the next. Each file has a warehouse for each stream, out of which an exporter writes it.
// A new one begins when one is full and, if wanted, with each shot.

#include "engine/capture/CaptureShotDetector.h"
#include "engine/exporting/DXWarehouse.h"
#include "engine/servers/ShotDetect.h"

#include <array>
#include <condition_variable>
#include <limits>

namespace OrvanAV {

class RecordingCutter {
public:
    enum Stream { Pictures, Sound };
    using Warehouses = std::array<Kernel::CPtr<CDXWarehouse>, 2>;

    explicit RecordingCutter(bool hasPictures, bool hasSound) : m_isThere{hasPictures, hasSound} {}

    // --- The owner ---
    bool IsRunning() const;             // every device delivers, and has done so for a moment
    bool IsSilent(Stream stream) const; // its device delivered, and does not any more
    REFERENCE_TIME GetTime() const;     // now, as the devices count it
    void SetSplitByShot(bool isSplit) { m_isSplitByShot = isSplit; }
    // Of the next file: the one that has begun because another has ended, or the one that Begin will begin. A file is
    // full before it reaches its limit of bytes; 0: never.
    Warehouses OpenFile(const CString& path, std::int64_t sizeLimit);
    std::shared_ptr<CCaptureShotDetector> GetShotDetector() const; // of the file opened last; null: it has no pictures
    bool HasNextFile() const;                                      // one has begun that is not open yet
    void DropNextFiles();                                          // after WaitForEnd: they can't be written
    void Begin(REFERENCE_TIME at);
    void End(REFERENCE_TIME at);
    void WaitForEnd();        // until all streams have come so far: not long, even if a device is dead
    int GetLostCount() const; // pictures for which there was no room: the ones before were repeated

    // --- The threads of the devices ---
    void Add(Stream stream, const CMediaSample& sample, const CMediaType& type);

private:
    static constexpr REFERENCE_TIME Never = std::numeric_limits<REFERENCE_TIME>::max();
    struct File {
        Warehouses warehouses;
        REFERENCE_TIME start = Never, end = Never;
        CString path = {};
        std::int64_t sizeLimit = 0;
        std::shared_ptr<const DecodedPicture> lastPicture = nullptr;
        std::int64_t pictureCount = 0;
        std::int64_t soundLength = 0; // samples
        std::shared_ptr<CCaptureShotDetector> shots = nullptr;
    };

    void AddFile(REFERENCE_TIME start);
    void KeepTime(Stream stream, REFERENCE_TIME end);
    REFERENCE_TIME AlignToPictures(REFERENCE_TIME time) const;
    void CutIfFull(REFERENCE_TIME now);
    void CutAtShot(REFERENCE_TIME start);
    void Store(Stream stream, const CMediaSample& sample, const CMediaType& type);
    void StoreSoundUntil(REFERENCE_TIME time);
    void StorePicture(File& file, const CMediaSample& sample);
    void AppendPicture(File& file, std::shared_ptr<const DecodedPicture> picture, REFERENCE_TIME length);
    static void StoreSound(File& file, const CMediaSample& sample, const CMediaType& type);
    void EndStream(Stream stream); // of the file that it is in
    bool HasEnded(Stream stream) const { return !m_isThere[stream] || m_current[stream] == m_files.size(); }

    const std::array<bool, 2> m_isThere;
    std::atomic<bool> m_isSplitByShot = false;
    CShotDetect m_colours;     // of the pictures' thread
    mutable std::mutex m_lock; // guards what follows
    std::condition_variable m_streamEnded;
    std::deque<File> m_files;
    std::size_t m_openCount = 0;            // of the files
    std::array<std::size_t, 2> m_current{}; // the file that each stream is in, or comes into next
    std::array<REFERENCE_TIME, 2> m_firstArrival{}, m_lastArrival{}; // by our clock; 0: none has come
    REFERENCE_TIME m_lead = 0;                                       // of the samples' time over our clock
    REFERENCE_TIME m_arrival = 0;
    REFERENCE_TIME m_picture = 0, m_pictureLength = 0; // the last one
    std::size_t m_pictureBytes = 0;
    std::deque<std::pair<CMediaSample, CMediaType>> m_waitingSound; // see Add
    REFERENCE_TIME m_soundEnd = 0;                                  // of what has not waited
    int m_lost = 0;
};

} // namespace OrvanAV
