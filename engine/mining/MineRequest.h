#pragma once

// What the mine is asked for: the streams of a file, a frame, a stretch of sound.

#include "engine/foundation/StreamInfo.h"
#include "engine/foundation/TimeRange.h"
#include "platform/kernel/RefCount.h"

#include <map>

namespace OrvanAV {

// What a request may be answered with, beside 0 and the system's own codes.
inline constexpr HRESULT MineResult_Guessed = 1; // most likely it is right; for the moment, not to be kept
inline constexpr HRESULT MineResult_Revoked = MakeResult(0x80040004);
inline constexpr HRESULT MineResult_FileChanged = MakeResult(0x80040005); // since its streams were described
inline constexpr HRESULT MineResult_NoFrame = MakeResult(0x80040006);
inline constexpr HRESULT MineResult_NoSound = MakeResult(0x80040007);    // in that range: it is silent
inline constexpr HRESULT MineResult_Unreadable = MakeResult(0x80040008); // its drive gives errors, or does not answer

// The mine keeps sound in blocks of so many bytes, counted from the start of the stream.
constexpr int AudioBlockBytes() {
    return 32'768;
}

// What a request is for. Targets are ordered, so that equal requests are answered together.
class CMineRequestTarget {
public:
    enum Type { Formats, Audio, Video };

    virtual ~CMineRequestTarget() = default;
    virtual Type GetType() const = 0;
    virtual std::unique_ptr<CMineRequestTarget> BaseClone() const = 0;

    const CString& GetFileName() const { return m_fileName; }
    int GetStream() const { return m_stream; }
    const FileVersion& GetFileVersion() const { return m_file; } // whose streams were described
    bool HasFileChanged() const;                                 // false when that is not known

    bool IsEqualStream(const CMineRequestTarget& other) const; // of the same file, whatever the position
    virtual bool IsEqualFormat(const CMineRequestTarget& other) const { return GetType() == other.GetType(); }
    unsigned int GetHash() const; // of file and stream

    friend bool operator==(const CMineRequestTarget& a, const CMineRequestTarget& b) { return a.Order(b) == 0; }
    friend bool operator<(const CMineRequestTarget& a, const CMineRequestTarget& b) { return a.Order(b) < 0; }

protected:
    CMineRequestTarget(const CString& fileName, int stream, const FileVersion& file)
        : m_fileName(fileName), m_stream(stream), m_file(file) {}
    CMineRequestTarget(const CMineRequestTarget&) = default;
    CMineRequestTarget& operator=(const CMineRequestTarget&) = default;
    // Negative, 0 or positive, as this one comes before, with or after another of its type.
    virtual int Compare(const CMineRequestTarget& sameType) const;

private:
    int Order(const CMineRequestTarget& other) const;

    CString m_fileName;
    int m_stream;
    FileVersion m_file;
};

// The streams of a file, as it is now.
class CFormatRequestTarget : public CMineRequestTarget {
public:
    explicit CFormatRequestTarget(const CString& fileName); // does not wait for its drive to know the time
    CFormatRequestTarget(const CString& fileName, const FileVersion& file) : CMineRequestTarget(fileName, -1, file) {}
    bool IsTimeKnown() const { return GetFileVersion().time != FILETIME() && GetFileVersion().time != Unknown; }

    Type GetType() const override { return Formats; }
    std::unique_ptr<CMineRequestTarget> BaseClone() const override {
        return std::make_unique<CFormatRequestTarget>(*this);
    }

private:
    static constexpr FILETIME Unknown{1, 0}; // not that of a missing file
};

// A range of samples, counted from the start of the stream.
class CAudioRequestTarget : public CMineRequestTarget {
public:
    CAudioRequestTarget(const CString& fileName, int stream, const CAudioStreamInfo& info, const CTRange& range)
        : CMineRequestTarget(fileName, stream, info.GetFileVersion()), m_info(info), m_range(range) {}

