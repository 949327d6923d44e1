#pragma once

// Hands on the pictures or the sound of a film as they lie compressed in their file, for another file. One thread at a
// time.

#include "platform/media/AvInput.h"
#include "platform/media/GraphFilter.h"

#include <limits>
#include <string_view>

class PacketCopier {
public:
    // Pictures, or samples of sound, from `first` to before `end`; of sound the nearest packets. What would lie before
    // the stream is missing, and the rest comes later. Null when pictures cannot be taken out alone: they lean on
    // others of their group, or are to be shown mirrored. The same when no file could hold the packets, and when the
    // stream is of another codec than the one that is named, if any, as the media library names it.
    // Waits until the file has been read through once. `stop` ends every call soon, and must live as long as the
    // copier.
    static std::unique_ptr<PacketCopier> Open(const CString& path, int stream, std::int64_t first, std::int64_t end,
                                              const std::atomic<bool>& stop, std::string_view codec = {});
    virtual ~PacketCopier() = default;

    int GetChannelCount() const;                       // all that are in the file
    virtual double GetBitRate() const = 0;             // on average
    virtual bool HasPulldown() const { return false; } // see PacketIndex
    virtual bool SuitsDiscs() const { return true; }   // players could read it in time, and jump within it
    const AVCodecContext& GetCodec() const { return *m_codec; }
    MediaResult Fill(CMediaSample& sample); // its packet, valid until the call after; NothingThere at the end
    bool MayEndHere() const; // pictures do not come in the order in which they are shown: none is missing in between

protected:
    explicit PacketCopier(const std::atomic<bool>& stop) : m_stop(stop) {}

    virtual bool Prepare(std::int64_t first, std::int64_t end) = 0;
    virtual bool SetTimes(std::int64_t packet, AVPacket& data) = 0; // those in the new file; false: it is not shown
    bool Find(const PacketPlace& place);                            // and reads it. False when it is not there
    bool Rewind();                                                  // and forgets what Find has read

    const std::atomic<bool>& m_stop;
    std::unique_ptr<AvInput> m_input;
    AVStream* m_stream = nullptr;
    std::unique_ptr<AVCodecContext, AvDelete> m_codec; // never opened: it only describes the stream
    std::unique_ptr<AVPacket, AvDelete> m_packet;
    std::int64_t m_next = 0, m_end = 0; // packets

private:
    bool m_isRead = false; // the next packet, already
    // Of what was handed on, in the new file: from the first that is shown until the last one ends, and how much it is.
    std::int64_t m_shownFrom = std::numeric_limits<std::int64_t>::max(), m_shownUntil = 0, m_shown = 0;
};
