#include "engine/text/AnimatedTextRenderer.h"

#include "platform/raster/LayerEffects.h"

#include <map>
#include <numeric>
#include <random>

namespace OrvanAV {

using Animators::CTextAnimatorParams;

void CAnimatedTextRenderer::PrepareForRender(const CRect& frame, const CRect& textBox) {
    m_frame = frame;
    m_textBox = textBox;
}

// Spaces are no pieces of their own: they go with what stands before them.
void CAnimatedTextRenderer::CutIntoPieces(const Story::CColumn& column, CTextAnimatorParams::TextUnit unit) {
    m_pieces.clear();
    m_pieceOfCharacter.assign(column.GetStory().GetContent().text.size(), 0);
    for (const Story::CLinePart& line : column.GetLines()) {
        std::vector<PlacedGlyph> glyphs = line.GetGlyphs(line.GetRange());
        std::ranges::stable_sort(glyphs, {}, &PlacedGlyph::firstCharacter); // as they are read
        bool begins = m_pieces.empty() || unit != CTextAnimatorParams::Unit_All;
        for (const PlacedGlyph& glyph : glyphs) {
            if (glyph.box.IsRectEmpty()) {
                begins |= unit == CTextAnimatorParams::Unit_Word;
            } else {
                if (std::exchange(begins, false) ||
                    (unit == CTextAnimatorParams::Unit_Character &&
                     glyph.firstCharacter != m_pieces.back().glyphs.back().firstCharacter)) {
                    m_pieces.emplace_back();
                }
                m_pieces.back().glyphs.push_back(glyph);
            }
            m_pieceOfCharacter[static_cast<std::size_t>(glyph.firstCharacter)] =
                std::max<std::size_t>(m_pieces.size(), 1) - 1;
        }
    }
    m_pieces.resize(std::max<std::size_t>(m_pieces.size(), 1));
}

void CAnimatedTextRenderer::RenderColumn(Story::CColumn& column) {
    column.Compose();
    const CTextAnimatorParams::Timing timing = m_animator.GetTiming();
    CutIntoPieces(column, timing.unit);
    // Neither std::shuffle nor a distribution: a film looks the same with every library.
    std::mt19937 chance(m_animator.GetSeed());
    const auto throwDice = [&] { return static_cast<double>(chance()) / 0x1p32; };
    std::vector<int> turns(m_pieces.size());
    std::iota(turns.begin(), turns.end(), 0);
    for (std::size_t i = 1; i < turns.size() && timing.isRandom; ++i) {
        std::swap(turns[i], turns[chance() % (i + 1)]);
    }
    // Each piece begins one step after the one before it.
    const double last = static_cast<double>(m_pieces.size() - 1), steps = 1 + last * timing.together;
    const double now = m_animator.GetProgress() * (last + steps);
    for (auto turn = turns.begin(); Piece & piece : m_pieces) {
        piece.progress = std::clamp((now - *turn++) / steps, 0.0, 1.0);
        const Animators::TextPiece asked{GetBBox(piece.glyphs),
                                         piece.glyphs.empty() ? 0 : piece.glyphs.back().place.y,
                                         piece.progress,
                                         {throwDice(), throwDice(), throwDice()},
                                         m_textBox,
                                         m_frame,
                                         GetContext().GetUPI() / 96};
        if (!m_animator.IsInOrOutAnimation() || (piece.progress > 0 && piece.progress < 1)) {
            piece.poses = m_animator.GetPoses(asked);
        } else if (piece.progress == 1) {
            piece.poses.emplace_back();
        }
    }
    CTextRenderer::RenderColumn(column);
}

template<class What>
void CAnimatedTextRenderer::ForPieces(std::span<const PlacedGlyph> glyphs, What what) const {
    const auto pieceOf = [&](const PlacedGlyph& glyph) {
        return m_pieceOfCharacter[static_cast<std::size_t>(glyph.firstCharacter)];
    };
    for (auto first = glyphs.begin(), end = first; first != glyphs.end(); first = end) {
        end = std::find_if(first, glyphs.end(), [&](const auto& glyph) { return pieceOf(glyph) != pieceOf(*first); });
        if (const Piece& piece = m_pieces[pieceOf(*first)]; !piece.poses.empty()) {
            what(piece, std::span(first, end));
        }
    }
}

// Where the animator changes the effects, pieces that have come equally far are a layer of their own.
void CAnimatedTextRenderer::DrawLayer(std::span<const Run> runs) {
    if (!m_animator.GetEffects(nullptr, 0)) {
        return CTextRenderer::DrawLayer(runs);
    }
    std::map<double, std::vector<Run>, std::greater<>> layers;
    for (const Run& run : runs) {
        ForPieces(run.glyphs, [&](const Piece& piece, std::span<const PlacedGlyph> glyphs) {
            layers[piece.progress].push_back(
                {run.line, run.atts, {glyphs.begin(), glyphs.end()}, run.brush, run.pen, run.effects});
        });
    }
    for (auto& [progress, parts] : layers) {
        const auto effects = progress < 1 ? m_animator.GetEffects(parts.front().effects, progress) : nullptr;
        if (effects) {
            parts.front().effects = effects.get();
        }
        CTextRenderer::DrawLayer(parts);
    }
}

void CAnimatedTextRenderer::DrawGlyphs(const Story::CLinePart& line, std::span<const PlacedGlyph> glyphs,
                                       const Story::CGlyphAtts& atts) {
    CGDIContext& context = GetContext();
    ForPieces(glyphs, [&](const Piece& piece, std::span<const PlacedGlyph> ofPiece) {
        for (const Animators::TextPose& pose : piece.poses) {
            context.PushWorldTransform(pose.transform);
            context.PushOpacity(
                static_cast<BYTE>(RoundToInt(std::clamp(pose.opacity, 0.0, 1.0) * context.GetOpacity())));
            CTextRenderer::DrawGlyphs(line, ofPiece, atts);
            context.PopOpacity();
            context.PopWorldTransform();
        }
    });
}

} // namespace OrvanAV
