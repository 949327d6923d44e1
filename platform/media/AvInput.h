#pragma once

// Inside this folder: an open media file of the system's media library, and what every reader does with one.

#include "platform/base/String.h"
#include "platform/media/InputFile.h"
#include "platform/media/JoinedClock.h"
#include "platform/media/MediaResult.h"
#include "platform/media/PacketDecoder.h"

#include <atomic>
#include <memory>
#include <string_view>
#include <vector>

struct AVCodec;
struct AVCodecContext;
struct AVFormatContext;
struct AVFrame;
struct AVPacket;
struct AVStream;

// Keeps the library's objects in unique_ptr and shared_ptr.
struct AvDelete {
    void operator()(AVFrame* frame) const;
    void operator()(AVPacket* packet) const;
    void operator()(AVCodecContext* codec) const;
};

// By which a packet is found again.
struct PacketPlace {
    std::int64_t dts;      // in the stream's units
    std::int64_t position; // in the file; of several in one block, that of the first
    std::int32_t size;

    // Of several packets in one block the library knows only the first one's position.
    PacketPlace(const AVPacket& packet, const PacketPlace* previous);
    PacketPlace() = default;
};

class AvInput {
public:
    // Only to describe a file must all be known of its pictures. For the others it opens sooner. Of a photo, describing
    // takes the beginning.
    enum Purpose { ToDescribe, ForPictures, ForSound };

    // Only real media in this one file: no play lists, which would open other files, and no addresses. While `stop` is
    // set every call gives up soon; it must live as long as the input. Null, and a reason fit to show, on failure.
    // Who needs the sound of one stream only, names it: then nothing waits for others that begin late.
    static std::unique_ptr<AvInput> Open(const CString& path, const std::atomic<bool>& stop, CString& reason,
                                         Purpose purpose = ToDescribe, int stream = AllStreams);
    ~AvInput();

    AVFormatContext* Context() const { return m_context; }

    // Pictures and sound are numbered in the file's order. Films store these numbers. Null when there is no such
    // stream.
    AVStream* FindStream(int number) const;
    int CountStreams() const;
    DecoderRequest DescribeForDecoder(const AVStream& stream) const;
    static bool HasNumber(const AVStream& stream);
    // Telephones record what a mirror would show, and note that it is to be mirrored again. VideoReader does it.
    static bool IsMirrored(const AVStream& stream);
    // The usual decoder, or one that also gives what is transparent; null: there is none.
    static const AVCodec* FindDecoder(const AVStream& stream);
    static bool HasAlphaLayer(const AVStream& stream); // beside its pictures, which do not say it themselves

    // Of its first sound. Some files go on at another rate, and the library then changes its description.
    int GetSampleRate(const AVStream& stream) const;
    bool HasTapeSound(const AVStream& stream) const; // each packet comes from a frame of DV

    // From now on only this stream's packets are read.
    void KeepOnly(const AVStream& stream);
    // The same for who reads the file once from its start to its end, and wants to know how its times go on.
    void Follow(const AVStream& stream);
    // How much of its packets is needed from now on. Who only looks where they lie does not wait for their data, which
    // are 0 then: where the container lets them be skipped. Those with a table of all packets can skip more. With
    // OwnPackets, the data of all other streams are 0.
    enum Part {
        WholePackets,
        OwnPackets,
        FirstBytes,
        FirstBytesOfKeys,
        OnlyPlaces
    }; // each is less than the one before
    void Need(Part part, const AVStream& stream);
    // Where the packets lie that are keys by the container's table; empty without one.
    std::vector<std::int64_t> GetKeysInTable(const AVStream& stream) const;
    // What the packet read last lacks to stand on the file's one clock. 0 in most containers.
    std::int64_t GetClockShift() const { return m_clock ? m_clock->GetShift() : 0; }
    // Its next one; NothingThere at the end. After Unreadable it may go on behind the bad place, but some are missing.
    MediaResult ReadPacket(AVPacket& packet, const AVStream& stream);
    // The drive has given errors since the file was opened: whatever was found out by reading it may lack something.
    bool HasReadErrors() const { return m_hasReadErrors || (m_anew && m_anew->HasReadErrors()); }

    // Goes to the packet and reads it. In some containers packets are found from a place somewhat before, which the
    // caller names: how far depends on how the stream lies between others. Ogg and Matroska have several packets at one
    // place: `inPlace` counts those before this one, and -1 leaves it to their times, which are not always the same.
    MediaResult FindPacket(AVPacket& packet, const AVStream& stream, const PacketPlace& wanted,
                           std::int64_t placeBefore, int inPlace = -1);

    bool Rewind(const AVStream& stream);                  // to the start of the file
    bool GoTo(const AVStream& stream, std::int64_t time); // or before it, as near as its container leads
    bool FindsTimes(const AVStream& stream) const;        // so that GoTo does not read all that lies before

    bool IsStopped() const { return m_stop; }

private:
    static constexpr int AllStreams = -1;

    bool OpenFile(CString& reason); // reads no more of it than its header
    bool HasPackedData();
    bool ExamineFile(std::int64_t most, CString& reason);
    bool LacksSound() const;
    bool HasLateSound();

    struct Marks {
        bool place = false, time = false;
        bool number = false; // among the packets at its place
    };
    struct Wanted {
        const PacketPlace& place;
        int inPlace;
        Marks marks;
    };
    Marks GetMarks(const AVStream& stream) const;
    static bool IsSame(const AVPacket& packet, const PacketPlace& place, int inPlace, const Wanted& wanted);

    enum class Seeking { ByTime, ByPlace };
    Seeking GetSeeking() const;
    bool IsContainer(std::string_view name) const;
    bool IsFromTable() const; // MP4 and QuickTime list all their packets
    void Examine();
    void MendTapePacket(AVPacket& packet, const AVStream& stream) const;
    bool SeekByTime(const AVStream& stream, std::int64_t time);
    bool SeekByOther(const AVStream& stream, std::int64_t time, bool onlyByPictures);
    bool StartAnew(const AVStream& stream);
    bool Seek(const AVStream& stream, const PacketPlace& wanted, std::int64_t placeBefore, int attempt);
    std::int64_t GetDelay(const AVStream& stream) const; // between decoding and showing, as far as seeking needs it
    static std::int64_t TimeBefore(const AVStream& stream, const PacketPlace& wanted, int attempt); // where it looks

    AvInput(const CString& path, const std::atomic<bool>& stop, Purpose purpose, int wanted)
        : m_path(path), m_stop(stop), m_purpose(purpose), m_wanted(wanted) {}

    const CString m_path;
    const std::atomic<bool>& m_stop;
    const Purpose m_purpose;
    const int m_wanted; // the number of the only stream that is read
    std::unique_ptr<InputFile> m_file;
    std::int64_t m_headSize = 0; // of what describes the file, before its first packet
    bool m_hasOnlyHead = false;  // of a photo
    std::optional<bool> m_hasPackedData;
    Part m_part = WholePackets;
    AVFormatContext* m_context = nullptr;
    std::vector<int> m_sampleRates; // of all streams
    bool m_hasReadErrors = false;
    bool m_isTape = false;                           // DV frames with their sound in them
    std::unique_ptr<AVPacket, AvDelete> m_tapeFrame; // the one read last, for the sound that comes from it
    std::unique_ptr<AvInput> m_anew;                 // reads in place of this one, which could not go back
    std::optional<JoinedClock> m_clock;
};

// What the library says of an error, as a text.
CString AvErrorText(int error);
