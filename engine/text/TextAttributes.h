#pragma once

// What letters are painted with, beside their font. Letters without them are black and opaque, with no line and no
// effects. An attribute is made with its value and never changed.

#include "engine/text/BrushPen.h"
#include "platform/raster/LayerEffects.h"
#include "platform/story/Attributes.h"

namespace OrvanAV {

// Keeps its gradients as they were chosen, on the fills' default rectangle, so that they can be shown and chosen again.
// When drawn they are stretched over a rectangle of the text: in story units, or empty for the whole text.
class CTextPlacedAtt : public Story::CAtt {
    DECLARE_DYNAMIC(CTextPlacedAtt)
public:
    const CRect& GetRect() const { return m_rect; }
    bool operator==(const CAtt& other) const override;
    void Serialize(CArchive& archive) override;

protected:
    explicit CTextPlacedAtt(const CRect& rect = {}) : m_rect(rect) {}

private:
    CRect m_rect;
};

class CTextFillAtt : public CTextPlacedAtt {
    DECLARE_SERIAL(CTextFillAtt)
public:
    CTextFillAtt() = default;
    CTextFillAtt(const OrvanGDI::CFill& fill, const CRect& rect) : CTextPlacedAtt(rect), m_fill(fill) {}

    const OrvanGDI::CFill* GetFill() const { return m_fill.Get(); } // may be null
    COLORREF GetColour() const override;                            // of a gradient, its last one
    bool operator==(const CAtt& other) const override;
    void Serialize(CArchive& archive) override;

private:
    Cloned<OrvanGDI::CFill> m_fill;
};

class CTextTransAtt : public CTextFillAtt { // its fill is a transparency
    DECLARE_SERIAL(CTextTransAtt)
public:
    using CTextFillAtt::CTextFillAtt;
};

class CTextPenAtt : public CTextPlacedAtt {
    DECLARE_SERIAL(CTextPenAtt)
public:
    CTextPenAtt() = default;
    CTextPenAtt(const CPen& pen, const CRect& rect) : CTextPlacedAtt(rect), m_pen(pen) {}

    const CPen& GetPen() const { return m_pen; }
    bool operator==(const CAtt& other) const override;
    void Serialize(CArchive& archive) override;

private:
    CPen m_pen;
};

class CTextEffectsAtt : public Story::CAtt {
    DECLARE_SERIAL(CTextEffectsAtt)
public:
    CTextEffectsAtt() = default;
    explicit CTextEffectsAtt(const CLayerEffects& effects) : m_effects(effects) {}

    const CLayerEffects& GetEffects() const { return m_effects; }
    bool operator==(const CAtt& other) const override;
    void Serialize(CArchive& archive) override;

private:
    CLayerEffects m_effects;
};

// What these attributes of some letters come to, with gradients in their places on a text with this box.
CBrush GetTextBrush(const Story::CGlyphAtts& atts, const CRect& textBox);
CPen GetTextPen(const Story::CGlyphAtts& atts, const CRect& textBox);
const CLayerEffects* GetTextEffects(const Story::CGlyphAtts& atts); // null when none is on

} // namespace OrvanAV
