#pragma once

// What is known about the streams of a media file. Those who read the file fill it in stream by stream, so it may be
// incomplete. Once shared it is not changed.

#include "engine/foundation/ContextCount.h"
#include "engine/foundation/StreamInfo.h"
#include "platform/common/Cloned.h"

#include <vector>

namespace OrvanAV {

// The ways in which one stream can be read; the first is the usual one. Copies are deep.
class CMediaStreamInfoArray {
public:
    virtual ~CMediaStreamInfoArray() = default;
    virtual std::unique_ptr<CMediaStreamInfoArray> Clone() const = 0;

    int GetFormatCount() const { return static_cast<int>(m_formats.size()); }
    void SetFormatCount(int count) { m_formats.resize(static_cast<std::size_t>(count)); } // new ones are null
    void Clear() { m_formats.clear(); }

    // Null outside the list, where there is none yet, or when it is of the other kind.
    const CMediaStreamInfo* GetFormat(int index) const;
    const CVideoStreamInfo* GetVideoFormat(int index) const;
    const CAudioStreamInfo* GetAudioFormat(int index) const;

    void SetFormat(int index, const CMediaStreamInfo& format); // of one that is in the list
    void AddFormat(const CMediaStreamInfo& format) { m_formats.emplace_back(format); }

protected:
    CMediaStreamInfoArray() = default;
    CMediaStreamInfoArray(const CMediaStreamInfoArray&) = default;
    CMediaStreamInfoArray& operator=(const CMediaStreamInfoArray&) = default;

private:
    std::vector<Cloned<CMediaStreamInfo>> m_formats;
};

// The type of the list tells the kind of the stream.
class CVideoStreamInfoArray : public CMediaStreamInfoArray {
public:
    std::unique_ptr<CMediaStreamInfoArray> Clone() const override;
};
class CAudioStreamInfoArray : public CMediaStreamInfoArray {
public:
    std::unique_ptr<CMediaStreamInfoArray> Clone() const override;
};

class CMediaFileStreamsInfo : public Kernel::CRefCount, public CContextCount {
public:
    CMediaFileStreamsInfo() = default;
    CMediaFileStreamsInfo(const CMediaFileStreamsInfo& other);            // without the mark of unhandled streams
    CMediaFileStreamsInfo& operator=(const CMediaFileStreamsInfo& other); // keeps its own mark
    CMediaFileStreamsInfo* Clone() const { return new CMediaFileStreamsInfo(*this); }
    void Clear(); // all but the time and the mark

    const CString& GetFilePath() const { return m_path; }
    void SetFilePath(const CString& path); // another path drops the streams
    bool IsValid() const { return !m_path.IsEmpty(); }
    const FileVersion& GetFileVersion() const { return m_file; }
    void SetFileVersion(const FileVersion& file) { m_file = file; }
    const FILETIME& GetModifiedTime() const { return m_file.time; }
    void SetModifiedTime(const FILETIME& time) { m_file = {time, 0}; }
    bool CacheModifiedTime(FILETIME& time); // asks the file; false, and nothing changed, when that fails
    bool HasUnhandledStreams() const { return m_hasUnhandledStreams; } // that nothing here can read
    void SetUnhandledStreams(bool unhandled) { m_hasUnhandledStreams = unhandled; }
    bool HasReadErrors() const { return m_hasReadErrors; } // its drive did not give all of it: there may be more
    void SetReadErrors(bool errors) { m_hasReadErrors = errors; }

    int GetFileStreamCount() const { return m_fileStreamCount; } // -1 until they are counted
    void SetFileStreamCount(int count);

    bool SetStream(int index, const CMediaStreamInfoArray& stream); // false when the file has no such stream
    // Null when there is none, when it is not described yet, or when it is of the other kind.
    const CMediaStreamInfoArray* GetStream(int index) const;
    const CVideoStreamInfoArray* GetVideoStream(int index) const;
    const CAudioStreamInfoArray* GetAudioStream(int index) const;
    bool HasInfo(int index) const { return GetStream(index) != nullptr; }
    int GetHeldStreamCount() const;
    int GetMaxHeldStream() const; // -1 when there is none

    // The first stream of its kind, and its number (or -1). Null also when a stream before it is not described yet.
    // Sounds that are only announced, as television does, are passed over.
    const CVideoStreamInfo* GetPrimaryVideo(int* index = nullptr) const;
    const CAudioStreamInfo* GetPrimaryAudio(int* index = nullptr) const;
    bool IsComplete() const; // nothing more can change the first streams of both kinds

private:
    template<class Stream, class Info>
    const Info* GetPrimary(int* index) const;

    std::vector<Cloned<CMediaStreamInfoArray>> m_streams; // by their number in the file
    CString m_path;
    int m_fileStreamCount = -1;
    FileVersion m_file;
    bool m_hasUnhandledStreams = false;
    bool m_hasReadErrors = false;
};

} // namespace OrvanAV
