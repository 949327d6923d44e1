#pragma once

// What a drawing context fills shapes with, and follows their outlines with. Both are values.

#include "platform/common/Cloned.h"
#include "platform/drawing/Fill.h"
#include "platform/drawing/LineStyle.h"

namespace OrvanAV {

class CBrush : public CObject {
    DECLARE_SERIAL(CBrush)
public:
    CBrush() = default; // draws nothing
    explicit CBrush(COLORREF colour) : CBrush(OrvanGDI::CFillSolid(colour)) {}
    explicit CBrush(const OrvanGDI::CFill& fill) : m_fill(fill) {}
    CBrush(const OrvanGDI::CFill& fill, const OrvanGDI::CFill& transparency)
        : m_fill(fill), m_transparency(transparency) {}

    const OrvanGDI::CFill* GetFill() const { return m_fill.Get(); }          // null is none
    const OrvanGDI::CFill* GetTrans() const { return m_transparency.Get(); } // null is opaque
    void SetFill(const OrvanGDI::CFill& fill) { m_fill = Cloned(fill); }
    void SetTrans(const OrvanGDI::CFill& transparency) { m_transparency = Cloned(transparency); }
    virtual bool IsNull() const { return !m_fill || m_fill->IsNone() || m_fill->IsTransparency(); } // draws nothing

    // Moves gradients that were made for one rectangle onto another.
    void Transform(const CRect& target, const CRect& source);

    void Serialize(CArchive& archive) override;
    friend bool operator==(const CBrush& a, const CBrush& b) {
        return a.m_fill == b.m_fill && a.m_transparency == b.m_transparency;
    }

private:
    Cloned<OrvanGDI::CFill> m_fill, m_transparency;
};

// Widths are in drawing units.
class CPen : public CBrush {
    DECLARE_SERIAL(CPen)
public:
    CPen() = default; // draws nothing
    CPen(double width, COLORREF colour) : CPen(width, OrvanGDI::CFillSolid(colour)) {}
    CPen(double width, const OrvanGDI::CFill& fill) : CBrush(fill), m_style(new OrvanGDI::CLineStyleSolid(width)) {}

    bool IsNull() const override { return CBrush::IsNull() || !m_style || m_style->IsNone() || GetWidth() <= 0; }
    double GetWidth() const { return m_style ? m_style->GetWidth() : 0; }
    const OrvanGDI::CLineStyle* GetLineStyle() const { return m_style.Get(); } // may be null
    OrvanGDI::CLineStyle* GetLineStyle() { return m_style.Get(); }
    void SetLineStyle(const OrvanGDI::CLineStyle& style) { m_style = Cloned(style); }

    void Serialize(CArchive& archive) override;
    friend bool operator==(const CPen& a, const CPen& b) {
        return static_cast<const CBrush&>(a) == b && a.m_style == b.m_style;
    }

private:
    Cloned<OrvanGDI::CLineStyle> m_style;
};

} // namespace OrvanAV