    Type GetType() const override { return Audio; }
    std::unique_ptr<CMineRequestTarget> BaseClone() const override {
        return std::make_unique<CAudioRequestTarget>(*this);
    }
    bool IsEqualFormat(const CMineRequestTarget& other) const override;

    const CAudioStreamInfo& GetStreamInfo() const { return m_info; }
    const CTRange& GetRange() const { return m_range; }
    void SetRange(const CTRange& range) { m_range = range; }

protected:
    int Compare(const CMineRequestTarget& sameType) const override;

private:
    CAudioStreamInfo m_info;
    CTRange m_range;
};

// A frame by its number; or, when that is negative, by its time from the start of the stream.
class CVideoRequestTarget : public CMineRequestTarget {
public:
    CVideoRequestTarget(const CString& fileName, int stream, const CVideoStreamInfo& info, int frame)
        : CMineRequestTarget(fileName, stream, info.GetFileVersion()), m_info(info), m_frame(frame) {}
    CVideoRequestTarget(const CString& fileName, int stream, const CVideoStreamInfo& info, CTPos time)
        : CMineRequestTarget(fileName, stream, info.GetFileVersion()), m_info(info), m_frame(-1), m_time(time) {}

    Type GetType() const override { return Video; }
    std::unique_ptr<CMineRequestTarget> BaseClone() const override {
        return std::make_unique<CVideoRequestTarget>(*this);
    }
    bool IsEqualFormat(const CMineRequestTarget& other) const override;

    const CVideoStreamInfo& GetStreamInfo() const { return m_info; }
    int GetFrame() const { return m_frame; }
    void SetFrame(int frame) { m_frame = frame, m_time = 0; }
    CTPos GetTime() const { return m_time; }
    bool IsRequestByTime() const { return m_frame < 0; }

protected:
    int Compare(const CMineRequestTarget& sameType) const override;

private:
    CVideoStreamInfo m_info;
    int m_frame;
    CTPos m_time;
};

// How late an answer came, in ticks. The mine tells the reader of the file, which may then leave frames out.
struct CMineFeedback {
    std::int64_t lateness = 0;
};

// Called exactly once for each request, also for one that is revoked, on any thread; it may be the one that asks,
// before the asking returns. Negative results are failures: then there is nothing to fetch.
using MineCallback = void (*)(int id, const CMineRequestTarget& target, HRESULT result, void* context,
                              CMineFeedback* feedback);

template<class Target>
struct CMineRequest {
    Target target;
    MineCallback callback;
    void* context;
    bool inOrder = false;  // the frames of the stream are asked for one after another
    std::uint32_t tag = 0; // requests with one tag are served by one reader of the file
    int priority = 0;      // as in ReadingOrder.h
};
using CFormatRequest = CMineRequest<CFormatRequestTarget>;
using CAudioRequest = CMineRequest<CAudioRequestTarget>;
using CVideoRequest = CMineRequest<CVideoRequestTarget>;

// Which frames of a stream will be wanted.
class StreamHints : public Kernel::CRefCount {
public:
    struct Hint {
        std::int64_t position; // a frame's number, or ticks
        std::uint32_t tag;
        bool forward;
    };
    void Add(std::int64_t position, std::uint32_t tag, bool forward) { m_hints.push_back({position, tag, forward}); }

private:
    std::vector<Hint> m_hints;
};

// A stream as it is decoded, without position.
class StreamKey {
public:
    explicit StreamKey(const CVideoRequestTarget& target) : m_target(target) { m_target.SetFrame(-1); }
    const CVideoRequestTarget& GetTarget() const { return m_target; }
    friend bool operator<(const StreamKey& a, const StreamKey& b) { return a.m_target < b.m_target; }

private:
    CVideoRequestTarget m_target;
};
class CHintsMap : public std::map<StreamKey, Kernel::CPtr<StreamHints>> {};

} // namespace OrvanAV
