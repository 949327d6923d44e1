#pragma once

// A camera and a microphone, both or one of them, that run by one clock.
//
//   CaptureSource source(listener);
//   const CString refusal = source.Open({.microphone = name});
//
// From then on pictures and sound arrive until Close. Owner's thread, if nothing else is said.

#include "platform/devices/CaptureDevices.h"
#include "platform/media/GraphFilter.h"

// What becomes of the two sides of a microphone. Many are heard on one side alone.
enum class SoundSides { Both, LeftOnly, RightOnly, Mixed };

struct CaptureSettings {
    CString camera = {};       // by its name; empty: none
    CameraFormat picture = {}; // one of the camera's
    CString input = {};        // likewise, where it has several
    CString standard = {};     // likewise
    CString microphone = {};   // empty: none
    SoundSides sides = SoundSides::Both;
    int sampleRate = 48'000; // of sound in stereo, with 16 bits

    friend bool operator==(const CaptureSettings&, const CaptureSettings&) = default;
};

// Called on threads of the devices. Closing waits for a call that is under way: it returns soon, takes no lock that
// the owner may hold then, and only posts to windows.
class CaptureListener {
public:
    // They carry the times at which they were seen and heard, counted by the samples of the sound if there is any. A
    // picture that the camera lost is the one before.
    virtual void OnPicture(const CMediaSample& sample, const CMediaType& type) = 0;
    virtual void OnSound(const CMediaSample& sample, const CMediaType& type) = 0;
    // Nothing more comes. A reason fit to be shown, and what the library says, for a log.
    virtual void OnDeviceFailed(const CString& reason, const CString& details) = 0;

protected:
    ~CaptureListener() = default;
};

class CaptureSource {
public:
    explicit CaptureSource(CaptureListener& listener);
    ~CaptureSource();

    CString Open(const CaptureSettings& settings); // why it cannot, to be shown; empty: it runs
    void Close();
    bool IsOpen() const;

    int GetLostPictures() const; // since it was opened

private:
    struct Pipeline;

    CaptureListener& m_listener;
    std::unique_ptr<Pipeline> m_pipeline;
};
