#pragma once

// An audio CD: what is on it, and its sound. The path is that of a drive ("/dev/sr0"), or of an image of a disc
// ("songs.cue"). Real drives take seconds for much of this: call it on a thread of its own, one at a time.

#include "platform/base/String.h"

#include <memory>
#include <vector>

struct AudioDrive {
    CString path;
    CString name; // to be shown
};
// Also the image that the environment names in AUDIO_DISC, for tests and for whoever has no drive.
std::vector<AudioDrive> GetAudioDrives();

class AudioDisc {
public:
    static constexpr int SampleRate = 44'100, ChannelCount = 2, SectorSamples = 588; // of 16 bits

    struct Track {
        CString title, artist; // empty where the disc does not tell
        int start, length;     // in sectors
        bool isAudio;
    };

    static std::unique_ptr<AudioDisc> Open(const CString& path); // null: there is no disc
    ~AudioDisc();
    AudioDisc(const AudioDisc&) = delete;

    bool HasChanged() const; // another one is in the drive, or none
    const std::vector<Track>& GetTracks() const { return m_tracks; }
    const CString& GetTitle() const { return m_title; }

    // Both fill all channels in turn. False: the disc cannot be read there.
    bool Read(int sector, int count, std::int16_t* samples); // as it comes, to be heard
    bool ReadCarefully(int sector, std::int16_t* samples);   // a single one, again and again until it is certain

private:
    struct Reader; // of the library
    explicit AudioDisc(std::unique_ptr<Reader> reader);

    const std::unique_ptr<Reader> m_reader;
    std::vector<Track> m_tracks;
    CString m_title;
};
