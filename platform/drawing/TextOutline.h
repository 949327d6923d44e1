#pragma once

#include "platform/drawing/GlyphOutlines.h"
#include "platform/geometry/PolyCurve.h"

// Makes outlines of single lines of text, in the units of the font's height. The baseline is at 0 and, unlike all else
// here, y grows upwards before the transform.
class O2DTextOutline {
public:
    void SelectFont(const LOGFONTW& font) { m_font = font; }
    O2DOutline GetOutline(const CString& line, const O2DLtBase& transform) const {
        O2DOutline outline = GetTextOutline(line, m_font);
        outline.Transform(O2DLtScale(1, -1) + transform);
        return outline;
    }

private:
    LOGFONTW m_font;
};

// The outline of some letters, y down.
inline O2DOutline O2DOutlineTextScaled(const CString& text, const LOGFONTW& font) {
    return GetTextOutline(text, font);
}
