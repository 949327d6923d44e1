#include "platform/story/Lock.h"
#include "platform/story/Story.h"
#include "platform/story/TextBoundaries.h"

namespace Story {

// --- A line --------------------------------------------------------------------------------------------------------
CLinePart::CLinePart(Fragment paragraph, double unitsPerInch)
    : m_paragraph(std::move(paragraph)), m_range{0, m_paragraph.GetLength()}, m_edges(m_paragraph.text.size() - 1) {
    std::vector<FontRun> fonts;
    for (const GlyphRun& run : m_paragraph.runs) {
        fonts.push_back({run.atts.GetLogFont(unitsPerInch), run.length});
        if (&run == &m_paragraph.runs.back() && run.length == 1 && !m_edges.empty()) {
            break; // the mark gives only an empty line its height
        }
        const FontMetrics metrics = GetFontMetrics(fonts.back().font);
        m_ascent = std::max(m_ascent, metrics.ascent);
        m_descent = std::max(m_descent, metrics.descent + metrics.leading);
    }
    ShapeLine(std::u16string_view(m_paragraph.text).substr(0, m_edges.size()), fonts, m_glyphs);
    for (const PlacedGlyph& glyph : m_glyphs) {
        if (glyph.advance == 0) {
            continue;
        }
        // Letters that are drawn as one glyph share its width.
        const double part = glyph.advance / glyph.characterCount;
        for (int i = 0; i < glyph.characterCount; ++i) {
            const double left = glyph.place.x + part * (glyph.rightToLeft ? glyph.characterCount - 1 - i : i);
            m_edges[static_cast<std::size_t>(glyph.firstCharacter + i)] = {left, left + part, glyph.rightToLeft};
        }
        m_width = std::max(m_width, glyph.place.x + glyph.advance);
    }
}

bool CLinePart::Shows(const Fragment& paragraph) const {
    return m_paragraph.text == paragraph.text &&
           std::ranges::equal(m_paragraph.runs, paragraph.runs, [](const GlyphRun& a, const GlyphRun& b) {
               return a.length == b.length && a.atts.IsSameFont(b.atts);
           });
}

void CLinePart::MoveTo(int first, const O2DDblPoint& baseline) {
    m_range.first = first;
    m_baseline = baseline;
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
    // What people see as one letter can be several characters: a caret never stands between them.
    const auto text = std::u16string_view(m_paragraph.text).substr(0, m_edges.size());
    const int before = m_range.first + GetNextLetter(text, nearest - m_range.first, -1);
    const int after = m_range.first + GetNextLetter(text, before - m_range.first, 1);
    return nearest == m_range.first || after == nearest                       ? nearest
           : std::abs(GetCaretX(before) - x) < std::abs(GetCaretX(after) - x) ? before
                                                                              : after;
}

std::optional<int> CLinePart::GetCharacter(double x) const {
    const auto hit = std::ranges::find_if(m_edges, [across = x - m_baseline.x](const Edges& edges) {
        return edges.left <= across && across < edges.right;
    });
    return hit == m_edges.end() ? std::nullopt : std::optional(m_range.first + static_cast<int>(hit - m_edges.begin()));
}

bool CLinePart::IsRightToLeft() const {
    const auto first = std::ranges::find(m_glyphs, 0, &PlacedGlyph::firstCharacter);
    return first != m_glyphs.end() && first->rightToLeft;
}

std::vector<CLinePart::Stretch> CLinePart::GetStretches(const GlyphRange& range) const {
    std::vector<Stretch> letters, joined;
    const int end = std::min<int>(range.GetEnd() - m_range.first, static_cast<int>(m_edges.size()));
    for (int i = std::max(range.first - m_range.first, 0); i < end; ++i) {
        if (const Edges& edges = m_edges[static_cast<std::size_t>(i)]; edges.left < edges.right) {
            letters.push_back({m_baseline.x + edges.left, m_baseline.x + edges.right});
        }
    }
    std::ranges::sort(letters, {}, &Stretch::left);
    for (const Stretch& letter : letters) {
        if (joined.empty() || letter.left > joined.back().right + m_ascent / 20) {
            joined.push_back(letter);
        }
        joined.back().right = std::max(joined.back().right, letter.right);
    }
    return joined;
}

CRect CLinePart::GetBBox(const GlyphRange& range) const {
    const std::vector<Stretch> stretches = GetStretches(range);
    const double left = stretches.empty() ? GetCaretX(range.first) : stretches.front().left;
    const double right = stretches.empty() ? left : stretches.back().right;
    return O2DDblRect(left, m_baseline.y - m_ascent, right, m_baseline.y + m_descent).Round();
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
    const Fragment& content = m_story.GetContent();
    const double unitsPerInch = m_story.GetRoot().GetUnit().GetUnitsPerInch();
    // Shaping letters is slow, and a key changes one line of long credits: the others are taken over.
    std::vector<CLinePart> old = std::exchange(m_lines, {});
    auto unused = old.begin();
    double width = 0;
    for (int first = 0; first < content.GetLength(); first += m_lines.back().GetRange().count) {
        const int end = static_cast<int>(content.text.find(u'\n', static_cast<std::size_t>(first))) + 1;
        Fragment paragraph = content.GetPart(first, end - first);
        const auto near = unused + std::min<std::ptrdiff_t>(old.end() - unused, 4);
        const auto same = std::find_if(unused, near, [&](const CLinePart& line) { return line.Shows(paragraph); });
        if (same == near) {
            m_lines.emplace_back(std::move(paragraph), unitsPerInch);
        } else {
            m_lines.push_back(std::move(*same));
            unused = same + 1;
        }
        width = std::max(width, m_lines.back().GetWidth());
    }
    int first = 0;
    double y = -m_lines.front().GetAscent();
    for (std::size_t i = 0; i < m_lines.size(); ++i) {
        CLinePart& line = m_lines[i];
        const double room = width - line.GetWidth();
        const int alignment = content.alignments[i];
        y += line.GetAscent();
        line.MoveTo(first, {alignment == Centre ? room / 2 : alignment == Right ? room : 0, y});
        y += line.GetDescent();
        first += line.GetRange().count;
    }
    m_composed = true;
}

void CColumn::CopyLines(const CColumn& other) {
    m_lines = other.m_lines;
    m_composed = other.m_composed;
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
