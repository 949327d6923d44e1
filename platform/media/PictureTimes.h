#pragma once

// Inside this folder: when each picture of a stream is shown. Many packets say it only in part.
//
//   what the packets say                | who gives the times                 | in                      | when
//   ----------------------------------- | ----------------------------------- | ----------------------- | ----------
//   when each picture is shown          | they do                             |                         | on the way
//   only when each is decoded; pictures | these: the n-th that is shown has   | GiveTimesInOrder,       | on the way
//     of H.264 and HEVC say their order |   the n-th time                     |   GiveLaterTimesInOrder |
//   on discs, when some are shown       | the times that no other picture has | GiveNextTime            | on the way
//   the same of H.264 and HEVC there    | the pictures on both its sides      | GiveTimesBetween        | on the way
//   elsewhere some are missing          | the times that no other picture has | GiveUnusedTimes         | at the end
//   nearly all, or on discs all, are    | the order that the decoder finds    | GiveTimesOf             | at the end
//     missing                           |                                     |                         |

#include "platform/media/PictureOrder.h"

#include <set>
#include <vector>

struct AVRational;

class PictureTimes {
public:
    struct Picture {
        std::int64_t pts;
        std::int32_t packet;
    };

    PictureTimes(AvInput& input, AVStream& stream);

    // The next packet of the file, on its one clock. Not every picture is shown.
    void Add(const AVPacket& packet, bool isShown);
    // The pictures whose place is certain, since they were last taken, in the order in which they are shown.
    std::vector<Picture> Take();
    std::vector<Picture> TakeRest(); // behind the last packet
    // Nobody needs to look into the next packets to know when their pictures are shown.
    bool AreToldByPackets() const { return !m_hasOneTimeOnly || m_order.IsThatOfDecoding(); }

private:
    struct Waiting : Picture {
        std::int64_t order; // of showing, by what the picture itself says
    };
    struct ShownOrder {
        std::vector<std::int64_t> packets; // as they are shown
        int delay = 0;                     // for so many pictures the decoder waits
    };

    void MendLastTime(const AVPacket& next);
    void MendFirstTimes(std::int64_t late);
    void ShowAllBefore(std::int64_t joint);
    void GiveNextTime(const AVPacket& packet);
    std::int64_t GiveTimesBetween(std::int64_t certain);
    void GiveUnusedTimes();
    std::int64_t GiveTimesInOrder();
    std::int64_t GiveLaterTimesInOrder();
    ShownOrder DecodeOrder();
    ShownOrder SortByOrder() const;
    void GiveTimesOf(const ShownOrder& order);
    std::vector<Picture> TakeBefore(std::int64_t time);
    AVRational GetRate() const;

    AvInput& m_input;
    AVStream& m_stream;
    PictureOrder m_order;
    const bool m_isOnDisc;        // of the pictures that others are built on, only the last one waits to be shown
    const bool m_isInStream;      // whose packets come whole, and may lack their times
    int m_told = 0;               // so many packets have a time that the file itself says
    bool m_hasOneTimeOnly = true; // for each packet: that of decoding
    bool m_isOrderKnown;
    bool m_hasOnlyOrder;                                         // beside the times of decoding, which grow
    std::int64_t m_lastDts = INT64_MIN, m_dtsBefore = INT64_MIN; // unknown, as the library says it

    std::vector<Waiting> m_waiting;      // pictures whose place is not certain yet
    std::size_t m_lacking = 0;           // of these, without a time
    std::vector<std::int64_t> m_decoded; // when each packet of the file is
    std::vector<Picture> m_taken;        // all so far
    std::multiset<std::int64_t> m_free;  // times of packets at which no picture is known to be shown
    std::multiset<std::int64_t> m_used;  // by pictures, before their packet came
};
