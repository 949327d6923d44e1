#include "engine/text/TextAttributes.h"

#include "engine/text/ByValue.h"
#include "platform/common/ArchiveHelpers.h"

namespace OrvanAV {

using OrvanGDI::CFill;
using Story::CAtt;
using Story::GlyphAtt;

IMPLEMENT_DYNAMIC(CTextPlacedAtt, CAtt)
IMPLEMENT_SERIAL(CTextFillAtt, CTextPlacedAtt, 10 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(CTextTransAtt, CTextFillAtt, 10 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(CTextPenAtt, CTextPlacedAtt, 10 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(CTextEffectsAtt, CAtt, 10 | CRuntimeClass::Versionable)

bool CTextPlacedAtt::operator==(const CAtt& other) const {
    return GetRuntimeClass() == other.GetRuntimeClass() && m_rect == static_cast<const CTextPlacedAtt&>(other).m_rect;
}
void CTextPlacedAtt::Serialize(CArchive& archive) {
    std::int32_t schema = 10;
    OCFF::SerializeSchema(archive, schema);
    for (LONG* const side : {&m_rect.left, &m_rect.top, &m_rect.right, &m_rect.bottom}) {
        OCFF::Serialize(archive, *side);
    }
}

COLORREF CTextFillAtt::GetColour() const {
    if (const auto* const solid = dynamic_cast<const OrvanGDI::CFillSolid*>(GetFill())) {
        return solid->GetLastColour().GetRGB();
    }
    const auto* const gradient = dynamic_cast<const OrvanGDI::CFillGradient*>(GetFill());
    return gradient && !gradient->GetColourIntPairs().empty()
               ? gradient->GetColourIntPairs().back().GetColour().GetRGB()
               : CAtt::GetColour();
}
bool CTextFillAtt::operator==(const CAtt& other) const {
    return CTextPlacedAtt::operator==(other) && m_fill == static_cast<const CTextFillAtt&>(other).m_fill;
}
void CTextFillAtt::Serialize(CArchive& archive) {
    CTextPlacedAtt::Serialize(archive);
    SerializeByValue(archive, m_fill);
}

bool CTextPenAtt::operator==(const CAtt& other) const {
    return CTextPlacedAtt::operator==(other) && m_pen == static_cast<const CTextPenAtt&>(other).m_pen;
}
void CTextPenAtt::Serialize(CArchive& archive) {
    CTextPlacedAtt::Serialize(archive);
    m_pen.Serialize(archive);
}

bool CTextEffectsAtt::operator==(const CAtt& other) const {
    const auto* const att = dynamic_cast<const CTextEffectsAtt*>(&other);
    return att && m_effects == att->m_effects;
}
void CTextEffectsAtt::Serialize(CArchive& archive) {
    std::int32_t schema = 10;
    OCFF::SerializeSchema(archive, schema);
    m_effects.Serialize(archive);
}

namespace {

CRect GetPlace(const CTextPlacedAtt& att, const CRect& textBox) {
    return att.GetRect().IsRectEmpty() ? textBox : att.GetRect();
}

Cloned<CFill> GetPlacedFill(const Story::CAtt* any, const CRect& textBox) { // null without
    const auto* const att = dynamic_cast<const CTextFillAtt*>(any);
    if (!att || !att->GetFill()) {
        return {};
    }
    Cloned<CFill> fill(*att->GetFill());
    fill->Transform(O2DLtGeneral::FromTo(CFill::GetDefaultControlRect(), GetPlace(*att, textBox)));
    return fill;
}

} // namespace

CBrush GetTextBrush(const Story::CGlyphAtts& atts, const CRect& textBox) {
    const Cloned<CFill> fill = GetPlacedFill(atts.Get(GlyphAtt::Fill), textBox);
    CBrush brush = fill ? CBrush(*fill) : CBrush(atts.GetForeColorValue());
    if (const Cloned<CFill> transparency = GetPlacedFill(atts.Get(GlyphAtt::Transparency), textBox)) {
        brush.SetTrans(*transparency);
    }
    return brush;
}

CPen GetTextPen(const Story::CGlyphAtts& atts, const CRect& textBox) {
    const auto* const att = dynamic_cast<const CTextPenAtt*>(atts.Get(GlyphAtt::Pen));
    if (!att) {
        return {};
    }
    CPen pen = att->GetPen();
    pen.Transform(GetPlace(*att, textBox), CFill::GetDefaultControlRect());
    return pen;
}

const CLayerEffects* GetTextEffects(const Story::CGlyphAtts& atts) {
    const auto* const att = dynamic_cast<const CTextEffectsAtt*>(atts.Get(GlyphAtt::Effects));
    return att && att->GetEffects().IsAnyEnabled() ? &att->GetEffects() : nullptr;
}

} // namespace OrvanAV
