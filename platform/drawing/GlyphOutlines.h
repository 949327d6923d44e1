#pragma once

// The one way from text to the outlines of its letters: joined, kerned and ordered as its script wants, exact at every
// size, and the same on every machine with the same fonts. Any thread may ask, once the program has its application.

#include "platform/base/String.h"
#include "platform/drawing/LtBitmap.h"
#include "platform/geometry/PolyCurve.h"

#include <span>
#include <vector>

// Some characters in one font. The height of the font, -lfHeight, is in whatever units the result shall have.
struct FontRun {
    LOGFONTW font;
    int length;
};

struct GlyphPicture { // of an emoji
    Kernel::CPtr<OrvanGDI::CLtBitmap> colours, opacities;
};

struct PlacedGlyph {
    const O2DPolyCurve* outline; // on its baseline, y down, 1000 units for the font's height; stays for ever
    const GlyphPicture* picture; // instead of the outline, or null
    double scale;                // of the outline
    O2DDblPoint place;           // of its origin; 0 is the left end of the baseline
    double advance;              // the room that its characters take, with the first of their glyphs; else 0
    int firstCharacter;
    int characterCount; // several when they are joined in one letter
    bool rightToLeft;
    O2DDblRect box; // of outline or picture, in the units of the outline

    O2DLtGeneral GetTransform() const { return {scale, 0, place.x, 0, scale, place.y}; } // of the outline
};

// The outlines of glyphs in their places. Fill them by winding: letters overlap.
O2DPolyCurve GetOutline(std::span<const PlacedGlyph> glyphs);
O2DDblRect GetBBox(std::span<const PlacedGlyph> glyphs); // of that, but fast; empty for spaces

// Places the glyphs of a line, from left to right. Characters without a run have none.
void ShapeLine(const CString& text, std::span<const FontRun> runs, std::vector<PlacedGlyph>& glyphs);

// All letters of a line in one font, from the baseline's left end, y down.
std::vector<PlacedGlyph> ShapeLine(const CString& text, const LOGFONTW& font);
O2DPolyCurve GetTextOutline(const CString& text, const LOGFONTW& font);

// So many characters may stand before the end of a line: after a space, and between any two of a script without spaces.
// The last is the whole text.
std::vector<int> FindLineBreaks(const CString& text);

// In the units of the font's height.
struct FontMetrics {
    double ascent, descent, leading; // the height of a line is their sum
    double underlinePlace;           // its middle, below the baseline
    double underlineThickness;
};
FontMetrics GetFontMetrics(const LOGFONTW& font);
