#include "platform/story/Lock.h"
#include "platform/story/Story.h"

namespace Story {

// --- A line --------------------------------------------------------------------------------------------------------
CLinePart::CLinePart(const Fragment& paragraph, int first, double unitsPerInch)
    : m_range{first, paragraph.GetLength()}, m_edges(paragraph.text.size() - 1) {
    std::vector<FontRun> fonts;
    for (const GlyphRun& run : paragraph.runs) {
        fonts.push_back({run.atts.GetLogFont(unitsPerInch), run.length});
        const FontMetrics metrics = GetFontMetrics(fonts.back().font);
        m_ascent = std::max(m_ascent, metrics.ascent);
        m_descent = std::max(m_descent, metrics.descent + metrics.leading);
    }
    ShapeLine(std::u16string_view(paragraph.text).substr(0, m_edges.size()), fonts, m_glyphs);
    for (const PlacedGlyph& glyph : m_glyphs) {
        if (glyph.advance == 0) {
            continue;
        }
        // Letters that are joined in one share its room.
        const double part = glyph.advance / glyph.characterCount;
        for (int i = 0; i < glyph.characterCount; ++i) {
            const double left = glyph.place.x + part * (glyph.rightToLeft ? glyph.characterCount - 1 - i : i);
            m_edges[static_cast<std::size_t>(glyph.firstCharacter + i)] = {left, left + part, glyph.rightToLeft};
        }
        m_width = std::max(m_width, glyph.place.x + glyph.advance);
    }
}

double CLinePart::GetCaretX(int place) const {
    const int index = place - m_range.first;
    if (m_edges.empty()) {
        return m_baseline.x;
    }
    if (index < static_cast<int>(m_edges.size())) {
        const Edges& edges = m_edges[static_cast<std::size_t>(std::max(index, 0))];
        return m_baseline.x + (edges.rightToLeft ? edges.right : edges.left);
    }
    return m_baseline.x + (m_edges.back().rightToLeft ? m_edges.back().left : m_edges.back().right);
}

int CLinePart::GetPlace(double x) const {
    int nearest = m_range.first;
    for (int place = m_range.first + 1; place < m_range.GetEnd(); ++place) {
        if (std::abs(GetCaretX(place) - x) < std::abs(GetCaretX(nearest) - x)) {
            nearest = place;
        }
    }
    return nearest;
}

CRect CLinePart::GetBBox(const GlyphRange& range) const {
    double left = m_width, right = 0;
    for (int i = std::max(range.first - m_range.first, 0), end = range.GetEnd() - m_range.first;
         i < std::min<int>(end, static_cast<int>(m_edges.size())); ++i) {
        left = std::min(left, m_edges[static_cast<std::size_t>(i)].left);
        right = std::max(right, m_edges[static_cast<std::size_t>(i)].right);
    }
    left = std::min(left, right);
    return O2DDblRect(m_baseline.x + left, m_baseline.y - m_ascent, m_baseline.x + right, m_baseline.y + m_descent)
        .Round();
}

std::vector<PlacedGlyph> CLinePart::GetGlyphs(const GlyphRange& range) const {
    std::vector<PlacedGlyph> result;
    for (PlacedGlyph glyph : m_glyphs) {
        glyph.firstCharacter += m_range.first;
        if (glyph.firstCharacter >= range.first && glyph.firstCharacter < range.GetEnd()) {
            glyph.place = glyph.place + m_baseline;
            result.push_back(glyph);
        }
    }
    return result;
}

// --- A column ------------------------------------------------------------------------------------------------------
ULONG CColumn::AddRef() const {
    return m_story.AddRef();
}
ULONG CColumn::Release() const {
    return m_story.Release();
}

void CColumn::Compose(bool) {
    const CSingleLock lock(&GetLock(), true);
    if (m_composed) {
        return;
    }
    m_lines.clear();
    const Fragment& content = m_story.GetContent();
    const double unitsPerInch = m_story.GetRoot().GetUnit().GetUnitsPerInch();
    double width = 0, y = 0;
    for (int first = 0; first < content.GetLength();) {
        const int end = static_cast<int>(content.text.find(u'\n', static_cast<std::size_t>(first))) + 1;
        CLinePart line(content.GetPart(first, end - first), first, unitsPerInch);
        y += m_lines.empty() ? 0 : m_lines.back().GetDescent() + line.GetAscent();
        line.MoveTo({0, y});
        width = std::max(width, line.GetWidth());
        m_lines.push_back(std::move(line));
        first = end;
    }
    for (std::size_t i = 0; i < m_lines.size(); ++i) {
        const double room = width - m_lines[i].GetWidth();
        const int alignment = content.alignments[i];
        m_lines[i].MoveTo({alignment == Centre  ? room / 2
                           : alignment == Right ? room
                                                : 0,
                           m_lines[i].GetBaselinePos().y});
    }
    m_composed = true;
}

const CLinePart& CColumn::GetLine(int place) const {
    for (const CLinePart& line : m_lines) {
        if (place < line.GetRange().GetEnd()) {
            return line;
        }
    }
    return m_lines.back();
}

CRect CColumn::GetBBox() const {
    CRect box;
    for (const CLinePart& line : m_lines) {
        const CRect next = line.GetBBox();
        box = &line == &m_lines.front() ? next
                                        : CRect(std::min(box.left, next.left), std::min(box.top, next.top),
                                                std::max(box.right, next.right), std::max(box.bottom, next.bottom));
    }
    return box;
}

} // namespace Story
