#include "engine/foundation/MediaFileStreams.h"

#include "platform/common/FileName.h"

#include <algorithm>

namespace OrvanAV {
namespace {

template<class T>
const T* At(const std::vector<Cloned<T>>& list, int index) {
    return index >= 0 && index < std::ssize(list) ? list[static_cast<std::size_t>(index)].Get() : nullptr;
}

bool HasData(const CVideoStreamInfo&) {
    return true;
}
bool HasData(const CAudioStreamInfo& sound) {
    return sound.GetSampleCount() > 0;
}

} // namespace

// --- CMediaStreamInfoArray -------------------------------------------------------------------------------------------
const CMediaStreamInfo* CMediaStreamInfoArray::GetFormat(int index) const {
    return At(m_formats, index);
}
const CVideoStreamInfo* CMediaStreamInfoArray::GetVideoFormat(int index) const {
    return dynamic_cast<const CVideoStreamInfo*>(GetFormat(index));
}
const CAudioStreamInfo* CMediaStreamInfoArray::GetAudioFormat(int index) const {
    return dynamic_cast<const CAudioStreamInfo*>(GetFormat(index));
}
void CMediaStreamInfoArray::SetFormat(int index, const CMediaStreamInfo& format) {
    m_formats.at(static_cast<std::size_t>(index)) = Cloned<CMediaStreamInfo>(format);
}

std::unique_ptr<CMediaStreamInfoArray> CVideoStreamInfoArray::Clone() const {
    return std::make_unique<CVideoStreamInfoArray>(*this);
}
std::unique_ptr<CMediaStreamInfoArray> CAudioStreamInfoArray::Clone() const {
    return std::make_unique<CAudioStreamInfoArray>(*this);
}

// --- CMediaFileStreamsInfo -------------------------------------------------------------------------------------------
CMediaFileStreamsInfo::CMediaFileStreamsInfo(const CMediaFileStreamsInfo& other) : CRefCount(), CContextCount() {
    *this = other;
}
CMediaFileStreamsInfo& CMediaFileStreamsInfo::operator=(const CMediaFileStreamsInfo& other) {
    m_streams = other.m_streams;
    m_path = other.m_path;
    m_fileStreamCount = other.m_fileStreamCount;
    m_file = other.m_file;
    return *this;
}

void CMediaFileStreamsInfo::Clear() {
    m_streams.clear();
    m_fileStreamCount = -1;
    m_path.Empty();
}

void CMediaFileStreamsInfo::SetFilePath(const CString& path) {
    if (path != m_path) {
        const CString kept = path; // may be a part of what is cleared
        Clear();
        m_path = kept;
    }
}

bool CMediaFileStreamsInfo::CacheModifiedTime(FILETIME& time) {
    FILETIME created, read, written;
    if (!OCFileName::GetFileTime(m_path, created, read, written)) {
        return false;
    }
    SetModifiedTime(written);
    time = written;
    return true;
}

void CMediaFileStreamsInfo::SetFileStreamCount(int count) {
    m_fileStreamCount = count;
    m_streams.resize(static_cast<std::size_t>(count));
}

bool CMediaFileStreamsInfo::SetStream(int index, const CMediaStreamInfoArray& stream) {
    if (index < 0 || (m_fileStreamCount >= 0 && index >= m_fileStreamCount)) {
        return false;
    }
    const auto place = static_cast<std::size_t>(index);
    m_streams.resize(std::max(m_streams.size(), place + 1));
    m_streams[place] = Cloned<CMediaStreamInfoArray>(stream);
    return true;
}

const CMediaStreamInfoArray* CMediaFileStreamsInfo::GetStream(int index) const {
    return At(m_streams, index);
}
const CVideoStreamInfoArray* CMediaFileStreamsInfo::GetVideoStream(int index) const {
    return dynamic_cast<const CVideoStreamInfoArray*>(GetStream(index));
}
const CAudioStreamInfoArray* CMediaFileStreamsInfo::GetAudioStream(int index) const {
    return dynamic_cast<const CAudioStreamInfoArray*>(GetStream(index));
}

int CMediaFileStreamsInfo::GetHeldStreamCount() const {
    return static_cast<int>(std::ranges::count_if(m_streams, [](const auto& stream) { return bool(stream); }));
}
int CMediaFileStreamsInfo::GetMaxHeldStream() const {
    int last = static_cast<int>(m_streams.size()) - 1;
    while (last >= 0 && !HasInfo(last)) {
        --last;
    }
    return last;
}

template<class Stream, class Info>
const Info* CMediaFileStreamsInfo::GetPrimary(int* index) const {
    const Info* info = nullptr;
    int i = -1;
    while (!info && HasInfo(i + 1)) {
        const auto* const stream = dynamic_cast<const Stream*>(GetStream(++i));
        info = stream ? dynamic_cast<const Info*>(stream->GetFormat(0)) : nullptr;
        info = info && HasData(*info) ? info : nullptr;
    }
    if (index) {
        *index = info ? i : -1;
    }
    return info;
}
const CVideoStreamInfo* CMediaFileStreamsInfo::GetPrimaryVideo(int* index) const {
    return GetPrimary<CVideoStreamInfoArray, CVideoStreamInfo>(index);
}
const CAudioStreamInfo* CMediaFileStreamsInfo::GetPrimaryAudio(int* index) const {
    return GetPrimary<CAudioStreamInfoArray, CAudioStreamInfo>(index);
}

bool CMediaFileStreamsInfo::IsComplete() const {
    return (GetPrimaryVideo() && GetPrimaryAudio()) ||
           (m_fileStreamCount >= 0 && GetHeldStreamCount() == m_fileStreamCount);
}

} // namespace OrvanAV
