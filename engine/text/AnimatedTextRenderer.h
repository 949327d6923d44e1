#pragma once

#include "engine/text/TextAnimatorParams.h"
#include "engine/text/TextRenderer.h"

namespace OrvanAV {

// Cuts a text into the pieces that an animator moves, and draws each as the animator says.
class CAnimatedTextRenderer : public CTextRenderer {
public:
    CAnimatedTextRenderer(CGDIContext& context, const O2DLtPlanar& text, const Animators::CTextAnimatorParams& animator)
        : CTextRenderer(context, text), m_animator(animator) {}

    void PrepareForRender(const CRect& frame, const CRect& textBox); // in story units
    void RenderColumn(Story::CColumn& column) override;

protected:
    void DrawGlyphs(const Story::CLinePart& line, std::span<const PlacedGlyph> glyphs,
                    const Story::CGlyphAtts& atts) override;

private:
    std::vector<O2DDblRect> CutIntoPieces(const Story::CColumn& column); // answers their boxes
    std::size_t GetPiece(const PlacedGlyph& glyph) const {
        return m_pieces[static_cast<std::size_t>(glyph.firstCharacter)];
    }

    const Animators::CTextAnimatorParams& m_animator;
    CRect m_frame, m_textBox;
    std::vector<std::size_t> m_pieces;        // of each character
    std::vector<Animators::TextPose> m_poses; // of each piece
};

} // namespace OrvanAV
