#include "platform/story/Visitors.h"

namespace Story {

void CVisitorLayout::VisitStory(CStory& story) {
    VisitColumn(*story.GetFirstLayout()->GetColumn());
}

void CVisitorLayout::VisitColumn(CColumn& column) {
    column.Compose();
    m_story = &column.GetStory();
    for (const CLinePart& line : column.GetLines()) {
        VisitLine(line, line.GetRange());
    }
}

void CVisitorLayout::VisitLine(const CLinePart& line, const GlyphRange& range) {
    int start = 0;
    for (const GlyphRun& run : m_story->GetContent().runs) {
        const int first = std::max(start, range.first), end = std::min(start + run.length, range.GetEnd());
        if (first < end) {
            VisitRun(line, {first, end - first}, run.atts);
        }
        start += run.length;
    }
}

void CVisitorLayout::VisitSelection(CSelection& selection) {
    CColumn& column = *selection.GetLayout().GetColumn();
    column.Compose();
    m_story = &column.GetStory();
    for (const CLinePart& line : column.GetLines()) {
        const int first = std::max(line.GetRange().first, selection.GetFirst());
        const int end = std::min(line.GetRange().GetEnd(), selection.GetFirst() + selection.GetCount());
        if (first < end) {
            VisitLine(line, {first, end - first});
        }
    }
}

bool CVRenderer::IsSelected(int place) const {
    return m_selection && place >= m_selection->GetFirst() && place < m_selection->GetFirst() + m_selection->GetCount();
}

void CVRenderer::VisitLine(const CLinePart& line, const GlyphRange& range) {
    int first = range.first;
    while (first < range.GetEnd()) {
        int end = first + 1;
        while (end < range.GetEnd() && IsSelected(end) == IsSelected(first)) {
            ++end;
        }
        CVisitorLayout::VisitLine(line, {first, end - first});
        first = end;
    }
}

} // namespace Story
