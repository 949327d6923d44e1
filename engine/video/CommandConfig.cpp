#include "engine/video/CommandConfig.h"

namespace OrvanAV::Cmd::Video {

bool CVideoConfig::IsEqual(const CConfig& other) const {
    const auto* const video = dynamic_cast<const CVideoConfig*>(&other);
    return video && video->m_rect == m_rect && video->m_format == m_format;
}

bool CVideoConfig::Contains(const CConfig& other) const {
    const auto* const video = dynamic_cast<const CVideoConfig*>(&other);
    return !video || video->m_rect.IsRectEmpty() || (m_rect | video->m_rect) == m_rect;
}

void CVideoConfig::Merge(const CConfig& other) {
    if (const auto* const video = dynamic_cast<const CVideoConfig*>(&other)) {
        m_rect |= video->m_rect;
        if (m_format != video->m_format) {
            m_format = AnyFormat;
        }
    }
}

} // namespace OrvanAV::Cmd::Video
