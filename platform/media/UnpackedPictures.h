#pragma once

// Inside this folder: MPEG-4 films of old programs have two pictures in one packet, and a placeholder in the next. This
// gives each packet its own, since a decoder that begins in the middle would take one for another.

#include "platform/media/AvInput.h"

struct AVBSFContext;
struct AVCodecParameters;

class UnpackedPictures {
public:
    explicit UnpackedPictures(const AVStream& stream); // does nothing with the packets of other codecs
    ~UnpackedPictures();
    UnpackedPictures(const UnpackedPictures&) = delete;
    UnpackedPictures& operator=(const UnpackedPictures&) = delete;

    bool AreChanged() const { return m_filter != nullptr; }
    const AVCodecParameters& GetCodec() const; // for the decoder
    void Unpack(AVPacket& packet);             // of the stream, one after the other
    void Flush();                              // what comes next is from another place

private:
    const AVStream& m_stream;
    AVBSFContext* m_filter = nullptr;
};
