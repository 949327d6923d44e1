#pragma once

// Inside this folder: pictures of a long file to which its index has not come yet, found by their times as players find
// them. At a steady rate they are the right ones. Whoever keeps a picture waits for the index.

#include "platform/media/AvInput.h"
#include "platform/media/DecodedPicture.h"

#include <optional>

class PicturesByTime {
public:
    // All of them are the reader's, who uses them for nothing else meanwhile.
    PicturesByTime(AvInput& input, const AVStream& stream, AVCodecContext& decoder);

    // The last picture before this time, in the stream's units. Who goes on from there need not seek again.
    // NothingThere: it can't be found so.
    MediaResult Read(std::int64_t before, std::shared_ptr<const DecodedPicture>& result);

private:
    struct Timed {
        std::int64_t time = 0;
        std::shared_ptr<const DecodedPicture> picture;
    };
    MediaResult FindKey(std::int64_t from, std::int64_t before);
    MediaResult DecodeTo(std::int64_t before);
    MediaResult DecodeNext(Timed& next);

    AvInput& m_input;
    const AVStream& m_stream;
    AVCodecContext& m_decoder;
    const std::unique_ptr<AVPacket, AvDelete> m_packet;
    bool m_packetWaits = false;          // it is the key that was found
    std::optional<Timed> m_last, m_next; // that came out; the next one is not before what was asked for
};
