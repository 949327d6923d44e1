#pragma once

// Shows and tells what a stream holds while it comes, on a thread of its own. Who feeds it never waits: what cannot be
// decoded in time is neither seen nor heard.

#include "platform/media/DecodedPicture.h"

#include <condition_variable>
#include <functional>
#include <mutex>
#include <span>
#include <thread>
#include <vector>

struct AVFormatContext;

class StreamPreview {
public:
    enum Kind { DvFrames, TransportStream };
    // Gets the sound, as pairs of left and right, on the preview's thread.
    using Listener = std::function<void(std::span<const std::int16_t> pairs, int sampleRate)>;

    explicit StreamPreview(Kind kind, Listener listener = {});
    ~StreamPreview();
    StreamPreview(const StreamPreview&) = delete;

    void Feed(std::span<const BYTE> data);                                  // any thread
    std::shared_ptr<const DecodedPicture> TakePicture(double& pixelAspect); // null: none since the last call

private:
    struct Decoder;
    void Decode();
    void Decode(AVFormatContext* stream);                        // until it ends, or is too damaged
    static int Read(void* self, unsigned char* data, int count); // for the media library
    int Take(std::span<BYTE> data);

    const Kind m_kind;
    const Listener m_listener;

    std::mutex m_lock; // guards what follows
    std::condition_variable m_hasData;
    std::vector<BYTE> m_waiting;
    std::size_t m_taken = 0; // of it
    bool m_isEnding = false;
    std::shared_ptr<const DecodedPicture> m_picture;
    double m_pixelAspect = 1;

    std::thread m_thread;
};
