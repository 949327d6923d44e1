#pragma once

// A connection to the sound server. That ends and begins again when the system is brought up to date, or when it
// crashes; without it there are no microphones.

#include <stop_token>

struct pa_context;
struct pa_mainloop;
struct pa_operation;

class SoundConnection {
public:
    explicit SoundConnection(std::stop_token stop = {}); // ends every wait
    ~SoundConnection();
    SoundConnection(const SoundConnection&) = delete;
    SoundConnection& operator=(const SoundConnection&) = delete;

    bool IsThere() const;
    bool WaitForNext(); // until it has ended, and another has begun. False: stopped

    // Inside this folder, for what is asked of it.
    pa_context* GetContext() const { return m_context; }
    void WaitFor(pa_operation* request); // null is ignored

private:
    bool Wait(); // for whatever comes; false: stopped

    const std::stop_token m_stop;
    pa_mainloop* const m_loop;
    pa_context* const m_context;
};
