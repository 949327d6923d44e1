#pragma once

// Decoders beside those of the media library, for streams that it cannot read, or that a person wants read by another.
// Who knows them says so with SetDecoderFinder.

#include "platform/media/GraphFilter.h"

#include <functional>
#include <span>

class PacketDecoder {
public:
    virtual ~PacketDecoder() = default;

    // A compressed packet, with any number from -1 on. An empty one: no more comes, and what is left is given out.
    virtual void Send(std::span<const BYTE> packet, std::int64_t number, bool isKey) = 0;
    // The next picture, with the number of its packet as `start`, or samples of 16 bits. False: it needs a packet.
    virtual bool Receive(CMediaSample& sample) = 0;
    virtual void Flush() = 0; // what comes next is from another place
};

struct DecoderRequest {
    CString path;
    int numberOfKind = 0; // among the file's streams of pictures, or of sound
    bool isVideo = false;
    CString codec;                        // as the media library calls it, or the file
    bool isReadable = true;               // by the media library
    int sampleRate = 0, channelCount = 0; // that sound is to have
};

// Null: the library's own is to be used. It is asked on any thread, whenever a stream is opened.
using DecoderFinder = std::function<std::unique_ptr<PacketDecoder>(const DecoderRequest&)>;
void SetDecoderFinder(DecoderFinder finder);
std::unique_ptr<PacketDecoder> FindPacketDecoder(const DecoderRequest& stream);
