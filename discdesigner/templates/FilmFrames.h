#pragma once

#include "platform/drawing/LtBitmap.h"

#include <atomic>
#include <mutex>

// The film that moves behind a menu, for drawing one moment of it after the other. Any thread may ask, and waits for
// others.
class FilmFrames {
public:
    FilmFrames();
    // What is seen after that time; the film begins again when it ends. Null when there is no such film. The thread of
    // the windows waits less than a second for a silent drive, others 20.
    Kernel::CPtr<OrvanGDI::CLtBitmap> GetFrame(const CString& path, double seconds);
    bool HasReadErrors() const { return m_hasReadErrors; } // its drive did not give the last one

private:
    struct Film;

    std::mutex m_lock;
    std::shared_ptr<Film> m_film; // the last one
    std::atomic<bool> m_hasReadErrors = false;
};

bool IsFilm(const CString& path); // does it have pictures that move?
bool HasSound(const CString& path);
