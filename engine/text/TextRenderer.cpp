#include "engine/text/TextRenderer.h"

#include "engine/text/TextAttributes.h"

namespace OrvanAV {

// --- Letters -------------------------------------------------------------------------------------------------------
void CTextRenderer::RenderColumn(Story::CColumn& column) {
    column.Compose();
    m_columnBox = column.GetBBox();
    m_unitsPerInch = column.GetStory().GetRoot().GetUnit().GetUnitsPerInch();
    m_runs.clear();
    VisitColumn(column);

    m_context.PushWorldTransform(m_transform);
    // Neighbours with equal effects are one layer, so that no letter's shadow falls on another.
    for (auto first = m_runs.begin(); first != m_runs.end();) {
        const auto end = std::find_if_not(first, m_runs.end(), [&](const Run& run) {
            return run.effects == first->effects || (run.effects && first->effects && *run.effects == *first->effects);
        });
        DrawLayer({first, end});
        first = end;
    }
    m_context.PopWorldTransform();
}

void CTextRenderer::VisitRun(const Story::CLinePart& line, const Story::GlyphRange& range,
                             const Story::CGlyphAtts& atts) {
    if (std::vector<PlacedGlyph> glyphs = line.GetGlyphs(range); !glyphs.empty()) {
        m_runs.push_back({&line, &atts, std::move(glyphs), GetTextBrush(atts, m_columnBox),
                          GetTextPen(atts, m_columnBox), GetTextEffects(atts)});
    }
}

void CTextRenderer::DrawLayer(std::span<const Run> runs) {
    const auto isBehind = [](const CPen& pen) { return !pen.IsNull() && pen.GetLineStyle()->IsBehindFill(); };
    m_context.PushEffects(runs.front().effects);
    for (const Run& run : runs) {
        if (isBehind(run.pen)) { // behind the neighbours too
            Draw(run, nullptr, &run.pen);
        }
    }
    for (const Run& run : runs) {
        Draw(run, &run.brush, isBehind(run.pen) ? nullptr : &run.pen);
    }
    m_context.PopEffects();
}

void CTextRenderer::Draw(const Run& run, const CBrush* brush, const CPen* pen) {
    m_context.PushBrush(brush);
    m_context.PushPen(pen);
    DrawGlyphs(*run.line, run.glyphs, *run.atts);
    m_context.PopPen();
    m_context.PopBrush();
}

void CTextRenderer::DrawGlyphs(const Story::CLinePart& line, std::span<const PlacedGlyph> glyphs,
                               const Story::CGlyphAtts& atts) {
    if (atts.Get(Story::GlyphInt::Underline)) {
        const FontMetrics metrics = GetFontMetrics(atts.GetLogFont(m_unitsPerInch));
        const double top = line.GetBaselinePos().y + metrics.underlinePlace - metrics.underlineThickness / 2;
        const auto [first, last] = std::ranges::minmax(glyphs, {}, &PlacedGlyph::firstCharacter);
        const int end = last.firstCharacter + last.characterCount;
        for (const auto& [left, right] : line.GetStretches({first.firstCharacter, end - first.firstCharacter})) {
            m_context.Rectangle({left, top, right, top + metrics.underlineThickness});
        }
    }
    m_context.DrawGlyphs(glyphs);
}

// --- The selection -------------------------------------------------------------------------------------------------
void CTextSelectionRenderer::RenderColumn(Story::CColumn& column) {
    m_selected.SetEmpty();
    VisitColumn(column);
    if (m_selected.IsEmpty()) {
        return;
    }
    const CBrush tint(OrvanGDI::CFillSolid(RGB(51, 144, 255)), OrvanGDI::CTransparencyFlat(110));
    CScreenContext context(m_dc);
    context.PushWorldTransform(m_toWindow);
    context.PushFillMode(CGDIContext::Winding);
    context.PushBrush(&tint);
    context.PolyCurve(m_selected);
    context.BlendToDevice(m_dc);
}

void CTextSelectionRenderer::VisitRun(const Story::CLinePart& line, const Story::GlyphRange& range,
                                      const Story::CGlyphAtts&) {
    if (!IsSelected(range.first)) {
        return;
    }
    std::vector<Story::CLinePart::Stretch> stretches = line.GetStretches(range);
    if (range.GetEnd() == line.GetRange().GetEnd()) { // the end of the paragraph
        const double end = line.GetBaselinePos().x + line.GetWidth();
        stretches.push_back({end, end + line.GetAscent() / 4});
    }
    const double baseline = line.GetBaselinePos().y;
    for (const auto& [left, right] : stretches) {
        O2DArrayDblPoint corners;
        corners.AppendRect({left, baseline - line.GetAscent(), right, baseline + line.GetDescent()});
        m_selected.AppendPolygon(corners);
    }
}

} // namespace OrvanAV
