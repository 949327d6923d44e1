#include "discdesigner/design/BurnDoc.h"

using namespace OrvanAV;

BurnDoc::BurnDoc(BurnInfo& info) : m_info(info) {
    SetChapterPoints(m_info.GetChapterPoints());
}

void BurnDoc::SetChapterPoints(std::vector<ChapterPoint> points) {
    m_chapterPoints = std::move(points);
    const std::vector<bool> valid =
        ChapterPoint::ValidDuration(m_chapterPoints, m_info.endTime, m_info.prefs.minChapterLength);
    m_valid.clear();
    for (std::size_t i = 0; i < valid.size(); ++i) {
        if (valid[i]) {
            m_valid.push_back(i);
        }
    }
}

int BurnDoc::GetNumChapters() const {
    return std::max(static_cast<int>(m_valid.size()) - (m_info.HasIntro() ? 1 : 0), 0);
}

const ChapterPoint* BurnDoc::GetChapterPoint(int number) const {
    const int place = number + (m_info.HasIntro() ? 1 : 0);
    const bool isThere = place >= 0 && place < static_cast<int>(m_valid.size());
    return isThere ? &m_chapterPoints[m_valid[static_cast<std::size_t>(place)]] : nullptr;
}

std::optional<int> BurnDoc::GetChapterAt(CTPos position) const {
    for (int number = GetNumChapters() - 1; position < m_info.endTime && number >= -1; --number) {
        if (const ChapterPoint* const chapter = GetChapterPoint(number); chapter && chapter->position <= position) {
            return number;
        }
    }
    return std::nullopt;
}
