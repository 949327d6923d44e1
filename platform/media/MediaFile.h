#pragma once

// What a media file holds, found without reading all of it.

#include "platform/base/Rect.h"
#include "platform/base/String.h"
#include "platform/media/PacketDecoder.h"

#include <atomic>
#include <string>
#include <vector>

struct MediaStreamFacts {
    bool isVideo = false;
    std::string codec;      // as the media library names it: "h264"
    std::int64_t count = 0; // frames, pictures at a variable rate, or samples
    double start = 0;       // seconds after the start of the file's earliest stream
    double duration = 0;    // seconds

    CSize size;
    double frameRate = 0;   // 0: a still picture, -1: variable; 29.97 and its kin rounded
    double pixelAspect = 1; // 0: the film does not say
    int interlacing = 0;    // 1: the top field comes first, 2: the bottom one
    int quarterTurns = 0;   // clockwise, to stand upright
    bool hasAlpha = false;

    int sampleRate = 0;
    int channelCount = 0;  // as SoundReader gives them
    int bitsPerSample = 0; // 8 or 16
};

struct MediaFileFacts {
    std::string container; // as the media library names it: "mov,mp4,m4a,3gp,3g2,mj2"
    std::vector<MediaStreamFacts> streams;
    bool hasUnreadableStreams = false; // pictures or sound that nothing here can decode
    bool hasReadErrors = false;        // its drive did not give all of it: there may be more
};

std::vector<DecoderRequest> GetDecoderRequests(const CString& path); // of all its streams of pictures and sound

// The same file gives the same facts every time. False, and a reason fit to show, when it cannot be read.
bool ReadMediaFile(const CString& path, const std::atomic<bool>& stop, MediaFileFacts& facts, CString& reason);
