#pragma once

// Reads the packets of one stream in their order, without decoding them. One thread at a time.

#include "platform/media/AvInput.h"

#include <span>

class PacketReader {
public:
    // `stop` ends every call soon, and must live as long as the reader. Null, and a reason fit to show, on failure.
    static std::unique_ptr<PacketReader> Open(const CString& path, int stream, const std::atomic<bool>& stop,
                                              CString& reason);

    bool IsDV() const; // each packet is one frame as it lies on the tape
    std::span<const BYTE>
    Read(); // the next one, valid until the call after; empty at the end, and where it cannot be read
    bool HasReadErrors() const { return m_input->HasReadErrors(); }

private:
    std::unique_ptr<AvInput> m_input;
    AVStream* m_stream = nullptr;
    std::unique_ptr<AVPacket, AvDelete> m_packet;
};
