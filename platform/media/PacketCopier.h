#pragma once

// Hands on the pictures of a film as they lie compressed in their file, for another file. One thread at a time.

#include "platform/media/GraphFilter.h"
#include "platform/media/PacketIndex.h"

#include <string>

class PacketCopier {
public:
    // Pictures from `first` to before `end`. Null when they cannot be taken out alone: compressed pictures lean on
    // others of their group. `stop` ends every call soon, and must live as long as the copier.
    static std::unique_ptr<PacketCopier> Open(const CString& path, int stream, std::int64_t first, std::int64_t end,
                                              const std::atomic<bool>& stop);

    std::string GetCodecName() const; // as the media library names it
    double GetBitRate() const;        // on average
    const AVCodecContext& GetCodec() const { return *m_codec; }
    bool Fill(CMediaSample& sample); // its packet, valid until the call after; false at the end

private:
    explicit PacketCopier(const std::atomic<bool>& stop) : m_stop(stop) {}
    bool Prepare(std::int64_t first, std::int64_t end);
    std::int64_t FindBorder(std::int64_t picture); // the packet with which its group begins; -1: none can begin there

    const std::atomic<bool>& m_stop;
    std::shared_ptr<PacketIndex> m_index;
    std::unique_ptr<AvInput> m_input;
    AVStream* m_stream = nullptr;
    std::unique_ptr<AVCodecContext, AvDelete> m_codec; // never opened: it only describes the stream
    std::unique_ptr<AVPacket, AvDelete> m_packet;
    bool m_isRead = false; // the next packet, already
    std::int64_t m_firstPicture = 0;
    std::int64_t m_next = 0, m_end = 0; // packets
    std::int64_t m_count = 0;           // that were handed on
};
