#include "engine/text/AnimatedTextRenderer.h"

#include <numeric>
#include <random>

namespace OrvanAV {

using Animators::CTextAnimatorParams;

void CAnimatedTextRenderer::PrepareForRender(const CRect& frame, const CRect& textBox) {
    m_frame = frame;
    m_textBox = textBox;
}

// Spaces are no pieces of their own: they go with what stands before them.
std::vector<O2DDblRect> CAnimatedTextRenderer::CutIntoPieces(const Story::CColumn& column) {
    const CTextAnimatorParams::TextUnit unit = m_animator.GetUnit();
    std::vector<std::vector<PlacedGlyph>> pieces;
    m_pieces.assign(column.GetStory().GetContent().text.size(), 0);
    for (const Story::CLinePart& line : column.GetLines()) {
        std::vector<PlacedGlyph> glyphs = line.GetGlyphs(line.GetRange());
        std::ranges::stable_sort(glyphs, {}, &PlacedGlyph::firstCharacter); // as they are read
        bool begins = pieces.empty() || unit != CTextAnimatorParams::Unit_All;
        for (const PlacedGlyph& glyph : glyphs) {
            if (glyph.box.IsRectEmpty()) {
                begins |= unit == CTextAnimatorParams::Unit_Word;
            } else {
                if (std::exchange(begins, false) || (unit == CTextAnimatorParams::Unit_Character &&
                                                     glyph.firstCharacter != pieces.back().back().firstCharacter)) {
                    pieces.emplace_back();
                }
                pieces.back().push_back(glyph);
            }
            m_pieces[static_cast<std::size_t>(glyph.firstCharacter)] = std::max<std::size_t>(pieces.size(), 1) - 1;
        }
    }
    std::vector<O2DDblRect> boxes(std::max<std::size_t>(pieces.size(), 1));
    std::ranges::transform(pieces, boxes.begin(), [](std::span<const PlacedGlyph> piece) { return GetBBox(piece); });
    return boxes;
}

void CAnimatedTextRenderer::RenderColumn(Story::CColumn& column) {
    column.Compose();
    const std::vector<O2DDblRect> boxes = CutIntoPieces(column);
    std::vector<int> turns(boxes.size());
    std::iota(turns.begin(), turns.end(), 0);
    if (m_animator.IsRandom()) { // not std::shuffle: a film looks the same with every library
        std::mt19937 chance(m_animator.GetSeed());
        for (std::size_t i = 1; i < turns.size(); ++i) {
            std::swap(turns[i], turns[chance() % (i + 1)]);
        }
    }
    // Each piece begins one step after the one before it, and takes so long that half of them move at a time.
    const double count = static_cast<double>(boxes.size()), steps = (count + 1) / 2;
    const double now = m_animator.GetProgress() * (count - 1 + steps);
    m_poses.clear();
    for (std::size_t i = 0; i < boxes.size(); ++i) {
        m_poses.push_back(
            m_animator.GetPose({boxes[i], std::clamp((now - turns[i]) / steps, 0.0, 1.0), m_textBox, m_frame}));
    }
    CTextRenderer::RenderColumn(column);
}

void CAnimatedTextRenderer::DrawGlyphs(const Story::CLinePart& line, std::span<const PlacedGlyph> glyphs,
                                       const Story::CGlyphAtts& atts) {
    CGDIContext& context = GetContext();
    for (auto first = glyphs.begin(); first != glyphs.end();) {
        const std::size_t piece = GetPiece(*first);
        const auto end = std::find_if(first, glyphs.end(), [&](const auto& glyph) { return GetPiece(glyph) != piece; });
        const Animators::TextPose& pose = m_poses[piece];
        context.PushWorldTransform(pose.transform);
        context.PushOpacity(static_cast<BYTE>(RoundToInt(std::clamp(pose.opacity, 0.0, 1.0) * context.GetOpacity())));
        CTextRenderer::DrawGlyphs(line, {first, end}, atts);
        context.PopOpacity();
        context.PopWorldTransform();
        first = end;
    }
}

} // namespace OrvanAV
