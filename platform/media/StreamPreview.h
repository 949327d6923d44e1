#pragma once

// Shows a transport stream while it comes, on a thread of its own. Who feeds it never waits: what cannot be decoded in
// time is not shown.

#include "platform/media/DecodedPicture.h"

#include <condition_variable>
#include <mutex>
#include <span>
#include <thread>
#include <vector>

class StreamPreview {
public:
    StreamPreview();
    ~StreamPreview();
    StreamPreview(const StreamPreview&) = delete;

    void Feed(std::span<const BYTE> packets);                               // any thread
    std::shared_ptr<const DecodedPicture> TakePicture(double& pixelAspect); // null: none since the last call

private:
    void Decode();
    static int Read(void* self, unsigned char* data, int count); // for the media library
    int Take(std::span<BYTE> data);

    std::mutex m_lock; // guards what follows
    std::condition_variable m_hasData;
    std::vector<BYTE> m_waiting;
    bool m_isEnding = false;
    std::shared_ptr<const DecodedPicture> m_picture;
    double m_pixelAspect = 1;

    std::thread m_thread;
};
