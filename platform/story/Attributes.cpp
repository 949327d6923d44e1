#include "platform/story/Attributes.h"

#include "platform/common/ArchiveHelpers.h"

namespace Story {

IMPLEMENT_DYNAMIC(CAtt, CObject)
IMPLEMENT_SERIAL(CColorRGBAtt, CAtt, 1)

bool CColorRGBAtt::operator==(const CAtt& other) const {
    const auto* const colour = dynamic_cast<const CColorRGBAtt*>(&other);
    return colour && colour->m_colour == m_colour;
}
void CColorRGBAtt::Serialize(CArchive& archive) {
    OCFF::Serialize(archive, m_colour);
}

int CGlyphAtts::Get(GlyphInt kind) const {
    return kind == GlyphInt::Size ? m_size : kind == GlyphInt::Weight ? m_weight : m_underline;
}
bool CGlyphAtts::Get(GlyphBool kind) const {
    return kind == GlyphBool::Italic ? m_italic : m_weight >= 700;
}
void CGlyphAtts::Set(GlyphInt kind, int value) {
    if (kind == GlyphInt::Size) {
        m_size = std::clamp(value, 1, LargestSize);
    } else {
        (kind == GlyphInt::Weight ? m_weight : m_underline) = value;
    }
}
void CGlyphAtts::Set(GlyphBool kind, bool value) {
    if (kind == GlyphBool::Italic) {
        m_italic = value;
    } else {
        m_weight = value ? 700 : 400;
    }
}

COLORREF CGlyphAtts::GetForeColorValue() const {
    const CAtt* const fill = Get(GlyphAtt::Fill);
    return fill ? fill->GetColour() : RGB(0, 0, 0);
}

LOGFONTW CGlyphAtts::GetLogFont(double unitsPerInch) const {
    LOGFONTW font;
    font.lfHeight = -std::max(static_cast<int>(m_size * unitsPerInch / 72000 + 0.5), 1);
    font.lfWeight = m_weight;
    font.lfItalic = m_italic;
    font.lfUnderline = m_underline != 0;
    std::copy_n(m_face.GetString(), std::min<int>(m_face.GetLength(), std::size(font.lfFaceName) - 1), font.lfFaceName);
    return font;
}

bool CGlyphAtts::IsSameFont(const CGlyphAtts& other) const {
    return m_size == other.m_size && m_weight == other.m_weight && m_underline == other.m_underline &&
           m_italic == other.m_italic && m_face == other.m_face;
}

bool operator==(const CGlyphAtts& a, const CGlyphAtts& b) {
    return a.IsSameFont(b) && std::ranges::equal(a.m_atts, b.m_atts, [](const auto& x, const auto& y) {
               return x && y ? *x == *y : x.Get() == y.Get();
           });
}

} // namespace Story
