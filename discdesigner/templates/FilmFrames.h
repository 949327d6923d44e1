#pragma once

#include "platform/drawing/LtBitmap.h"
#include "platform/media/VideoReader.h"

#include <atomic>
#include <mutex>

// The film that moves behind a menu, for drawing one moment of it after the other. Any thread may ask, and waits for
// others.
class FilmFrames {
public:
    // What is seen after that time; the film begins again when it ends. Null when there is no such film.
    Kernel::CPtr<OrvanGDI::CLtBitmap> GetFrame(const CString& path, double seconds);
    bool HasReadErrors() const { return m_hasReadErrors; } // its drive did not give the last one

private:
    bool Open(const CString& path);

    std::mutex m_lock;
    CString m_path;
    std::unique_ptr<VideoReader> m_reader; // of that one; null when it can't be read
    double m_pixelAspect = 1;
    std::atomic<bool> m_hasReadErrors = false;
};

bool IsFilm(const CString& path); // does it have pictures that move?
bool HasSound(const CString& path);
