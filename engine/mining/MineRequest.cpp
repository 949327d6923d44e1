#include "engine/mining/MineRequest.h"

#include "platform/common/KnownFiles.h"

namespace OrvanAV {

bool CMineRequestTarget::HasFileChanged() const {
    CFileStatus now;
    return m_file.time != FILETIME() && !(CFile::GetStatus(m_fileName, now) && FileVersion(now) == m_file);
}

bool CMineRequestTarget::IsEqualStream(const CMineRequestTarget& other) const {
    return m_stream == other.m_stream && m_fileName == other.m_fileName;
}

unsigned int CMineRequestTarget::GetHash() const {
    return static_cast<unsigned int>(std::hash<std::u16string_view>()(m_fileName)) ^
           static_cast<unsigned int>(m_stream);
}

int CMineRequestTarget::Order(const CMineRequestTarget& other) const {
    return GetType() != other.GetType() ? GetType() - other.GetType() : Compare(other);
}

int CMineRequestTarget::Compare(const CMineRequestTarget& other) const {
    if (m_stream != other.m_stream) {
        return m_stream < other.m_stream ? -1 : 1;
    }
    const int byTime = CompareFileTime(m_file.time, other.m_file.time);
    return byTime != 0 ? byTime : m_fileName.Compare(other.m_fileName);
}

CFormatRequestTarget::CFormatRequestTarget(const CString& fileName) : CFormatRequestTarget(fileName, {Unknown, 0}) {
    if (const std::optional<KnownFiles::Answer> answer = KnownFiles::Glance(fileName)) {
        *this = {fileName, FileVersion(answer->status)};
    }
}

bool CAudioRequestTarget::IsEqualFormat(const CMineRequestTarget& other) const {
    const auto* const audio = dynamic_cast<const CAudioRequestTarget*>(&other);
    return audio && audio->m_info == m_info;
}

int CAudioRequestTarget::Compare(const CMineRequestTarget& sameType) const {
    const auto& other = static_cast<const CAudioRequestTarget&>(sameType);
    if (const int byStream = CMineRequestTarget::Compare(other)) {
        return byStream;
    }
    const auto key = [](const CTRange& range) { return std::pair(range.GetLeft(), range.GetRight()); };
    if (key(m_range) != key(other.m_range)) {
        return key(m_range) < key(other.m_range) ? -1 : 1;
    }
    return m_info == other.m_info ? 0 : m_info < other.m_info ? -1 : 1;
}

bool CVideoRequestTarget::IsEqualFormat(const CMineRequestTarget& other) const {
    const auto* const video = dynamic_cast<const CVideoRequestTarget*>(&other);
    return video && video->m_info == m_info;
}

int CVideoRequestTarget::Compare(const CMineRequestTarget& sameType) const {
    const auto& other = static_cast<const CVideoRequestTarget&>(sameType);
    if (const int byStream = CMineRequestTarget::Compare(other)) {
        return byStream;
    }
    if (m_frame != other.m_frame) {
        return m_frame < other.m_frame ? -1 : 1;
    }
    if (m_time != other.m_time) {
        return m_time < other.m_time ? -1 : 1;
    }
    return m_info == other.m_info ? 0 : m_info < other.m_info ? -1 : 1;
}

} // namespace OrvanAV
