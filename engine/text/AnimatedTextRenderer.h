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
    void DrawLayer(std::span<const Run> runs) override;
    void DrawGlyphs(const Story::CLinePart& line, std::span<const PlacedGlyph> glyphs,
                    const Story::CGlyphAtts& atts) override;

private:
    struct Piece {
        std::vector<PlacedGlyph> glyphs;
        double progress = 0;
        std::vector<Animators::TextPose> poses;
    };

    void CutIntoPieces(const Story::CColumn& column, Animators::CTextAnimatorParams::TextUnit unit);
    template<class What> // calls what(piece, its glyphs) for each piece that is seen
    void ForPieces(std::span<const PlacedGlyph> glyphs, What what) const;

    const Animators::CTextAnimatorParams& m_animator;
    CRect m_frame, m_textBox;
    std::vector<Piece> m_pieces; // at least one
    std::vector<std::size_t> m_pieceOfCharacter;
};

} // namespace OrvanAV
