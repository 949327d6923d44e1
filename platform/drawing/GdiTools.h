#pragma once

// What a render context draws with. All of them are values.

#include "platform/common/Cloned.h"
#include "platform/drawing/Fill.h"
#include "platform/drawing/LineStyle.h"

namespace OrvanGDI {

class CGDIBrush {
public:
    CGDIBrush() = default; // draws nothing
    explicit CGDIBrush(const CFill& fill) : m_fill(fill) {}
    CGDIBrush(const CFill& fill, const CFill& transparency) : m_fill(fill), m_transparency(transparency) {}

    void Set(const CFill& fill) { m_fill = Cloned<CFill>(fill); }
    const CFill* GetFill() const { return m_fill.Get(); }
    const CFill* GetTransparency() const { return m_transparency.Get(); } // null is opaque
    bool IsNone() const { return !m_fill || m_fill->IsNone(); }

private:
    Cloned<CFill> m_fill, m_transparency;
};

class CGDIPen : public CGDIBrush {
public:
    CGDIPen() = default; // draws nothing
    CGDIPen(const CFill& fill, const CFill& transparency, const CLineStyle& style)
        : CGDIBrush(fill, transparency), m_style(style) {}

    const CLineStyle* GetLineStyle() const { return m_style.Get(); }
    bool IsNone() const { return CGDIBrush::IsNone() || !m_style || m_style->IsNone(); }

private:
    Cloned<CLineStyle> m_style;
};

class CGDIFont {
public:
    void CreatePointFont(int points, const CString& face); // at 96 pixels per inch
    void SetFont(const LOGFONTW& font) { m_font = font; }
    const LOGFONTW& GetLogFont() const { return m_font; }

private:
    LOGFONTW m_font;
};

} // namespace OrvanGDI
