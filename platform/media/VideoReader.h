#pragma once

// Reads any picture of a stream, exactly. One thread at a time uses a reader.

#include "platform/media/AvInput.h"
#include "platform/media/DecodedPicture.h"
#include "platform/media/MediaResult.h"
#include "platform/media/PacketIndex.h"
#include "platform/media/PictureMemory.h"
#include "platform/media/PicturesByTime.h"
#include "platform/media/UnpackedPictures.h"

#include <deque>
#include <optional>

class VideoReader {
public:
    // `stop` ends every call soon, and must live as long as the reader. Null, and a reason fit to show, on failure.
    static std::unique_ptr<VideoReader> Open(const CString& path, int stream, const std::atomic<bool>& stop,
                                             CString& reason, int threads = 4, PictureMemory memory = nullptr);
    ~VideoReader();

    PacketIndex& GetIndex() const { return *m_index; }

    // By the index's numbers of pictures. Who steps backwards waits only for the first step.
    MediaResult Read(std::int64_t picture, std::shared_ptr<const DecodedPicture>& result);

    // The last picture before a time, for who only looks: see PacketIndex::GuessTimeAfter. NothingThere: wait for it.
    MediaResult ReadByTime(std::int64_t before, std::shared_ptr<const DecodedPicture>& result);

    // Call it while nobody asks for a picture: decodes one more of those that a person who steps backwards will want
    // next. False when there is nothing to do.
    bool ReadAhead();

    std::size_t GetMemory() const; // bytes, roughly

private:
    struct Kept {
        std::int64_t picture;
        std::shared_ptr<const DecodedPicture> decoded;
    };

    VideoReader(const std::atomic<bool>& stop, PictureMemory memory) : m_stop(stop), m_memory{memory} {}
    bool OpenDecoder(int threads, CString& reason);
    int SendToDecoder(const AVPacket* packet); // null: the end
    int ReceiveFromDecoder(Kept& next);        // 0, or the library's error
    MediaResult Seek(std::int64_t packet);
    bool IsAhead(std::int64_t start, std::int64_t picture) const;
    MediaResult Approach(std::int64_t picture, std::int64_t firstNeeded);
    MediaResult DecodeTo(std::int64_t picture, std::int64_t keepFrom);
    std::int64_t MeasureRenewal(std::int64_t firstDecoded);
    bool StartEarlier(std::int64_t picture); // false: there is nothing before
    MediaResult DecodeNext(Kept& next);      // NothingThere: the end
    bool SendPacket();
    std::size_t GetPictureBytes() const;
    std::int64_t GetReach() const;
    bool BeginReadingAhead();
    void Keep(Kept decoded);
    const Kept* Find(std::int64_t picture) const;
    const Kept* LastBefore(std::int64_t picture) const;

    const std::atomic<bool>& m_stop;
    std::shared_ptr<PacketIndex> m_index;
    std::unique_ptr<AvInput> m_input;
    AVStream* m_stream = nullptr;
    bool m_isMirrored = false;
    std::optional<UnpackedPictures> m_packets;
    PictureSource m_memory;
    std::unique_ptr<AVCodecContext, AvDelete> m_decoder; // only describes the pictures when there is another:
    std::unique_ptr<PacketDecoder> m_otherDecoder;
    std::unique_ptr<AVPacket, AvDelete> m_packet;
    bool m_packetWaits = false;    // m_packet was found by seeking and is not sent yet
    std::int64_t m_nextPacket = 0; // its number, or that of the next one in the file
    std::int64_t m_start = -1;     // the packet that decoding began with; -1: it has to seek
    std::int64_t m_startPicture = 0;
    std::int64_t m_renewal = 0;  // so many pictures from there on are missing or not right yet
    std::int64_t m_decoded = -1; // the last picture that came out since
    std::int64_t m_firstNeeded = 0;
    std::int64_t m_leftOutBefore = -1; // since then: pictures before this one may be missing
    bool m_draining = false;
    MediaResult m_end = MediaResult::NothingThere; // why: at the end of the file, or where it is Unreadable
    std::int64_t m_firstShown = 0;                 // a recording may begin with pictures that need others from before
    struct {
        std::int64_t first = 0, end = 0, before = 0; // the last picture that comes before them
    } m_lost;                                        // none comes there, as at the end of a copy that broke off

    std::optional<PicturesByTime> m_byTime; // while the decoder is used by it

    std::deque<Kept> m_kept; // in order
    std::int64_t m_wanted = -1;
    int m_stepsBackward = 0;
    std::int64_t m_aheadFrom = -1; // what is read ahead;
    std::int64_t m_aheadEnd = -1;  // -1: nothing
};
