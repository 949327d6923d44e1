#pragma once

// What encoders, multiplexers and writers can be told: Query<IModuleConfig<EncoderSettings>>(filter). Codecs and
// containers have the names that the media library gives them.

#include "platform/base/String.h"
#include "platform/media/MediaTypes.h"

#include <atomic>
#include <string>
#include <vector>

struct EncoderSettings {
    enum Pass { OnlyPass, FirstPass, SecondPass }; // the filter keeps what it has learnt in the first

    std::string codec = {};
    int bitRate = 0; // a second; 0: the quality decides
    // Of pictures
    double quality = 0.75; // from 0 to 1
    int minBitRate = 0;
    int maxBitRate = 0;
    int bufferBits = 0;       // that a player keeps ahead
    int keyFrameDistance = 0; // 0: as the encoder likes it
    int betweenFrames = -1;   // of two others; -1: as the encoder likes it
    // Discs have streams of fields. A picture without them says there which of its halves is shown first.
    enum WholePictures { Alone, AmongTopFirst, AmongBottomFirst };
    WholePictures wholePictures = Alone;
    // Pictures, counted from 0, with which a player can begin: they and what follows need nothing from before.
    std::vector<std::int64_t> entries = {};
    std::string profile = {}; // empty: as the encoder likes it
    std::string level = {};
    Pass pass = OnlyPass;
};

struct MuxerSettings {
    std::string container = {};
    // For what comes uncompressed. Without a codec that is refused; "pcm" is sound as it is.
    EncoderSettings video = {}, audio = {};
    CString title = {};
    int interleaveMs = 0;     // so much of one stream lies together
    int prerollMs = 0;        // sound lies so far before its pictures
    bool hasHints = false;    // of a film, for servers that send it piece by piece
    bool isRecording = false; // what came until half a second ago is in the file, whatever happens
};

// Settings are changed before the filter is connected; the pass also between two runs.
template<class Settings>
class IModuleConfig {
public:
    Settings& GetSettings() { return m_settings; }

protected:
    explicit IModuleConfig(Settings settings) : m_settings(std::move(settings)) {}
    virtual ~IModuleConfig() = default;

    Settings m_settings;
};

// Of an encoder of sound that has a fixed list of formats.
class IAMStreamConfig {
public:
    virtual std::vector<WAVEFORMATEX> GetStreamCaps() const = 0;

protected:
    ~IAMStreamConfig() = default;
};

class IFileSinkFilter {
public:
    // A recording is written in its place, so that whatever there is of it stays. Anything else gets its name only by
    // Keep; until then, and for ever without it, the old file of that name is there. Once `stop` is signalled, nobody
    // waits long for a drive that does not answer.
    virtual void SetFileName(const CString& path, bool isRecording, HANDLE stop = nullptr) = 0;
    // Of an MP4 or QuickTime film. Players that load one from the web begin sooner when the index comes first, but many
    // disks have to write the whole file again for that.
    enum IndexPlace { FirstWhereThatIsEasy, First, FirstAndCompressed };
    virtual void SetIndexPlace(IndexPlace place) = 0;
    virtual void SetLeastRoom(ULONGLONG bytes) = 0; // its disk counts as full when it has less
    // After the graph has stopped; it waits for the disk, and says meanwhile which part of that is done. S_FALSE: it
    // was given up.
    virtual HRESULT Keep(std::atomic<double>* donePart = nullptr) = 0;
    virtual const CString& GetFileName() const = 0; // once it is kept, where it is: its folder may have been moved

protected:
    ~IFileSinkFilter() = default;
};
