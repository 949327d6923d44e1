#include "platform/story/Fragment.h"

namespace Story {

namespace {

void Append(std::vector<GlyphRun>& runs, const GlyphRun& run) {
    if (!runs.empty() && runs.back().atts == run.atts) {
        runs.back().length += run.length;
    } else if (run.length > 0) {
        runs.push_back(run);
    }
}

} // namespace

const CGlyphAtts& Fragment::GetAtts(int place) const {
    for (const GlyphRun& run : runs) {
        if (place < run.length) {
            return run.atts;
        }
        place -= run.length;
    }
    return runs.back().atts;
}

int Fragment::GetParagraph(int place) const {
    return static_cast<int>(std::count(text.begin(), text.begin() + place, u'\n'));
}

Fragment Fragment::GetPart(int first, int count) const {
    Fragment part;
    part.text = text.substr(static_cast<std::size_t>(first), static_cast<std::size_t>(count));
    int start = 0;
    for (const GlyphRun& run : runs) {
        const int begin = std::max(start, first), end = std::min(start + run.length, first + count);
        if (begin < end) {
            part.runs.push_back({end - begin, run.atts});
        }
        start += run.length;
    }
    part.alignments.assign(alignments.begin() + GetParagraph(first), alignments.begin() + GetParagraph(first + count));
    return part;
}

void Fragment::Replace(int first, int count, const Fragment& with) {
    const Fragment before = GetPart(0, first), after = GetPart(first + count, GetLength() - first - count);
    *this = {};
    for (const Fragment* part : {&before, &with, &after}) {
        text += part->text;
        for (const GlyphRun& run : part->runs) {
            Append(runs, run);
        }
        alignments.insert(alignments.end(), part->alignments.begin(), part->alignments.end());
    }
}

} // namespace Story
