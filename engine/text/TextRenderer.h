#pragma once

#include "engine/text/GDIContext.h"
#include "platform/story/Visitors.h"

namespace OrvanAV {

using CTextVisitor = Story::CVRenderer;

// Draws texts with the fills, lines and effects of their letters: through the text transform, then the device
// transform, then what the context has. The text is sharable or the calling thread's own, so no lock is held meanwhile.
class CTextRenderer : protected CTextVisitor {
public:
    explicit CTextRenderer(CGDIContext& context, const O2DLtPlanar& text = {}, const O2DLtPlanar& device = {})
        : m_context(context), m_transform(text + device) {}

    virtual void RenderColumn(Story::CColumn& column);

protected:
    CGDIContext& GetContext() const { return m_context; }
    // Draws letters of one line that look alike. Their brush, pen and effects are pushed; the units are the story's.
    virtual void DrawGlyphs(const Story::CLinePart& line, std::span<const PlacedGlyph> glyphs,
                            const Story::CGlyphAtts& atts);

    struct Run {
        const Story::CLinePart* line;
        const Story::CGlyphAtts* atts;
        std::vector<PlacedGlyph> glyphs;
        CBrush brush;
        CPen pen;
        const CLayerEffects* effects;
    };
    virtual void DrawLayer(std::span<const Run> runs); // with the effects of the first

private:
    void VisitRun(const Story::CLinePart& line, const Story::GlyphRange& range, const Story::CGlyphAtts& atts) override;
    void Draw(const Run& run, const CBrush* brush, const CPen* pen);

    CGDIContext& m_context;
    const O2DLtPlanar m_transform;
    CRect m_columnBox;
    double m_unitsPerInch = 0;
    std::vector<Run> m_runs;
};

// Tints what is selected in a text that a window shows.
class CTextSelectionRenderer : public CTextVisitor {
public:
    CTextSelectionRenderer(CDC& dc, const O2DLtPlanar& toWindow) : m_dc(dc), m_toWindow(toWindow) {}

    void RenderColumn(Story::CColumn& column);

private:
    void VisitRun(const Story::CLinePart& line, const Story::GlyphRange& range, const Story::CGlyphAtts& atts) override;

    CDC& m_dc;
    const O2DLtPlanar m_toWindow;
    O2DPolyCurve m_selected;
};

} // namespace OrvanAV
