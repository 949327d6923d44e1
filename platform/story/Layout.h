#pragma once

#include "platform/drawing/GlyphOutlines.h"
#include "platform/story/Fragment.h"
#include "platform/story/Selection.h"

namespace Story {

class CStory;

struct GlyphRange { // characters of a story
    int first, count;
    int GetEnd() const { return first + count; }
};

// One line of a column, in story units. The baseline of the first line is at y = 0.
class CLinePart {
public:
    // Lays out a paragraph. It has its mark, which draws nothing.
    CLinePart(Fragment paragraph, double unitsPerInch);
    bool Shows(const Fragment& paragraph) const; // these letters, however they are aligned

    GlyphRange GetRange() const { return m_range; } // with the mark
    O2DDblPoint GetBaselinePos() const { return m_baseline; }
    double GetWidth() const { return m_width; }
    double GetAscent() const { return m_ascent; }
    double GetDescent() const { return m_descent; }      // with the room to the next line
    void MoveTo(int first, const O2DDblPoint& baseline); // in the text and in the column

    CRect GetBBox() const { return GetBBox(m_range); }
    CRect GetBBox(const GlyphRange& range) const;                      // of some of its letters, as high as the line
    double GetCaretX(int place) const;                                 // before a character, or behind the last
    int GetPlace(double x) const;                                      // the nearest one for a caret
    std::optional<int> GetCharacter(double x) const;                   // that is drawn there
    bool IsRightToLeft() const;                                        // at its beginning
    std::vector<PlacedGlyph> GetGlyphs(const GlyphRange& range) const; // placed in the column
    // Where some of its letters lie across the column: in several places when the direction of writing changes.
    struct Stretch {
        double left, right;
    };
    std::vector<Stretch> GetStretches(const GlyphRange& range) const;

private:
    struct Edges { // of a character
        double left = 0, right = 0;
        bool rightToLeft = false;
    };

    Fragment m_paragraph;
    GlyphRange m_range;
    O2DDblPoint m_baseline;
    double m_width = 0, m_ascent = 0, m_descent = 0;
    std::vector<PlacedGlyph> m_glyphs; // from the line's left end
    std::vector<Edges> m_edges;        // of all characters but the mark
};

// A column, its layout and its selection belong to their story: who holds one of them holds the story.
class CColumn {
public:
    explicit CColumn(const CStory& story) : m_story(story) {}
    ULONG AddRef() const;
    ULONG Release() const;

    const CStory& GetStory() const { return m_story; }
    void Compose(bool all = true); // lays out what changed
    void Uncompose() { m_composed = false; }
    void CopyLines(const CColumn& other); // of an equal text
    bool IsComposed() const { return m_composed; }
    const std::vector<CLinePart>& GetLines() const { return m_lines; } // after Compose
    const CLinePart& GetLine(int place) const;                         // that holds a character
    CRect GetBBox() const; // of an empty text: as high as a line, and 0 wide

private:
    const CStory& m_story;
    bool m_composed = false;
    std::vector<CLinePart> m_lines;
};

class CLayout {
public:
    explicit CLayout(CStory& story) : m_story(story), m_column(story), m_selection(*this) {}
    ULONG AddRef() const { return m_column.AddRef(); }
    ULONG Release() const { return m_column.Release(); }

    CStory& GetStory() const { return m_story; }
    CColumn* GetColumn(int index = 0) { return index == 0 ? &m_column : nullptr; }
    const CColumn* GetColumn() const { return &m_column; }
    CSelection* GetSelection() { return &m_selection; }
    bool IsComposed() const { return m_column.IsComposed(); }

private:
    CStory& m_story;
    CColumn m_column;
    CSelection m_selection;
};

} // namespace Story
