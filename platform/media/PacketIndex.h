#pragma once

// Where the pictures of a stream lie in their file, and in which order they are shown. With it a reader reaches the
// exact picture, whatever the container says of its own time stamps.
//
// Pictures are counted from 0 in the order in which they are shown. A film counts frames: at a constant rate a frame's
// number comes from the time stamp, so a lost picture does not move the later ones against the sound.

#include "platform/media/PictureTimes.h"
#include "platform/media/StreamScan.h"

#include <optional>
#include <vector>

struct AVRational;

class PacketIndex : public StreamScan {
public:
    struct Packet : PacketPlace {
        std::int32_t picture; // -1: decoded, but not shown
        bool isKey;
    };

    // The index of a picture stream (AvInput's numbers), one for all its readers. It fills on a thread of its own; the
    // calls below wait for the part they need, and give up when `stop` is set.
    static std::shared_ptr<PacketIndex> Get(const CString& path, const CFileStatus& file, int stream);
    ~PacketIndex();

    // Frames a second, or 0 for a variable rate; decided by the first pictures. 29.97 and its kin are exact inside.
    double GetFrameRate(const std::atomic<bool>& stop);
    // Of a film of 24 pictures a second that says itself how a screen of 60 fields shows them.
    bool HasPulldown(const std::atomic<bool>& stop);
    std::optional<double> GetStart(const std::atomic<bool>& stop);       // of the first picture, in the file's seconds
    double GetTime(std::int64_t picture, const std::atomic<bool>& stop); // in seconds after the first one
    std::int64_t CountPictures(const std::atomic<bool>& stop);           // reads the file to its end
    std::int64_t CountFrames(const std::atomic<bool>& stop);             // the same; at a variable rate the pictures
    double GetDuration(const std::atomic<bool>& stop);                   // the same, in seconds

    // The picture shown for a frame, or at a time after the first picture: where there is none, the one before; behind
    // the end, the last. -1 when there are no pictures at all.
    std::int64_t PictureOfFrame(std::int64_t frame, const std::atomic<bool>& stop);
    std::int64_t PictureAt(double seconds, const std::atomic<bool>& stop);

    // While the scan of a long file has not come there, who only looks need not wait: the picture that these would give
    // is most likely the last one before this time, in the stream's units. Empty: the scan has come, or nothing tells.
    std::optional<std::int64_t> GuessTimeAfterFrame(std::int64_t frame, const std::atomic<bool>& stop);
    std::optional<std::int64_t> GuessTimeAfter(double seconds, const std::atomic<bool>& stop);

    // Has a scan found since the last call that such a guess may have been wrong? The clock of its file begins anew.
    static bool TakeMisjudged();

    // Packets count from 0 in the order of the file.
    bool GetPacket(std::int64_t packet, Packet& result, const std::atomic<bool>& stop); // false behind the last
    // Where decoding must begin to show the picture: the last key packet that is not shown after it, or the first one.
    std::int64_t FindStart(std::int64_t picture, const std::atomic<bool>& stop); // -1: none

private:
    using Picture = PictureTimes::Picture;

    explicit PacketIndex(const IndexName& name) : StreamScan(name, AvInput::ForPictures) { Start(); }
    void Scan(AvInput& input, AVStream& stream) override;
    void Serialize(CArchive& archive) override;
    void Clear() override;
    void OnClockBeginsAnew();
    bool AreKeysInTable(const AvInput& input, const AVStream& stream) const;
    void Add(const AVPacket& packet, const PacketPlace& place, bool isShown);
    void Place(const std::vector<Picture>& pictures);            // the next ones in the order of showing
    void DecideRate(const AVStream& stream, std::size_t enough); // pictures
    AVRational MeasureRate() const;
    AVRational MeasurePulldown() const;
    bool FindPhase(std::int64_t units, std::int64_t seconds); // false when the pictures do not have this rate
    bool FitsRate(std::int64_t units, std::int64_t seconds, double phase) const;
    double FramePlace(const Picture& picture) const;
    double TimePlace(const Picture& picture) const;
    double GetEndInFrames() const; // at a constant rate where the last picture ends

    std::optional<std::int64_t> GuessTimeAfter(double seconds, Lock& lock, const std::atomic<bool>& stop);
    template<class PlaceOf>
    std::int64_t LastNotAfter(double place, const std::atomic<bool>& stop, PlaceOf placeOf);

    // Guarded by m_lock.
    std::vector<Packet> m_packets;   // in the order of the file
    std::vector<Picture> m_pictures; // in the order in which they are shown
    std::size_t m_placed = 0;        // so many packets, from the first on, know their picture
    bool m_isJoined = false;         // from several recordings: times in the file say nothing
    bool m_isGuessed = false;        // somebody did not wait
    bool m_rateKnown = false;
    std::int64_t m_rateUnits = 0; // so many frames in so many seconds; 0: variable
    std::int64_t m_rateSeconds = 1;
    double m_phase = 0;          // of a frame: so far the pictures stand behind the starts of their frames
    double m_secondsPerUnit = 0; // of time stamps
    double m_lastSeconds = 0;    // for so long the last picture stands; 0: the file does not say it
};
