#pragma once

#include "platform/story/Attributes.h"

#include <string>

namespace Story {

struct GlyphRun { // neighbours that look the same
    int length;
    CGlyphAtts atts;
};

// A piece of text with its looks. A paragraph ends with the mark '\n', which has attributes as letters have, and
// carries the paragraph's alignment.
struct Fragment {
    std::u16string text;
    std::vector<GlyphRun> runs;  // of all characters
    std::vector<int> alignments; // of each mark

    int GetLength() const { return static_cast<int>(text.size()); }
    const CGlyphAtts& GetAtts(int place) const;
    int GetParagraph(int place) const; // how many marks stand before it

    Fragment GetPart(int first, int count) const;
    void Replace(int first, int count, const Fragment& with);
};

} // namespace Story
