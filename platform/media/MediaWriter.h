#pragma once

// Writes a film to a file: pictures and sound are encoded as they come, and laid beside each other.
//
// The file appears under its name when it is finished. Until then, and for ever if it never is, the old one stays.

#include "platform/base/String.h"
#include "platform/media/DecodedPicture.h"

#include <string>
#include <vector>

struct PictureEncoding {
    enum class Fields { None, TopFirst, BottomFirst };
    using Option = std::pair<std::string, std::string>;

    std::string encoder; // the media library's name for it
    CSize size;
    double frameRate = 25;
    double pixelAspect = 1;
    Fields fields = Fields::None;
    int bitRate = 0;       // a second; 0: the quality decides
    double quality = 0.75; // from 0 to 1
    int maxBitRate = 0;
    int bufferBits = 0;       // that a player keeps ahead
    int keyFrameDistance = 0; // 0: as the encoder likes it
    int betweenFrames = -1;   // of two others; -1: as the encoder likes it
    std::vector<Option> options = {};
};

struct SoundEncoding {
    std::string encoder;
    int sampleRate = 48'000;
    int channelCount = 2;
    int bitRate = 0;
};

// One thread at a time uses a writer.
class MediaWriter {
public:
    // The container has the media library's name too. Either stream may be null. Null, and a reason fit to show, when
    // the file cannot be written or an encoder refuses its settings.
    static std::unique_ptr<MediaWriter> Create(const CString& path, const std::string& container,
                                               const PictureEncoding* pictures, const SoundEncoding* sound,
                                               CString& reason);
    ~MediaWriter();

    // Of all pictures. Without a size when there is no such encoder.
    static PictureFormat GetPictureFormat(const PictureEncoding& encoding);

    // The next ones. False: no more can be written, and GetReason says why.
    bool WritePicture(const DecodedPicture& picture);
    bool WriteSound(const std::int16_t* samples, int count); // of all channels, interleaved
    bool Finish();

    const CString& GetReason() const { return m_reason; }

private:
    class Output;
    class Stream;
    class PictureStream;
    class SoundStream;

    MediaWriter();
    bool Open(const CString& path, const std::string& container, const PictureEncoding* pictures,
              const SoundEncoding* sound);
    bool Refuse(int error); // keeps the first reason; false

    std::unique_ptr<Output> m_output;
    std::unique_ptr<PictureStream> m_pictures;
    std::unique_ptr<SoundStream> m_sound;
    CString m_reason;
};
